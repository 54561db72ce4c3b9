import { fileMark } from '@/media/upload/fileMark'
import { ownNote } from '@/service/session/ownNote'
import { ApiError, mayHaveRun } from '@/service/http'
import { createTask, type Task, type TaskRequest } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { running } from '@/shell/running'
import { choiceIn } from '@/ui/form/useKeptForm'

const day = 86_400
/** Milliseconds in which a tap may come from somebody who has not seen that the last one was taken. */
const unseen = 120_000

const isOnItsWay = '相同的内容正在处理中，请先等它的结果'

type Marks = Record<string, string>

/**
 * An order that has left the phone, as a text of what its user has chosen: files stand there by their marks. `files`
 * tells these by address.
 */
interface SentOrder {
  id: string
  text: string
  files: Marks
  /** It was taken, and `page` still shows it as if it had not been. */
  isDone?: boolean
  page?: string
  /** When it was taken. */
  time?: number
  /** Its user knows that the answer is lost. */
  isTold?: boolean
}

function describe(order: object, known: Marks = {}) {
  const files: Marks = {}
  const text = JSON.stringify(order, (name, value: unknown) => {
    const choice = name ? choiceIn(value) : value
    const mark = typeof choice === 'string' ? (known[choice] ?? fileMark(choice)) : undefined
    return mark === undefined ? choice : (files[choice as string] = mark)
  })
  return { text, files }
}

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
 * paid twice. So could, for a short while, the last one that its page still shows. They outlive a reload and the app,
 * and other tabs know of them, too. `page` is the id of the page that they belong to, if any; see `ownNote`.
 */
export function lostOrder(order: object, place: string, page?: string) {
  const stored = ownNote<{ sent: SentOrder[] }>(`SENT_${place}`, { seconds: day, isOfPage: Boolean(page) })
  const change = (update: (sent: SentOrder[]) => SentOrder[]) =>
    void stored.change(({ sent = [] }) => {
      const left = update(sent)
      return left.length ? { sent: left } : undefined
    })
  const isSame = ({ text, files }: SentOrder) => describe(order, files).text === text

  /** `sent` is the order as it leaves the phone. */
  function note(sent = order): string {
    const id = `${Date.now()} ${Math.random()}`
    change((others) => [...others, { id, ...describe(sent) }])
    return id
  }
  const isOpen = ({ isDone, time = 0, ...one }: SentOrder) =>
    !isDone || (one.page === page && Date.now() - time < unseen)
  const noted = () => stored.read().sent?.filter((one) => isOpen(one) && isSame(one)) ?? []
  const isNoted = () => noted().length > 0
  /**
   * Notes it right before it is sent; another tab may have been quicker since the user was asked. Call what it answers
   * when nothing more will come, and say whether it is clear what became of the order, and whether the next tap would
   * order and pay for the same again.
   */
  function leave(sent = order): (isClear: boolean, isDone?: boolean) => void {
    if (isNoted()) throw new ApiError(isOnItsWay)
    const id = note(sent)
    const end = running.start(id)
    return (isClear, isDone = false) => {
      end()
      if (!isClear) return
      change((all) =>
        all.flatMap((one) => {
          if (one.id === id) return isDone ? { ...one, isDone, page, time: Date.now() } : []
          return isDone && one.isDone ? [] : one
        }),
      )
    }
  }
  /** Something else has shown what became of it. */
  const forget = () => change((all) => all.filter((one) => !isSame(one)))

  return {
    note,
    leave,
    forget,
    /** What was taken has failed since, and may be ordered again. */
    forgetDone: () => change((all) => all.filter(({ isDone }) => !isDone)),
    isNoted,
    /** Whether any order from here has lost its answer, such as by a reload, and nobody has told its user. */
    async isUntold(): Promise<boolean> {
      const works = await running.names()
      const isNews = ({ id, isDone, isTold }: SentOrder) => !isDone && !isTold && !works.has(id)
      return stored.read().sent?.some(isNews) ?? false
    },
    noteTold: () => change((all) => all.map((one) => ({ ...one, isTold: true }))),
    async send({ onLeave, ...request }: TaskRequest): Promise<Task> {
      let settle = (_isClear: boolean) => {}
      const go = () => {
        onLeave?.()
        settle = leave()
      }
      try {
        const task = await createTask({ ...request, onLeave: go })
        settle(true)
        return task
      } catch (error) {
        settle(!mayHaveRun(error))
        throw error
      }
    },
    /** Whether it may be sent. The same one is waited for; if its answer is lost, or it was taken, the user is asked. */
    async mayGo(): Promise<boolean> {
      if (!isNoted()) return true
      const works = await running.names()
      if (noted().some(({ id }) => works.has(id))) {
        dialogs.toast({ title: isOnItsWay, duration: 3000 })
        return false
      }
      const content = noted().every(({ isDone }) => isDone)
        ? '相同的内容已经提交过，再次提交会重新扣除积分。仍要再次提交吗？'
        : '上次提交没有收到结果，可能已扣除积分。相同的内容仍要再次提交吗？'
      const isAgreed = await mayPayAgain(content, '再次提交')
      if (isAgreed) forget()
      return isAgreed
    },
  }
}
