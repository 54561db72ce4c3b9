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

/** A text on the page, by what the user knows it as. */
export type NamedText = [name: string, text: string]

/** The service has not looked: such an answer says nothing about the words. */
const isDown = /审核服务暂不可用|稍后重试/

/** Why the service would refuse one of these texts; its field is shown. It reads many at once. */
export async function findRefusal(texts: NamedText[], scene: string): Promise<string | undefined> {
  const ask = async (words: string) => {
    const reason = await refusalOf({ text: words }, scene)
    return reason && !isDown.test(reason) ? reason : undefined
  }
  const pieces: NamedText[][] = []
  let room = 0
  for (const named of texts) {
    const length = named[1].length + 1
    if (length > room) {
      pieces.push([])
      room = readAtOnce
    }
    pieces.at(-1)!.push(named)
    room -= length
  }
  const refusals = await Promise.all(pieces.map((piece) => ask(piece.map(([, text]) => text).join('\n'))))
  const suspects = pieces.filter((_, place) => refusals[place]).flat()
  const reasons = await Promise.all(suspects.map(([, text]) => ask(text)))
  const place = reasons.findIndex(Boolean)
  if (place < 0) return undefined
  const [name, text] = suspects[place]!
  leadToText(text)
  return `${name}：${reasons[place]}`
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
