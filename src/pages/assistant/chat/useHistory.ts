import { askRecord, askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { timeOf } from '@/utils/time'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord, asText, rowsOf } from '@/utils/values'
import { useAssistantStore } from './assistant'
import { type Conversation, listConversations, ownConversations } from './conversations'
import { keptRounds } from './keptRounds'
import { hasAnswer, type Round } from './round'
import { askAbout, isSame, loadRounds, readStored, saveAnswers, whenSaved } from './savedRounds'
import { useChat } from './useChat'

/** The user is told of all that they wait for. */
export function useHistory() {
  return { restoreLatest, open, begin, loadList, deleteConversation, deleteRound }
}

let changes = 0

/** What was asked for a moment ago is not wanted any more once the user has gone on. */
function watchUser() {
  const store = useAssistantStore()
  const change = ++changes
  const { conversationId } = store
  const last = store.rounds.at(-1)
  return () => change !== changes || conversationId !== store.conversationId || last !== store.rounds.at(-1)
}

/** What the service has of a conversation, and then the rounds that only the phone knows. */
function show(id: string, stored: Round[]) {
  useChat().cancel('leave')
  useAssistantStore().show(id, [...stored, ...keptRounds.of(id).map(({ round }) => round)])
  void saveAnswers(id)
}

/** The conversation with the newest round, also when only the phone knows it. False: it could not be had. */
async function restoreLatest(): Promise<boolean> {
  const hasGoneOn = watchUser()
  try {
    const [{ history }] = await Promise.all([
      askRecord('AIAssistant.loadHistory', {}, { verb: 'post' }),
      keptRounds.findOthers(),
    ])
    const messages = rowsOf(history)
    const last = messages.at(-1)
    const own = keptRounds.all().at(-1)
    const lastAt = keptRounds.askedAt(asNumber(last?.id)) ?? last?.created_at
    const isOwnNewer = own && timeOf(own.round.askedAt) > timeOf(lastAt)
    const id = isOwnNewer ? own.conversationId : asText(last?.session_id)
    if (!id) return true
    const isLast = id === last?.session_id
    const other = messages.map(({ session_id }) => session_id === id).lastIndexOf(false)
    const stored = isLast ? readStored(id, messages.slice(other + 1)) : await loadRounds(id)
    if (!hasGoneOn()) show(id, stored)
    return true
  } catch (error) {
    console.warn('[助手] 历史未恢复', error)
    return false
  }
}

async function open({ id }: Conversation): Promise<boolean> {
  const { conversationId, running } = useAssistantStore()
  // An answer is arriving there. Otherwise there may be more of it than is in view.
  if (running && id === conversationId) return true
  const hasGoneOn = watchUser()
  try {
    await keptRounds.findOthers()
    const stored = await loadRounds(id)
    if (!hasGoneOn()) show(id, stored)
    return true
  } catch (error) {
    console.warn('[助手] 历史未加载', error)
    if (!hasGoneOn()) uiKit.toast('历史加载失败，请重试')
    return false
  }
}

/** An empty conversation. */
function begin() {
  changes++
  useChat().cancel('leave')
  useAssistantStore().show('', [])
}

let loading: Promise<boolean> | undefined
/** A list that was asked for before a deletion still names them. */
const deleted = new Set<string>()

/** A failure (false) leaves the list as it was. */
function loadList(): Promise<boolean> {
  loading ??= listConversations()
    .then((list) => {
      const isListed = ({ id }: Conversation) => list.some((other) => other.id === id)
      const all = [...ownConversations().filter((own) => !isListed(own)), ...list]
      useAssistantStore().conversations = all.filter(({ id }) => !deleted.has(id))
      return true
    })
    .catch((error: unknown) => {
      console.warn('[助手] 会话列表未更新', error)
      return false
    })
    .finally(() => (loading = undefined))
  return loading
}

/** With all its rounds, at the service and here; or nothing has changed (false). */
async function deleteConversation({ id }: Conversation): Promise<boolean> {
  const isCurrent = () => id === useAssistantStore().conversationId
  try {
    if (isCurrent()) useChat().cancel('leave')
    await whenSaved()
    await askAbout(id, 'AIAssistant.deleteConversation')
  } catch (error) {
    // It may be gone, and only the answer was lost.
    const isListed = await listConversations().then(
      (list) => list.some((other) => other.id === id),
      () => true,
    )
    if (isListed) return tellFailure(error)
  }
  if (isCurrent()) begin()
  forget(id)
  dialogs.toast({ title: '已删除', icon: 'success' })
  return true
}

/** Nothing of it can be stored any more, nor come back. */
function forget(gone: string) {
  const store = useAssistantStore()
  keptRounds.remove(({ conversationId }) => conversationId === gone)
  store.conversations = store.conversations.filter(({ id }) => id !== gone)
  deleted.add(gone)
}
function tellFailure(error: unknown): false {
  console.warn('[助手] 未删除', error)
  uiKit.toast('删除失败')
  return false
}

/** Both halves, at the service and here; or nothing has changed (false). */
async function deleteRound(round: Round): Promise<boolean> {
  const store = useAssistantStore()
  const id = store.conversationId
  try {
    if (store.running === round) useChat().cancel('stop')
    await whenSaved()
    await findStored(id, round)
    await deleteHalves(round)
  } catch (error) {
    if (!(await isGone(id, round))) return tellFailure(error)
  }
  keptRounds.remove((entry) => entry.round === round)
  store.remove(round)
  const isOver = () => store.isEmpty && store.conversationId === id
  // Another phone may have gone on with it.
  const others = isOver() ? await loadRounds(id).catch(() => []) : []
  if (isOver() && others.length) show(id, others)
  else if (isOver()) {
    begin()
    forget(id)
  }
  void loadList()
  uiKit.toast('已删除')
  return true
}

/** An answer may have been stored although nobody has confirmed it. */
async function findStored(conversationId: string, round: Round) {
  const entry = keptRounds.all().find((kept) => kept.round === round)
  if (round.replyId || !hasAnswer(round) || (entry && !entry.mayBeStored)) return
  const stored = await loadRounds(conversationId)
  const twin = stored.find((other) => isSame(other, round))
  if (twin) Object.assign(round, { questionId: twin.questionId, replyId: twin.replyId })
}

/** Its deletion was answered, but nobody has heard it; or another phone was faster. */
async function isGone(conversationId: string, { replyId }: Round): Promise<boolean> {
  const stored = replyId ? await loadRounds(conversationId).catch(() => undefined) : undefined
  return stored !== undefined && !stored.some((round) => round.replyId === replyId)
}

/** The service may take one half with the other, and then says so. */
async function deleteHalves(round: Round) {
  for (const half of ['replyId', 'questionId'] as const) {
    if (!round[half]) continue
    const answer = await askService('AIAssistant.deleteMessage', { id: round[half] }, { verb: 'post' })
    if (!answer) throw new ApiError('删除失败')
    const { ids } = asRecord(answer)
    round[half] = 0
    if (Array.isArray(ids) && ids.map(Number).includes(round.questionId)) round.questionId = 0
  }
}
