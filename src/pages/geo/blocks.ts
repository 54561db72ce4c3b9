import { cleanHtml } from '@/ui/cleanHtml'

/** A piece of what GEO has written. */
export type ReportBlock =
  | { type: 'title'; level: 2 | 3; text: string }
  | { type: 'p'; text: string }
  | { type: 'ul' | 'ol'; items: string[] }

/** Models mix their markup with marks of another language. */
const clean = (text: string | null) =>
  (text ?? '')
    .split(/\r?\n/)
    .map((line) => line.replace(/^\s*-\s+/, '').trim())
    .filter(Boolean)
    .join('\n')
    .replace(/\*\*(.+?)\*\*/g, '$1')

const inline = 'A ABBR B BDI CODE EM FONT I MARK S SMALL SPAN STRONG SUB SUP U'.split(' ')

function collect(node: Node, blocks: ReportBlock[]) {
  let loose = ''
  const endParagraph = () => {
    const text = clean(loose)
    if (text) blocks.push({ type: 'p', text })
    loose = ''
  }
  for (const child of node.childNodes) {
    const name = child.nodeName
    const text = child.textContent
    if (child.nodeType !== Node.ELEMENT_NODE || inline.includes(name)) loose += text
    else if (name === 'BR') loose += '\n'
    else {
      endParagraph()
      if (/^H[1-6]$/.test(name)) blocks.push({ type: 'title', level: name < 'H3' ? 2 : 3, text: clean(text) })
      else if (name === 'UL' || name === 'OL') {
        const items = [...child.childNodes].map((item) => clean(item.textContent)).filter(Boolean)
        if (items.length) blocks.push({ type: name === 'UL' ? 'ul' : 'ol', items })
      } else collect(child, blocks)
    }
  }
  endParagraph()
}

/** Reads all that stands there, inside of the expected tags and outside. */
export async function readBlocks(html: string): Promise<ReportBlock[]> {
  const blocks: ReportBlock[] = []
  collect(await cleanHtml(html), blocks)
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
