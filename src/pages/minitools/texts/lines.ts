/**
 * Removes repeated lines under four switches. Lines are trimmed first, then the first of each key
 * is kept, and sorting comes last, so it never decides which spelling stays.
 */
export interface LineRules {
  ignoresCase: boolean
  trims: boolean
  sorts: boolean
  keepsEmpty: boolean
}

const splitLines = (text: string) => text.split(/\r?\n/)
export const countLines = (text: string) => (text ? splitLines(text).length : 0)

/** Each line once, where and as it first stood. */
export function removeRepeats(text: string, { ignoresCase, trims, sorts, keepsEmpty }: LineRules) {
  const lines = splitLines(text).map((line) => (trims ? line.trim() : line))
  const first = new Map<string, string>()
  for (const line of lines) {
    const key = ignoresCase ? line.toLowerCase() : line
    // With trims off, a line of blanks is not empty and stays.
    if ((line || keepsEmpty) && !first.has(key)) first.set(key, line)
  }
  const left = [...first.values()]
  if (sorts) left.sort(new Intl.Collator('zh-Hans-CN').compare)
  return { text: left.join('\n'), before: countLines(text), after: left.length }
}
