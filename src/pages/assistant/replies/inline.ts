/** A stretch of a line, in the form that its markup gives it. */
export interface Inline {
  kind: 'text' | 'code' | 'link' | 'bold' | 'italic' | 'struck'
  text: string
  /** Of a link. */
  url?: string
  /** What stands inside; a text and code have nothing. */
  parts?: Inline[]
}

const entities: Record<string, string> = {
  '&quot;': '"',
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&apos;': "'",
  '&#39;': "'",
  '&nbsp;': ' ',
}
const withoutEntities = (text: string) =>
  text.replace(/&(?:quot|amp|lt|gt|apos|#39|nbsp);/gi, (entity) => entities[entity.toLowerCase()]!)

/** In this order: what an earlier one has found is closed to the later ones. */
const markup: [kind: Inline['kind'], pattern: RegExp][] = [
  ['code', /`([^`]+)`/g],
  ['link', /\[([^\]]*)\]\((https?:\/\/[^\s)]+)\)/g],
  ['bold', /\*\*([^*]+)\*\*/g],
  ['bold', /__([^_]+)__/g],
  // Several stars in a row begin nothing.
  ['italic', /\*{2,}|\*([^*\n]+)\*/g],
  ['struck', /~~([^~]+)~~/g],
]

// Two characters that no reply has stand around the number of what was found.
const [begin, end] = ['\uE000', '\uE001']
const found = new RegExp(`${begin}(\\d+)${end}`)

export function readInline(source: string, isCutOff = false): Inline[] {
  const known: Inline[] = []
  const keep = (part: Inline) => `${begin}${known.push(part) - 1}${end}`
  let text = withoutEntities(source).replace(/[\uE000\uE001]/g, '')
  for (const [kind, pattern] of markup)
    text = text.replace(pattern, (whole: string, inner: string | undefined, url: unknown) =>
      inner === undefined ? whole : keep({ kind, text: inner, ...(kind === 'link' && { url: String(url) }) }),
    )
  // What has been opened at the end shows plainly until it closes; code looks like code at once.
  if (isCutOff)
    text = text
      .replace(/(?:\*\*|__|~~|[*_`~])$/, '')
      .replace(/`([^`\uE000]+)$/, (_, code: string) => keep({ kind: 'code', text: code }))
      .replace(/(?:\*\*|__|~~)([^\uE000]*)$/, '$1')
      .replace(/(^|[^*])\*(?=\S)([^*\uE000]*)$/, '$1$2')

  const partsOf = (line: string): Inline[] =>
    line
      .split(found)
      .map((piece, index): Inline => {
        if (index % 2 === 0) return { kind: 'text', text: piece }
        const part = known[Number(piece)]!
        return part.kind === 'code' ? part : { ...part, parts: partsOf(part.text) }
      })
      .filter(({ kind, text: piece }) => kind !== 'text' || piece)
  return partsOf(text)
}
