import { fileMark } from '@/media/upload/fileMark'
import { ApiError, mayHaveRun } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { createTask, type Task, type TaskRequest } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { running } from '@/shell/running'
import { visitStorage } from '@/shell/storage'
import { choiceIn } from '@/ui/form/useKeptForm'
import { asText } from '@/utils/values'

/**
 * How far an order is that has left the phone. One that was refused, or whose outcome was read, is over and in no book.
 *
 * - "sent": its answer is awaited. If nothing runs for it any more, it is lost, and its user must hear of it.
 * - "lost": its user has heard of it. The same goes again only after a question.
 * - "taken": its page still shows the form, behind "提交成功" or beside the outcome.
 */
type Stage = 'sent' | 'lost' | 'taken'

type Marks = Record<string, string>
/** What its user has chosen, as a text in which files stand by their marks. `files` tells these by address. */
interface Content {
  text: string
  files: Marks
}
interface SentOrder extends Partial<Content> {
  id: string
  stage: Stage
  /** When it came into this stage. */
  time: number
  page?: string
  tab: string
}

const day = 86_400
/** Milliseconds in which a tap may come from somebody who has not seen that the last one was taken. */
const unseen = 120_000
const isOnItsWay = '相同的内容正在处理中，请先等它的结果'

/** The browser's tab. It outlives a reload, but not the app. */
const thisTab = asText(visitStorage.get('tab')) || String(Date.now())
visitStorage.set('tab', thisTab)
/** Orders of which somebody is telling their user at this moment. */
const beingTold = new Set<string>()

function describe(order: object, known: Marks = {}): Content {
  const files: Marks = {}
  const text = JSON.stringify(order, (name, value: unknown) => {
    // Paid for in another way, it is still the same.
    if (name === 'usage') return undefined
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
 * The orders from one place that are not over. The same one sent again could be paid twice. They outlive a reload and the
 * app, and other tabs know of them, too. `page` is the id of the page that they belong to, if any; see `ownNote`.
 */
export function orderBook(place: string, page?: string) {
  const note = ownNote<{ orders: SentOrder[] }>(`SENT_${place}`, { seconds: day, isOfPage: Boolean(page) })
  const all = () => note.read().orders ?? []
  function change(update: (orders: SentOrder[]) => SentOrder[]) {
    note.change(({ orders = [] }) => {
      const left = update(orders)
      return left.length ? { orders: left } : undefined
    })
  }

  const isSame = ({ text, files }: SentOrder, order: object) =>
    text !== undefined && describe(order, files).text === text
  const isOwn = (one: SentOrder) => one.page === page
  const stopsSame = (one: SentOrder) =>
    one.stage !== 'taken' || ((isOwn(one) || one.tab !== thisTab) && Date.now() - one.time < unseen)
  const find = (order: object) => all().filter((one) => stopsSame(one) && isSame(one, order))
  const forget = (order: object) => change((orders) => orders.filter((one) => !isSame(one, order)))

  /** Whether it may be sent. The same one is waited for; if its answer is lost, or it was taken, the user is asked. */
  async function mayGo(order: object): Promise<boolean> {
    if (!find(order).length) return true
    const works = await running.names()
    const same = find(order)
    if (same.some(({ id }) => works.has(id))) {
      dialogs.toast({ title: isOnItsWay, duration: 3000 })
      return false
    }
    const content = same.every(({ stage }) => stage === 'taken')
      ? '相同的内容已经提交过，再次提交会重新扣除积分。仍要再次提交吗？'
      : '上次提交没有收到结果，可能已扣除积分。相同的内容仍要再次提交吗？'
    const isAgreed = await mayPayAgain(content, '再次提交')
    if (isAgreed) forget(order)
    return isAgreed
  }

  /**
   * Notes an order right before it is sent; another tab may have been quicker since the user was asked. One without
   * content never stops another. Call what it answers when the answer is there, or lost: without a stage the order is over.
   */
  function leave(order?: object): (stage?: Stage) => void {
    if (order && find(order).length) throw new ApiError(isOnItsWay)
    const id = `${Date.now()} ${Math.random()}`
    const content = order && describe(order)
    const put = (stage?: Stage) =>
      change((orders) => [
        // A page shows the last one that was taken.
        ...orders.filter((one) => one.id !== id && !(stage === 'taken' && one.stage === stage && isOwn(one))),
        ...(stage ? [{ id, stage, time: Date.now(), page, tab: thisTab, ...content }] : []),
      ])
    put('sent')
    const end = running.start(id)
    return (stage) => {
      end()
      put(stage)
    }
  }
  /** `close` is called when the answer has come, or is lost. */
  async function closing<Answer>(answer: Promise<Answer>, close: (stage?: Stage) => void): Promise<Answer> {
    try {
      const answered = await answer
      close()
      return answered
    } catch (error) {
      close(mayHaveRun(error) ? 'sent' : undefined)
      throw error
    }
  }

  return {
    mayGo,
    leave,
    forget,
    /** Whether the same is on its way, lost or just taken. */
    has: (order: object) => find(order).length > 0,
    /** Sends a paid order. */
    send({ onLeave, ...request }: TaskRequest, order: object): Promise<Task> {
      let close: (stage?: Stage) => void = () => {}
      const go = () => {
        onLeave?.()
        close = leave(order)
      }
      return closing(createTask({ ...request, onLeave: go }), (stage) => close(stage))
    },
    /** For what costs nothing: it may be sent again at any time, but its user must hear of a lost answer. */
    follow: <Answer>(answer: Promise<Answer>) => closing(answer, leave()),
    /**
     * Tells of lost answers, once: call it after one, and as a page begins. Whoever reloads the page hears of it then;
     * after a new start of the app only a question comes, before the same is sent again.
     */
    async tellLost(tell: () => unknown) {
      const works = await running.names()
      const isNews = ({ id, stage, tab }: SentOrder) =>
        stage === 'sent' && tab === thisTab && !works.has(id) && !beingTold.has(id)
      const lost = all().filter(isNews)
      // Nobody reads what the page says while it is being reloaded.
      if (!lost.length || running.isCutOff()) return
      const ids = lost.map(({ id }) => id)
      ids.forEach((id) => beingTold.add(id))
      await tell()
      change((orders) => orders.map((one) => (ids.includes(one.id) ? { ...one, stage: 'lost' } : one)))
    },
    /** Whether this page has an order whose outcome nobody has read yet. */
    isTaken: () => all().some((one) => one.stage === 'taken' && isOwn(one)),
    /** Its user has read the outcome, or it came to nothing. */
    forgetTaken: () => change((orders) => orders.filter((one) => one.stage !== 'taken' || !isOwn(one))),
  }
}
export type OrderBook = ReturnType<typeof orderBook>
