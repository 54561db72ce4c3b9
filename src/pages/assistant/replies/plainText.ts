/*
 * Turns a reply's markdown into text for the clipboard, or picks out its fenced code. Code is
 * swapped for numbered marks first, so that the clean-up steps can't touch it, and is put back
 * last.
 */
import { fencedCode, linesOf } from './blocks'
import { withoutEmphasis } from './inline'
import { htmlTag, rewrite, type Rewriting } from './rewrite'

/**
 * Order counts: images go before links, or their `!` would stay behind, and a table's separator
 * line goes before the pipes that identify it.
 */
const steps: Rewriting[] = [
  [/!\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/^(?=.*\|)(?=.*-)[ \t|:-]+(?:\n|$)/gm, ''],
  [/^[ \t]*\||\|[ \t]*$/gm, ''],
  [/[ \t]*\|[ \t]*/g, ' | '],
  [/^ {0,3}(?:#{1,6}[ \t]+|> ?|[-*+][ \t]+|\d+\.[ \t]+)/gm, ''],
  [/^[ \t]*(?:-{3,}|\*{3,}|_{3,})[ \t]*(?:\n|$)/gm, ''],
  ...withoutEmphasis,
  [htmlTag, ''],
  [/[ \t]+$/gm, ''],
  [/[ \t]{2,}/g, ' '],
  [/^[ \t]+/gm, ''],
  [/\n{3,}/g, '\n\n'],
]

/** The text that is copied. Code stays as it is. */
export function markdownToPlainText(markdown: string): string {
  const code: string[] = []
  const keep = (lines: string) => `\uE000${code.push(lines) - 1}\uE001`
  const text = linesOf(markdown)
    .join('\n')
    .replace(fencedCode, (_, _fence, lines: string) => keep(lines.trimEnd()))
    .replace(/`([^`]+)`/g, (_, words: string) => keep(words))
  return rewrite(text, steps)
    .trim()
    .replace(/\uE000(\d+)\uE001/g, (_, place) => code[Number(place)]!)
}

/** What stands between fences, without empty ones: first those of backticks. */
export function extractCodeBlocks(markdown: string): string[] {
  const blocks = [...markdown.replace(/\r\n/g, '\n').matchAll(fencedCode)]
  // Group 1 is the fence and group 2 the code, so `~~~` blocks come last wherever they stood.
  const between = (fence: string) => blocks.filter((block) => block[1] === fence).map((block) => block[2]!)
  // The first line keeps its indentation.
  return [...between('```'), ...between('~~~')]
    .map((lines) => lines.replace(/^(?:[ \t]*\n)+/, '').trimEnd())
    .filter(Boolean)
}
