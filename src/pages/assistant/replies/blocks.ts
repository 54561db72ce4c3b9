import { type Inline, readInline } from './inline'

/** A piece of a reply that stands by itself. */
export type Block = { source: string } & (
  | { kind: 'text'; parts: Inline[] }
  | { kind: 'heading'; level: number; parts: Inline[] }
  | { kind: 'quote'; lines: Inline[][] }
  | { kind: 'list'; isOrdered: boolean; start: number; items: Inline[][] }
  | { kind: 'code'; language: string; code: string }
  | { kind: 'table'; head: Inline[][]; rows: Inline[][][] }
  | { kind: 'rule' }
)

/** Code between fences. Its end may be missing. */
export const fencedCode = /^[ \t]*(```|~~~)[^\n`]*(?:\n|$(?![^]))([^]*?)(?:^[ \t]*\1[ \t]*$|$(?![^]))/gm
const newLineTag = new RegExp(`${fencedCode.source}|\`[^\`\\n]+\`|<br\\s*/?>`, 'gim')

export const linesOf = (markdown: string) =>
  markdown
    .replace(/\r\n/g, '\n')
    // Not where it stands in code.
    .replace(newLineTag, (found) => (found.startsWith('<') ? '\n' : found))
    .split('\n')

const fence = /^\s*```\s*([^\s`]*)[^`]*$/
const quote = /^\s*(?:>|&gt;) ?/
const heading = /^\s*(#{1,6})\s*(.*?)\s*#*\s*$/
const rule = /^\s*(?:-{3,}|\*{3,}|_{3,})\s*$/
const item = /^\s*(?:(\d+)\.|[-*+])\s+(.*)$/
const isRow = (line = '') => line.includes('|') && /^\s*\||\|\s*$/.test(line)
const isSeparator = (line = '') =>
  /^\s*[\s:|-]+$/.test(line) && line.includes('-') && line.trim().indexOf('|', 1) > 0
/** So far nothing but the sign in front of a step, a heading or the like. */
const barePrefix = /^\s*(?:\d{1,3}\.?|[-*+]{1,2}|#{1,6}|>|`{1,2})\s*$/
/** So far nothing that could not become the line below a table's head. */
const isHalfSeparator = (line = '') => /^[\s:|-]*$/.test(line)
const cellsOf = (line: string) =>
  line
    .trim()
    .replace(/^\||\|$/g, '')
    .split('|')
    .map((cell) => cell.trim())

/**
 * Reads a reply. One that is still arriving may be cut off in the middle of its markup, which then shows as what it
 * will probably be.
 */
export function readBlocks(markdown: string, isArriving = false): Block[] {
  const lines = linesOf(markdown)
  // It would stand there as text, and turn into something else.
  if (isArriving && lines.length > 1 && barePrefix.test(lines.at(-1)!)) lines[lines.length - 1] = ''
  const blocks: Block[] = []
  let place = 0
  const inline = (text: string, line = place) => readInline(text, isArriving && line === lines.length - 1)

  /** The next lines, as long as `belongs` says so. */
  function take(belongs: (line: string) => boolean) {
    const first = place
    while (place < lines.length && belongs(lines[place]!)) place++
    return lines.slice(first, place)
  }

  function next(): Block | undefined {
    const source = ''
    const line = lines[place]!
    if (fence.test(line)) {
      const [, language = ''] = fence.exec(line)!
      place++
      const code = take((inside) => !/^\s*```\s*$/.test(inside)).join('\n')
      place++ // Its end, if it has come.
      return { kind: 'code', source, language: language.toLowerCase(), code }
    }
    const isArrivingTable = isArriving && place >= lines.length - 2 && /^\s*\|/.test(line)
    const below = lines[place + 1]
    if (isRow(line) && (isSeparator(below) || (isArrivingTable && isHalfSeparator(below)))) {
      const first = place
      place += 2
      const titles = cellsOf(line)
      const draw = (row: string, at: number) => {
        const cells = cellsOf(row)
        return titles.map((_, column) => inline(cells[column] ?? '', first + at))
      }
      const rows = take((row) => isRow(row) && !isSeparator(row))
      return { kind: 'table', source, head: draw(line, 0), rows: rows.map((row, at) => draw(row, at + 2)) }
    }
    if (rule.test(line)) {
      place++
      return { kind: 'rule', source }
    }
    if (heading.test(line)) {
      const [, marks = '', title = ''] = heading.exec(line)!
      const parts = inline(title)
      place++
      return { kind: 'heading', source, level: marks.length, parts }
    }
    if (quote.test(line)) {
      const first = place
      const quoted = take((text) => quote.test(text))
      return {
        kind: 'quote',
        source,
        lines: quoted.map((text, index) => inline(text.replace(quote, ''), first + index)),
      }
    }
    const start = item.exec(line)
    if (start) {
      const isOrdered = start[1] !== undefined
      const first = place
      const items = take(
        (text) => item.test(text) && !rule.test(text) && (item.exec(text)![1] !== undefined) === isOrdered,
      )
      return {
        kind: 'list',
        source,
        isOrdered,
        // Steps go on counting behind what stands between them.
        start: Number(start[1] ?? 1),
        items: items.map((text, index) => inline(item.exec(text)![2]!, first + index)),
      }
    }
    const parts = inline(line)
    place++
    return line.trim() ? { kind: 'text', source, parts } : undefined
  }

  while (place < lines.length) {
    const first = place
    const block = next()
    if (block) blocks.push({ ...block, source: lines.slice(first, place).join('\n') })
  }
  return blocks
}

/** The blocks as they were, where nothing has changed: only the others are drawn anew. */
export const keepSame = (now: Block[], before: Block[]): Block[] =>
  now.map((block, index) => {
    const old = before[index]
    // What stood at the end may have been read as cut off.
    return old?.source === block.source && index < before.length - 1 ? old : block
  })
