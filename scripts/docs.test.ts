/*
 * Looks in the Markdown pages for links, picture sources and paths in backquotes that lead
 * nowhere. Links start from the page's own folder, backquoted paths from the working directory,
 * and a failure lists all lost ones together.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, it } from 'vitest'

const pages = [
  'README.md',
  'stand-in/README.md',
  'bench/README.md',
  ...readdirSync('docs').map((name) => `docs/${name}`),
]

/** The anchors of a page's headings. */
const anchorsOf = (page: string) =>
  [...readFileSync(page, 'utf8').matchAll(/^#+ (.*)$/gm)].map(([, heading = '']) =>
    heading
      .toLowerCase()
      .replace(/[^\w -]/g, '')
      .replaceAll(' ', '-'),
  )

it.each(pages.filter((page) => page.endsWith('.md')))('%s leads only to what is there', (page) => {
  const text = readFileSync(page, 'utf8')
  const links = [...text.matchAll(/\]\((?!https?:)([^)]+)\)|src="([^"]+)"/g)].map(
    ([, link, src]) => link ?? src!,
  )
  // A link like #setup has an empty path and is looked up in the page itself. Without an anchor,
  // it is enough that the target exists.
  const lost = links.filter((link) => {
    const [path, anchor] = link.split('#')
    const target = path ? join(dirname(page), path) : page
    return !existsSync(target) || (anchor && !anchorsOf(target).includes(anchor))
  })
  const named = [...text.matchAll(/`((?:src|stand-in|e2e|scripts|bench|docs)\/[\w./-]*\w)`/g)].map(
    ([, path]) => path!,
  )
  expect([...lost, ...named.filter((path) => !existsSync(path))]).toEqual([])
})
