import { type PlayedPhone, Refusal } from './playedPhone'

interface Request {
  given: Record<string, unknown>
  answer(answer: object): void
}

/** WeChat on a phone, as its plug-in lets the app see it: of each kind, only the newest request gets an answer. */
export class PlayedWechat {
  isInstalled = true
  /** The requests that have opened it, such as "share". */
  readonly opened: string[] = []
  readonly #waiting = new Map<string, Request>()

  constructor(readonly phone: PlayedPhone) {
    phone.ways['CapacitorWechat.isInstalled'] = () => ({ installed: this.isInstalled })
    for (const kind of ['auth', 'share', 'sendPaymentRequest'])
      phone.ways[`CapacitorWechat.${kind}`] = (given) => this.#open(kind, given)
  }

  async #open(kind: string, given: Request['given']) {
    if (!this.isInstalled) throw new Refusal('WeChat is not installed on this device.')
    this.#waiting.get(kind)?.answer(new Refusal('Request superseded by new request'))
    this.opened.push(kind)
    const answer = new Promise<object>((resolve) => this.#waiting.set(kind, { given, answer: resolve }))
    void this.phone.turn('hidden')
    const end = await answer
    if (end instanceof Refusal) throw end
    return end
  }

  /** What the newest request of this kind has brought along. */
  given = (kind: string) => this.#waiting.get(kind)!.given

  /** It answers and leads back. */
  async answer(kind: string, answer: object = {}) {
    this.#waiting.get(kind)?.answer(answer)
    this.#waiting.delete(kind)
    await this.leave()
  }

  /** The user switches back by hand, and nobody answers. */
  leave = () => this.phone.turn('visible')
}
