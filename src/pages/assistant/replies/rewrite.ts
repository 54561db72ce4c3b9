/** A pattern, and what takes its place. */
export type Rewriting = [pattern: RegExp, words: string | ((...found: string[]) => string)]

export const rewrite = (text: string, steps: Rewriting[]): string =>
  steps.reduce((left, [pattern, words]) => left.replace(pattern, words as string), text)

/** Not "a<b 且 c>d". */
export const htmlTag = /<\/?[a-z][a-z\d]*(?:\s[^<>]*=[^<>]*)?\s*\/?>/g
