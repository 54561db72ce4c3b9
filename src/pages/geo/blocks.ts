import { bold } from '@/pages/assistant/replies/inline'
import { cleanHtml } from '@/ui/cleanHtml'

/** A piece of what GEO has written. */
export type ReportBlock =
  | { type: 'title'; level: 2 | 3; text: string }
  | { type: 'p'; text: string }
  | { type: 'ul' | 'ol'; items: string[] }

/** Models mix their markup with marks of another language. */
const clean = (text: string) =>
  text
    .split(/\r?\n/)
    .map((line) => line.replace(/^\s*-\s+/, '').trim())
    .filter(Boolean)
    .join('\n')
    .replace(bold, (whole, words?: string) => words ?? whole)

const inline = 'A ABBR B BDI CODE EM FONT I MARK S SMALL SPAN STRONG SUB SUP U'.split(' ')

/** What stands in a paragraph or an item of its own begins a new line. */
function wordsOf(node: Node): string {
  if (node.nodeName === 'BR') return '\n'
  if (!node.hasChildNodes()) return node.textContent ?? ''
  const words = [...node.childNodes].map(wordsOf).join('')
  return inline.includes(node.nodeName) ? words : `\n${words}\n`
}

function collect(node: Node, blocks: ReportBlock[]) {
  let loose = ''
  const endParagraph = () => {
    const text = clean(loose)
    if (text) blocks.push({ type: 'p', text })
    loose = ''
  }
  for (const child of node.childNodes) {
    const name = child.nodeName
    if (child.nodeType !== Node.ELEMENT_NODE || name === 'BR' || inline.includes(name))
      loose += wordsOf(child)
    else {
      endParagraph()
      if (/^H[1-6]$/.test(name))
        blocks.push({ type: 'title', level: name < 'H3' ? 2 : 3, text: clean(wordsOf(child)) })
      else if (name === 'UL' || name === 'OL') {
        const items = [...child.childNodes].map((item) => clean(wordsOf(item))).filter(Boolean)
        if (items.length) blocks.push({ type: name === 'UL' ? 'ul' : 'ol', items })
      } else collect(child, blocks)
    }
  }
  endParagraph()
}

/** Reads all that stands there, inside of the expected tags and outside. */
export async function readBlocks(html: string): Promise<ReportBlock[]> {
  const blocks: ReportBlock[] = []
  try {
    collect(await cleanHtml(html), blocks)
  } catch (error) {
    console.warn('[GEO]', error)
    // What reads it did not come: the words themselves are better than nothing.
    blocks.push({ type: 'p', text: html.replace(/<[^>]*>/g, '').trim() })
  }
  return blocks
}

/** The same as plain text, as it can be pasted anywhere. */
export const textOf = (blocks: ReportBlock[]) =>
  blocks
    .map((block) => {
      if (!('items' in block)) return block.text
      return block.items
        .map((item, place) => (block.type === 'ol' ? `${place + 1}. ` : '· ') + item)
        .join('\n')
    })
    .join('\n\n')
