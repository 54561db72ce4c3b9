import { computed, reactive, ref, shallowRef } from 'vue'
import { ApiError, mayHaveRun } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { onPageLoad, onPageShow, usePage } from '@/shell/pages/hooks'
import { usePolling } from '@/utils/usePolling'
import { useKeptForm } from '../form/useKeptForm'

export interface Message {
  from: 'user' | 'staff' | 'system'
  text: string
  /** Stands in the bubble. */
  time?: string
  /** Stands on a line of its own above the message. */
  timeLine?: string
}

interface Talk<Answer> {
  /** All that the page shows, with the messages from the oldest to the newest. */
  load(): Promise<Answer>
  send(text: string): Promise<unknown>
  /** Milliseconds from one look for replies to the next. Without it, each visit looks once. */
  every?: number
}

/** What the user and the staff write to each other. `answer` is all that `load` has found last. */
export function useConversation<Answer extends { messages: Message[] }>({ load, send, every }: Talk<Answer>) {
  const user = useUserStore()
  const answer = shallowRef<Answer>()
  const hasFailed = ref(false)
  const isSending = ref(false)
  /** Counts the times when there was something new at the end, which the user should see. */
  const news = ref(0)
  const draft = reactive({ text: '' })
  const kept = useKeptForm(draft, usePage().fullPath)
  /** What the last visit has left. */
  let left = ''
  onPageLoad(() => {
    if (!kept.restore()) kept.takeUp()
    left = draft.text.trim()
  })
  let lastRun = 0

  /** An answer counts only if nothing was asked or sent after it: it would take a new message away again. */
  async function look(hasSent = false) {
    if (!user.hasLogin() || isSending.value) return
    const run = ++lastRun
    try {
      const latest = await load()
      if (run !== lastRun) return
      // It was on its way when the app ended, and has arrived.
      const [last] = latest.messages.filter(({ from }) => from === 'user').slice(-1)
      if (left && left === draft.text.trim() && left === last?.text.trim()) draft.text = ''
      if (hasSent || latest.messages.length !== answer.value?.messages.length) news.value++
      answer.value = latest
      hasFailed.value = false
    } catch (error) {
      console.warn('[会话]', error)
      if (run === lastRun) hasFailed.value = true
    }
  }
  if (every) usePolling(() => look(), every)
  else onPageShow(() => look())

  function retry() {
    hasFailed.value = false
    void look()
  }

  /** Sends the draft, or another text beside it. What was not sent stays in the draft. */
  async function say(text = draft.text) {
    if (!answer.value || !text.trim() || isSending.value) return
    isSending.value = true
    lastRun++
    const message: Message = { from: 'user', text: text.trim() }
    try {
      await kept.send(async () => {
        await send(message.text).catch((error) => findSent(message, error))
        if (draft.text.startsWith(text)) draft.text = draft.text.slice(text.length)
      })
      answer.value = { ...answer.value, messages: [...answer.value.messages, message] }
      news.value++
    } catch (error) {
      showFailure(error, '发送失败，请重试')
    } finally {
      isSending.value = false
    }
    await look(true)
  }

  /** Throws unless the message has arrived all the same and only the answer was lost: a retry would send it twice. */
  async function findSent({ text }: Message, error: unknown) {
    if (!mayHaveRun(error)) throw error
    const count = ({ messages }: Answer) =>
      messages.filter((message) => message.from === 'user' && message.text.trim() === text).length
    const before = count(answer.value!)
    const latest = await load().catch(() => {
      throw new ApiError('网络中断，消息可能已发送，请先查看消息，再决定是否重试')
    })
    if (count(latest) <= before) throw new ApiError('发送失败，请重试')
  }

  const state = computed(() => {
    if (!user.TOKEN) return 'signedOut'
    if (answer.value) return 'ready'
    return hasFailed.value ? 'failed' : 'loading'
  })
  return { answer, state, news, draft, isSending, say, retry }
}

export type Conversation = Pick<
  ReturnType<typeof useConversation>,
  'answer' | 'state' | 'news' | 'draft' | 'isSending' | 'say' | 'retry'
>
