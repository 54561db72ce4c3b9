/*
 * Compares the Vue files under src with the paths quoted in the sources, so a page that nobody has
 * entered in the route table fails here.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) =>
  /\.(ts|vue)$/.test(file),
)

it('every page stands in routes.ts, and every component is used', () => {
  // Holds paths as `files` has them: './pages/user/login.vue' in routes.ts and
  // '@/pages/user/login.vue' anywhere both become 'pages/user/login.vue'.
  const used = new Set<string>()
  for (const file of files)
    for (const [, path = ''] of readFileSync(`src/${file}`, 'utf8').matchAll(/'([^'\s]+\.vue)'/g))
      used.add(new URL(path.replace(/^@/, ''), `http://src/${file}`).pathname.slice(1))

  const unused = files.filter((file) => file.endsWith('.vue') && !used.has(file))
  // The demonstration takes all pages of its folder.
  expect(unused.filter((file) => !/^pages\/demo\/[\w-]+\.vue$/.test(file))).toEqual([])
})
