import { storage } from '@/shell/storage'
import { asNumber, asRecord, asText } from '@/utils/values'

/** What the copywriting form finds under this key when it opens to rewrite a text. */
const key = 'qc_rewrite_draft'
export interface QcRewriteDraft {
  text: string
  /** How many different words the check has named. */
  count: number
  /** Only the beginning of the text fitted in. */
  truncated: boolean
}

/** The form's instruction refers to it. */
export const marker = '〔此处原为违规表述〕'
const longest = 600

/** The text with the marker in place of each banned word. */
export function markWords(text: string, banned: readonly string[]): QcRewriteDraft {
  const words = [...new Set(banned.map((word) => word.trim()).filter(Boolean))]
  words.sort((one, other) => other.length - one.length)
  // Between the markers, so that a word is never found within one of them.
  let parts = text.split(marker)
  for (const word of words) parts = parts.flatMap((part) => part.split(word))
  const marked = parts.join(marker)

  const truncated = marked.length > longest
  const cut = marked.slice(0, longest).replace(/[\ud800-\udbff]$/, '')
  const isHalved = truncated && cut.lastIndexOf('〔') > cut.lastIndexOf('〕')
  const whole = isHalved ? cut.slice(0, cut.lastIndexOf('〔')) : cut
  return { text: whole.trim(), count: words.length, truncated }
}

/** Answers whether the form will find it. */
export const leaveDraft = (draft: QcRewriteDraft) => storage.set(key, draft)

/** What was left for the form. It is there only once. */
export function takeDraft(): QcRewriteDraft | undefined {
  const { text, count, truncated } = asRecord(storage.get(key))
  storage.remove(key)
  return asText(text)
    ? { text: asText(text), count: Math.trunc(asNumber(count)), truncated: Boolean(truncated) }
    : undefined
}
