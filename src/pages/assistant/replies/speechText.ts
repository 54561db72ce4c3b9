/*
 * Turns the Markdown of a reply into text to be read aloud. The steps form one ordered list, each
 * meant for what those above it have left: images come before links, whose pattern would match
 * inside them, and dates come before ranges, which would otherwise take a year and its month for a
 * span.
 */
import { fencedCode, linesOf } from './blocks'
import { withoutEmphasis } from './inline'
import { htmlTag, rewrite, type Rewriting } from './rewrite'

const numerals = '零一二三四五六七八九十'
/** Up to twenty as a person would count. */
function ordinal(number: number) {
  if (number < 1 || number > 20) return String(number)
  if (number <= 10) return numerals[number]!
  // From 11 to 19 the last digit follows 十, so 15 takes numerals[5] and gives 十五.
  return number === 20 ? '二十' : `十${numerals[number - 10]}`
}

/**
 * Short names are spoken as they stand; code of more than 12 characters, or with brackets, an
 * equals sign, a semicolon or a double colon, becomes 代码. So "npm run" is read and "run()" is not.
 */
const isReadable = (code: string) => code.length <= 12 && !/[=(){}[\];]|=>|::/.test(code)

/** The text that is read aloud: no markup, and symbols, dates and numbers in words. */
const steps: Rewriting[] = [
  [fencedCode, ' 代码 '],
  [/^(?=.*\|)[ \t|:-]+$/gm, ''],
  [
    /^[ \t]*\|(.*)\|[ \t]*$/gm,
    (_, row) =>
      row!
        .split('|')
        .map((cell) => cell.trim())
        .filter(Boolean)
        .join('，'),
  ],
  [/!\[[^\]]*\]\([^)]*\)/g, ' 图片 '],
  [/\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/`([^`]*)`/g, (_, code) => (isReadable(code!.trim()) ? code!.trim() || ' ' : ' 代码 ')],
  [/^ {0,3}#{1,6}[ \t]+/gm, ''],
  [/^ {0,3}> ?/gm, ''],
  [/^ {0,3}[-*+][ \t]+/gm, ''],
  [/^ {0,3}(\d{1,3})\.[ \t]+/gm, (_, number) => `第${ordinal(Number(number))}、`],
  [/^[ \t]*(?:-{3,}|\*{3,}|_{3,})[ \t]*$/gm, ' '],
  ...withoutEmphasis,
  [/(^|\W)_([^_\n]+)_(?!\w)/g, '$1$2'],
  [htmlTag, ' '],
  [/(?:https?:\/\/|\bwww\.)[^\s，。、；：）)】]+/gi, '链接'],
  [
    /\b(\d{4})[-/](\d{1,2})[-/](\d{1,2})\b/g,
    (_, year, month, day) => `${year}年${Number(month)}月${Number(day)}日`,
  ],
  [/[¥￥]\s*(\d+(?:\.\d+)?)/g, '$1元'],
  [/(\d+(?:\.\d+)?)\s*%/g, '百分之$1'],
  [/(\d+(?:\.\d+)?)\s*[-~—–至]\s*(\d+(?:\.\d+)?)/g, '$1到$2'],
  [/[\w.+-]+@[\w-]+(?:\.[\w-]+)+/g, ' 邮箱 '],
  [/(^|\s)(?:\/[\w.-]+){2,}\.[A-Za-z0-9]{1,6}(?!\w)/g, '$1路径'],
  [/[→⇒]/g, '到'],
  [/←/g, '从'],
  [/[★☆●◆■□▲△※]/g, ''],
  [/([！!？?])\1+/g, '$1'],
  [/([。.])\1{2,}/g, '$1'],
  [/…{2,}/g, '…'],
  [/[ \t]+/g, ' '],
  [/^[ |*_`~#>]+$/gm, ' '],
  [/\n\s*/g, '\n'],
]

/**
 * The trim takes off the spaces that replacements such as ' 代码 ' leave at either end.
 */
export const markdownToSpeechText = (markdown: string): string =>
  rewrite(linesOf(markdown).join('\n'), steps).trim()
