import { apiClient, ModerationError } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { leadToText } from '@/ui/form/leadTo'
import { asText, type Fields } from '@/utils/values'

/** A submit on its way, as far as its checks may know it. */
export interface Order {
  /** Unknown when nobody could tell it. */
  total: number | undefined
  /** Unknown when the service did not tell it; then it decides itself. */
  balance: number | undefined
  /** Offers the user more points. */
  offerPoints(): void
}

/** Answers whether the submit may go on. A check that says no has told the user why. */
export type Check = (order: Order) => boolean | Promise<boolean>

/** Why the service refuses these words; nothing when it doesn't. */
async function refusalOf(data: Fields, scene: string): Promise<string | undefined> {
  try {
    await apiClient.preModerationCheck({ _skip_media_precheck: true, ...data }, scene)
    return undefined
  } catch (error) {
    if (error instanceof ModerationError) return error.message || '内容包含违规信息，请修改后重试'
    throw error
  }
}

/** The service looks at the words before anything is paid for. */
export const passesModeration =
  (data: Fields, scene = 'Video.Create') =>
  async (): Promise<boolean> => {
    const title = await refusalOf(data, scene)
    if (!title) return true
    dialogs.toast({ title, duration: 2500 })
    leadToText(asText(data.prompt ?? data.text))
    return false
  }

/** As much as the service reads of one text. */
const readAtOnce = 2000

/**
 * The first of these texts that the service would refuse, by its place, and why. It reads many at once, and searches them
 * only when something is wrong there.
 */
async function findRefused(
  texts: string[],
  scene: string,
): Promise<{ place: number; reason: string } | undefined> {
  const text = texts.join('\n')
  if (!text.trim()) return undefined
  if (texts.length === 1 || text.length <= readAtOnce) {
    const reason = await refusalOf({ text }, scene)
    if (!reason || texts.length === 1) return reason ? { place: 0, reason } : undefined
  }
  const half = texts.length >> 1
  const first = await findRefused(texts.slice(0, half), scene)
  if (first) return first
  const second = await findRefused(texts.slice(half), scene)
  return second && { ...second, place: second.place + half }
}

/** A text on the page, by what the user knows it as. */
export type NamedText = [name: string, text: string]

/** Why the service would refuse one of these texts; its field is shown. */
export async function findRefusal(texts: NamedText[], scene: string): Promise<string | undefined> {
  const refused = await findRefused(
    texts.map(([, text]) => text),
    scene,
  )
  if (!refused) return undefined
  const [name, text] = texts[refused.place]!
  leadToText(text)
  return `${name}：${refused.reason}`
}

/** For orders that carry several texts. */
export const passesWords =
  (texts: NamedText[], scene: string): Check =>
  async () => {
    const title = await findRefusal(texts, scene)
    if (title) dialogs.toast({ title, duration: 3000 })
    return !title
  }

export const hasPoints: Check = ({ balance, total = 0, offerPoints }) => {
  if (balance === undefined || balance >= total) return true
  offerPoints()
  return false
}
