import { apiClient, ApiError, ModerationError } from '@/service/http'
import { openLogin } from '@/service/openLogin'
import { openStream, type StreamError, type StreamEvent, type StreamHandle } from '@/service/sse'
import { useUserStore } from '@/service/user'
import { app } from '@/shell/app'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { mayPayAgain } from '@/studio/orderBook'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord, asText } from '@/utils/values'
import { markdownToSpeechText } from '../replies/speechText'
import { useSpeech } from '../voice/useSpeech'
import { useAssistantStore } from './assistant'
import { type Ending, endOf } from './endings'
import { errorOf, failureText, isAnswerLost } from './failures'
import { type KeptRound, keptRounds } from './keptRounds'
import { type ChatRequest, chatRequest, goOnQuestion, isSearchQuery, urlsOf } from './request'
import { type ChatAttachment, hasAnswer, isRunning, newRound, readCard, type Round } from './round'
import { saveAnswers, whenSaved } from './savedRounds'
import { startTypewriter } from './typewriter'
import { notePayment } from './useChatCost'
import { framesOf } from './videoFrames'

export interface Question {
  text: string
  /** Uploaded already. */
  media?: ChatAttachment[]
  /** No spacing of 800 ms. */
  fromVoice?: boolean
}

/** The round on its way. It goes on when its page is left. */
let current: ReturnType<typeof startRound> | undefined
let askedAt = 0
const { autoSpeak, playPresetSpeech, rememberSpeechAudio, stopSpeech } = useSpeech()
app.onHide(() => current?.showAll())

export function useChat() {
  return { ask, goOn, regenerate, cancel }
}

/** Takes the question, which stands in the conversation at once, or gives it back (false): the bar then keeps it. */
function ask({ text, media = [], fromVoice }: Question): boolean {
  if (!text.trim() && !media.length) return false
  if (!fromVoice && Date.now() - askedAt < 800) return false
  return take(text, media)
}

/** Goes on where the newest reply was cut off. */
function goOn(): boolean {
  const newest = useAssistantStore().rounds.filter(hasAnswer).at(-1)
  return newest?.outcome === 'cut' && take(goOnQuestion)
}

/** Asks a round's question again, as a new round. */
async function regenerate(round: Round) {
  const { running, rounds } = useAssistantStore()
  if (running) return uiKit.toast('正在生成中，请稍候')
  if (!round.question && !round.media.length) return uiKit.toast('找不到对应的提问')
  if (round.outcome === 'lost') {
    const content = '上次提问没有收到回复，可能已扣除积分。仍要重新生成吗？'
    if (!(await mayPayAgain(content, '重新生成'))) return
  }
  take(round.question, round.media, rounds.slice(0, rounds.indexOf(round)))
}

/** "stop": the user has had enough. "leave": another conversation comes into view. A step back out of the page calls neither. */
function cancel(why: 'stop' | 'leave') {
  stopSpeech()
  current?.cancel(why)
}

function take(question: string, media: ChatAttachment[] = [], earlier?: Round[]): boolean {
  const store = useAssistantStore()
  if (store.running) return false
  if (!useUserStore().hasLogin()) {
    openLogin()
    return false
  }
  if (apiClient.needBindPhone()) {
    void apiClient.openBindPhonePage()
    return false
  }
  stopSpeech()
  askedAt = Date.now()
  store.conversationId ||= `s${askedAt.toString(36)}${Math.random().toString(36).slice(2)}`
  const before = [...store.rounds]
  const round = newRound(question, media, {
    searches: store.searches || isSearchQuery(question),
    isCreative: store.isCreative,
  })
  const entry = {
    conversationId: store.conversationId,
    round,
    isFirst: !before.some(({ questionId, replyId }) => questionId || replyId),
  }
  store.rounds.push(round)
  store.running = round
  keptRounds.add(entry)
  current = startRound(entry, earlier ?? before)
  return true
}

