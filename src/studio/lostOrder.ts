import { fileMark } from '@/media/upload/fileMark'
import { ownNote } from '@/service/session/ownNote'
import { ApiError } from '@/service/http'
import { createTask, mayHaveRun, type Task, type TaskRequest } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'

const day = 86_400

type Marks = Record<string, string>

/** An order that has left the phone, as a text in which files stand by their marks. `files` tells these by address. */
interface SentOrder {
  id: string
  text: string
  files: Marks
}

function describe(order: object, known: Marks = {}) {
  const files: Marks = {}
  const text = JSON.stringify(order, (_, value: unknown) => {
    const mark = typeof value === 'string' ? (known[value] ?? fileMark(value)) : undefined
    return mark === undefined ? value : (files[value as string] = mark)
  })
  return { text, files }
}

/** The same for two orders that differ only in the addresses of the same files. */
export const textOfOrder = (order: object) => describe(order).text

/** Asks before something is sent again that may have been paid already. */
export async function mayPayAgain(content: string, confirmText: string, cancelText = '取消') {
  const { confirm } = await dialogs.modal({
    title: '可能重复扣费',
    content,
    confirmText,
    cancelText,
  })
  return confirm
}

/**
 * Remembers the orders from this place whose answers have not come yet, or never will: the same one sent again could be
 * paid twice. They outlive a reload and the app, and other tabs know of them, too. For `isOfPage`, see `ownNote`.
 */
export function lostOrder(order: object, place: string, isOfPage = false) {
  const stored = ownNote<{ sent: SentOrder[] }>(`SENT_${place}`, { seconds: day, isOfPage })
  const change = (update: (sent: SentOrder[]) => SentOrder[]) =>
    void stored.change(({ sent = [] }) => {
      const left = update(sent)
      return left.length ? { sent: left } : undefined
    })
  const isSame = ({ text, files }: SentOrder) => describe(order, files).text === text

  /** Call what it answers when it is clear what became of the order. `sent` is the order as it leaves the phone. */
  function note(sent = order): () => void {
    const id = `${Date.now()} ${Math.random()}`
    change((others) => [...others, { id, ...describe(sent) }])
    return () => change((all) => all.filter((one) => one.id !== id))
  }
  const isNoted = () => Boolean(stored.read().sent?.some(isSame))
  /** The same right before it is sent. Another tab may have been quicker since the user was asked. */
  function leave(sent = order) {
    if (isNoted()) throw new ApiError('相同的内容正在别处提交，请先查看结果')
    return note(sent)
  }
  /** Something else has shown what became of it. */
  const forget = () => change((all) => all.filter((one) => !isSame(one)))

  return {
    note,
    leave,
    forget,
    isNoted,
    async send({ onLeave, ...request }: TaskRequest): Promise<Task> {
      let settle = () => {}
      const go = () => {
        onLeave?.()
        settle = leave()
      }
      try {
        const task = await createTask({ ...request, onLeave: go })
        settle()
        return task
      } catch (error) {
        if (!mayHaveRun(error)) settle()
        throw error
      }
    },
    /** Whether it may be sent. The user is asked if it is on its way already. */
    async mayGo(): Promise<boolean> {
      if (!isNoted()) return true
      const content = '上次提交没有收到结果，可能已扣除积分。相同的内容仍要再次提交吗？'
      const isAgreed = await mayPayAgain(content, '再次提交')
      if (isAgreed) forget()
      return isAgreed
    },
  }
}
