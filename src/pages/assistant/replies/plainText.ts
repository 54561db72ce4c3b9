import { linesOf } from './blocks'

const steps: [pattern: RegExp, words: string][] = [
  [/(```|~~~)[^\n]*\n([^]*?)\1/g, '$2'],
  [/^[ \t]*(?:```|~~~).*$/gm, ''],
  [/!\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/`([^`]*)`/g, '$1'],
  [/^(?=.*\|)(?=.*-)[ \t|:-]+(?:\n|$)/gm, ''],
  [/^[ \t]*\||\|[ \t]*$/gm, ''],
  [/[ \t]*\|[ \t]*/g, ' | '],
  [/^ {0,3}(?:#{1,6}[ \t]+|> ?|[-*+][ \t]+|\d+\.[ \t]*)/gm, ''],
  [/^[ \t]*(?:-{3,}|\*{3,}|_{3,})[ \t]*(?:\n|$)/gm, ''],
  [/\*\*(.+?)\*\*/g, '$1'],
  [/__(.+?)__/g, '$1'],
  [/\*(.+?)\*/g, '$1'],
  [/~~(.+?)~~/g, '$1'],
  [/<\/?[a-z][^>]*>/gi, ''],
  [/[ \t]+$/gm, ''],
  [/[ \t]{2,}/g, ' '],
  [/^[ \t]+/gm, ''],
  [/\n{3,}/g, '\n\n'],
]

/** The text that is copied. */
export const markdownToPlainText = (markdown: string): string =>
  steps.reduce((text, [pattern, words]) => text.replace(pattern, words), linesOf(markdown).join('\n')).trim()

/** What stands between fences, without empty ones. */
export const extractCodeBlocks = (markdown: string): string[] =>
  ['```', '~~~'].flatMap((fence) =>
    [...markdown.replace(/\r\n/g, '\n').matchAll(new RegExp(`${fence}[^\\n]*\\n([^]*?)${fence}`, 'g'))]
      .map(([, code]) => code!.trim())
      .filter(Boolean),
  )