/** One question on its way to its answer: it is asked once, whatever happens. */
function startRound(entry: KeptRound, earlier: Round[]) {
  const { round, conversationId } = entry
  const typewriter = startTypewriter(round, () => entry.ending && end(entry.ending))
  let stream: StreamHandle | undefined
  let isTooLong = false
  /** The address of a sound file that has come with the answer. */
  let readySpeech = ''
  let isSpoken = false

  async function send() {
    const videos = urlsOf(round.media, 'video')
    const [frames] = await Promise.all([
      Promise.all(videos.map(framesOf)),
      checkContent(round),
      // The service answers with the rounds before in mind.
      Promise.race([whenSaved(), pause(8000)]),
    ])
    if (!isRunning(round)) return
    const request = chatRequest(round, earlier, { session_id: conversationId, frames: frames.flat() })
    round.outcome = 'running'
    keptRounds.write()
    stream = openStream({
      data: request,
      onEvent: take,
      onDone: () => conclude('lost'),
      onError: (error) =>
        error.reason === 'stream-unavailable'
          ? void askAtOnce(request).catch((failure) => fail(failure))
          : fail(error),
    })
  }

  /** Without a stream, the answer comes as a whole. */
  async function askAtOnce(request: ChatRequest) {
    const { code, msg, data } = await apiClient.post('AIAssistant.chat', request, { silent: true })
    if (code !== 200) throw new ApiError(msg, { ret: code })
    if (!isRunning(round)) return
    const { reply, action, data: actionData } = asRecord(data)
    const card = readCard(action, actionData)
    if (card.action) Object.assign(round, card)
    add(asText(reply))
    conclude('done')
  }

  function take(event: StreamEvent) {
    if (event.type === 'points') return pay(asNumber(event.cost))
    if (!isRunning(round) || entry.ending) return
    if (event.type === 'text') takeText(event)
    if (event.type === 'truncated') isTooLong = true
    if (event.type === 'generate')
      Object.assign(round, { action: 'redirect_prefill', actionData: asRecord(event.action_data) })
    if (event.type === 'error') {
      const error = errorOf(event)
      fail(error, error.message)
    }
    if (event.type === 'done') conclude(isTooLong ? 'limit' : 'done')
  }
  function takeText({ content, moderated, preset, audio }: StreamEvent) {
    const text = asText(content)
    if (!text) return
    if (moderated) {
      stopSpeech()
      return end('refused', text)
    }
    add(text)
    if (preset) typewriter.showAll()
    if (audio) {
      readySpeech = asText(audio)
      isSpoken = playPresetSpeech(markdownToSpeechText(round.reply), readySpeech)
    }
  }
  /** It is heard while its last words are still being typed. */
  function speak() {
    const text = markdownToSpeechText(round.reply)
    if (readySpeech) rememberSpeechAudio(text, readySpeech)
    if (!isSpoken) void autoSpeak(text)
  }
  function add(text: string) {
    round.reply += text
    typewriter.type()
    keptRounds.writeSoon()
  }
  function pay(points: number) {
    if (points <= 0) return
    notePayment(points - round.cost)
    round.cost = points
  }

  function fail(error: ApiError | StreamError, reason = failureText(error)) {
    if (!isRunning(round) || entry.ending) return
    const { ret, needBindPhone } = error as ApiError
    round.errorCode = ret ?? 0
    if (needBindPhone) void apiClient.openBindPhonePage()
    conclude(isAnswerLost(error) ? 'lost' : 'broken', reason)
  }

  /** Nothing more will come. What has come is typed to its end in a moment. */
  function conclude(ending: Ending, reason?: string) {
    if (!isRunning(round) || entry.ending) return
    if (ending === 'done') speak()
    if (round.shown >= round.reply.length) return end(ending, reason)
    entry.ending = ending
    typewriter.hurry()
    keptRounds.write()
  }

  function end(ending: Ending, reason?: string) {
    const wasSent = round.outcome === 'running'
    typewriter.stop()
    Object.assign(round, endOf(round, ending, reason))
    entry.ending = undefined
    current = undefined
    useAssistantStore().running = undefined
    keptRounds.write()
    if (hasAnswer(round)) void save()
    else keptRounds.release(entry)
    // Nobody has told what it cost.
    if (wasSent && !round.cost && ending !== 'done') events.emit('points:changed')
  }
  async function save() {
    const isSaved = await saveAnswers(conversationId)
    keptRounds.release(entry)
    if (!isSaved && useAssistantStore().conversationId === conversationId)
      dialogs.toast({ title: '历史保存未确认，请稍后查看' })
  }

  function cancel(why: 'stop' | 'leave') {
    // All has arrived, and was only being typed.
    end(entry.ending ?? why)
    stream?.abort()
  }

  send().catch((error: unknown) =>
    error instanceof ModerationError
      ? isRunning(round) && end('refused', error.message)
      : fail(error as ApiError),
  )
  return { cancel, showAll: () => isRunning(round) && typewriter.showAll() }
}

/** Rejects only what the service refuses. */
const checkContent = ({ question, media }: Round) =>
  apiClient.preModerationCheck(
    {
      message: question,
      prompt: question,
      images: urlsOf(media, 'image'),
      video_url: urlsOf(media, 'video').join(','),
    },
    'AIAssistant.chat',
  )
