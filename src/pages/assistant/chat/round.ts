import { shallowReactive } from 'vue'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'

/** A picture or a video of a question, by the address at which the service can read it. */
export interface ChatAttachment {
  type: 'image' | 'video'
  url: string
}

/** What a reply offers to tap. With a `route` it leads to the page that makes what was talked about. */
export interface ChatActionData extends Fields {
  route?: string
  module_code?: string
  module_title?: string
  prompt?: string
  image_url?: string
  /** Of "intent_clarify": each label can be the next question. */
  options?: { code?: string; label: string }[]
}

/**
 * How a round stands. While it is "asked" nothing has gone out yet, and "running" means that the service answers.
 * "cut" is an answer that can be continued: the length limit, the network or a step away broke it off. What the user
 * has stopped in the middle is "complete". The others have no answer: "stopped" before the first word, "refused" for its
 * content, "failed", "lost" on its way, so that it may have been paid, or "unsent", since the user left before it could
 * go out.
 */
export type Outcome =
  'asked' | 'running' | 'complete' | 'cut' | 'stopped' | 'refused' | 'failed' | 'lost' | 'unsent'

/** A question with its answer: the smallest piece of a conversation. */
export interface Round {
  /** Stable, also over a reload. */
  readonly id: string
  /** ISO 8601, or the service's own form. */
  readonly askedAt: string
  readonly question: string
  readonly media: ChatAttachment[]
  /** It may look things up in the web. */
  readonly searches: boolean
  readonly isCreative: boolean
  outcome: Outcome
  /** In markdown, all that has arrived; of a round without an answer, the sentence that stands in its place. */
  reply: string
  /** So many characters of the reply are in view. */
  shown: number
  /** Points. 0 when free or unknown. */
  cost: number
  /** Kind of the card below the reply, such as "redirect_prefill" or "intent_clarify". */
  action?: string
  actionData?: ChatActionData
  /** Questions that the service proposes. */
  followUps: string[]
  /** The service's own number for a failure. */
  errorCode: number
  /** The numbers of the two halves at the service; 0 while it has not stored them. */
  questionId: number
  replyId: number
}

let count = 0
export const newRound = (question: string, media: ChatAttachment[] = [], known: Partial<Round> = {}): Round =>
  shallowReactive<Round>({
    id: `r${Date.now().toString(36)}${++count}`,
    askedAt: new Date().toISOString(),
    question,
    media,
    searches: false,
    isCreative: false,
    outcome: 'asked',
    reply: '',
    shown: 0,
    cost: 0,
    followUps: [],
    errorCode: 0,
    questionId: 0,
    replyId: 0,
    ...known,
  })

export const isRunning = ({ outcome }: Round) => outcome === 'asked' || outcome === 'running'
/** The reply is an answer, not the sentence that tells why there is none. */
export const hasAnswer = ({ outcome, reply }: Round) => reply !== '' && /running|complete|cut/.test(outcome)
/** It has no answer, and the same question may well get one. */
export const canAskAgain = ({ outcome }: Round) => /stopped|failed|lost|unsent/.test(outcome)

/** What stands below a reply. "chat" is no card: the app itself has the service store it. */
export const readCard = (action: unknown, data: unknown): Pick<Round, 'action' | 'actionData'> => ({
  action: action === 'chat' ? '' : asText(action),
  actionData: asRecord(data),
})

const readMedia = (media: unknown): ChatAttachment[] =>
  rowsOf(media)
    .map(({ type, url }): ChatAttachment => ({ type: type === 'video' ? type : 'image', url: asText(url) }))
    .filter(({ url }) => url)

/** The service stores the halves of a round one by one, and may have lost one. */
export function readRounds(messages: unknown): Round[] {
  const rounds: Round[] = []
  for (const message of rowsOf(messages)) {
    const text = asText(message.content)
    const askedAt = asText(message.created_at)
    const last = rounds.at(-1)
    if (message.role !== 'assistant') {
      const questionId = asNumber(message.id)
      const known = { id: `s${questionId}`, askedAt, questionId, outcome: 'complete' as const }
      rounds.push(newRound(text, readMedia(message.media), known))
      continue
    }
    const replyId = asNumber(message.id)
    const known = { id: `s${replyId}`, askedAt, outcome: 'complete' as const }
    const round = last && !last.replyId && last.questionId ? last : newRound('', [], known)
    if (round !== last) rounds.push(round)
    const followUps = message.follow_ups ?? message.followUps
    Object.assign(round, {
      reply: text,
      shown: text.length,
      cost: asNumber(message.points_cost),
      followUps: Array.isArray(followUps) ? followUps.map(asText).filter(Boolean) : [],
      ...readCard(message.action, message.action_data ?? message.actionData),
      replyId,
    })
  }
  return rounds
}
