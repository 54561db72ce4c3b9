import { askRecord } from '@/service/askService'
import { ApiError, mayHaveRun, saysNo } from '@/service/http'
import { running } from '@/shell/running'
import { asNumber, asRecord } from '@/utils/values'
import { type KeptRound, keptRounds } from './keptRounds'
import { hasAnswer, isRunning, readRounds, type Round } from './round'

/** Asks the service about a conversation. It need not know one that only the phone has. */
export const askAbout = (session_id: string, method: string) =>
  askRecord(method, { session_id }, { verb: 'post' }).catch((error: unknown) => {
    if (saysNo(error) && keptRounds.isNew(session_id)) return undefined
    throw error
  })

/** What the service has of a conversation. */
export async function loadRounds(id: string): Promise<Round[]> {
  const { messages } = (await askAbout(id, 'AIAssistant.getConversationMessages')) ?? { messages: [] }
  if (!Array.isArray(messages)) throw new ApiError('历史加载失败')
  return readStored(id, messages)
}

/** Some of the phone's own answers may have been stored after all, although nobody has confirmed it. */
export function readStored(id: string, messages: unknown[]): Round[] {
  const stored = readRounds(messages)
  for (const entry of keptRounds.of(id)) {
    const twin = entry.mayBeStored && stored.find((round) => isSame(round, entry.round))
    if (twin) noteStored(entry, twin)
  }
  return keptRounds.withRemarks(stored)
}

export const isSame = (one: Round, other: Round) =>
  one.question === other.question && one.reply === other.reply

function noteStored(entry: KeptRound, { questionId, replyId }: Pick<Round, 'questionId' | 'replyId'>) {
  Object.assign(entry.round, { questionId, replyId })
  keptRounds.noteStored(entry)
}

let saving: Promise<unknown> = Promise.resolve()

/** Once nothing is on its way to be stored any more. */
export const whenSaved = () => saving

/** Has the service store the answers of a conversation that it lacks, in their order. False: it does not have them all. */
export function saveAnswers(conversationId: string): Promise<boolean> {
  const isSaved = running
    .inTurn('ASSISTANT_SAVE', () => save(conversationId))
    .then(
      () => true,
      (error: unknown) => {
        console.warn('[助手] 历史未保存', error)
        return false
      },
    )
  saving = isSaved
  return isSaved
}

const findUnsaved = (conversationId: string) =>
  keptRounds.of(conversationId).find(({ round }) => !isRunning(round) && hasAnswer(round))

async function save(conversationId: string) {
  await keptRounds.findOthers()
  for (let entry = findUnsaved(conversationId); entry; entry = findUnsaved(conversationId)) {
    if (entry.mayBeStored) {
      await loadRounds(conversationId)
      if (!keptRounds.all().includes(entry)) continue
    }
    noteStored(entry, await store(entry))
  }
}

async function store(entry: KeptRound) {
  entry.mayBeStored = true
  keptRounds.write()
  const answer = await askRecord('AIAssistant.saveConversation', recordOf(entry), { verb: 'post' }).catch(
    (error: unknown) => {
      entry.mayBeStored = mayHaveRun(error)
      throw error
    },
  )
  if (answer.session_id !== entry.conversationId) throw new ApiError('历史保存未确认')
  const { user, assistant } = asRecord(answer.ids)
  return { questionId: asNumber(user), replyId: asNumber(assistant) }
}

const recordOf = ({ conversationId, round }: KeptRound) => ({
  user_msg: round.question,
  media_json: round.media.length ? JSON.stringify(round.media) : '',
  ai_reply: round.reply,
  features_json: JSON.stringify({
    search: round.searches,
    creative: round.isCreative,
    points_cost: round.cost,
  }),
  action: 'chat',
  action_data: '',
  follow_ups: '',
  session_id: conversationId,
})
