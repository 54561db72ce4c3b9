import { rewrite, type Rewriting } from './rewrite'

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

type Markup = [kind: Inline['kind'], pattern: RegExp]
/** What no marked words begin with. */
const noWords = String.raw`[\s，。、；：！？\p{Pe}\p{Pf}]`
/**
 * Stars before a blank or between numbers are signs of a sum, as in "2 * 3" or "2**3". Four of them hide something, as in
 * "138****1234", and so do those of "张**，". What is found without words is no markup.
 */
export const bold = new RegExp(
  String.raw`\*{4,}|\d\*\*(?=\d+(?![\d*]))|\*\*(?!\*|${noWords})((?:[^*\n]|\*{4,}|\*(?!\*))*[^\s*])\*\*`,
  'gu',
)
const italic = new RegExp(String.raw`\*{2,}|\d\*(?=\d)|\*(?!${noWords})([^*\n]*[^*\s])\*`, 'gu')
/** The same, opened and not closed yet. */
const opened = [
  String.raw`(^|[^*\d]|\d(?!\*\*\d))(?:\*\*(?!\*\*|${noWords})|__|~~)([^\uE000]*)$`,
  String.raw`(^|[^*\d]|\d(?=\*\D))\*(?!${noWords})([^*\uE000]*)$`,
].map((pattern): Rewriting => [new RegExp(pattern, 'u'), '$1$2'])
const emphasis: Markup[] = [
  ['bold', bold],
  ['bold', /__([^_]+)__/g],
  ['italic', italic],
  ['struck', /~~([^~]+)~~/g],
]
/** Replacements that leave only the words. */
export const withoutEmphasis = emphasis.map(([, pattern]): Rewriting => [
  pattern,
  (whole, words) => words ?? whole!,
])

/** In this order: what an earlier one has found is closed to the later ones. */
const markup: Markup[] = [
  ['code', /`([^`]+)`/g],
  ['link', /\[([^\]]*)\]\((https?:\/\/[^\s)]+)\)/g],
  ...emphasis,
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
  // What has been opened at the end shows plainly until it closes, and a link by its label; code looks like code at once.
  if (isCutOff) {
    const begun = text
      .replace(/(^|[^*])\*{1,3}$|(?:__|~~|[_`~])$/, '$1')
      .replace(/(^|\W)\[([^\]]*)(?:\](?:\([^\s)]*)?)?$/, '$1$2')
      .replace(/`([^`\uE000]+)$/, (_, code: string) => keep({ kind: 'code', text: code }))
    text = rewrite(begun, opened)
  }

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
