import { apiClient, ApiError } from '@/service/http'
import { failureText } from '@/service/showFailure'
import { createTask, mayHaveRun, newBatch, type Task } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { pause } from '@/utils/pause'
import { asNumber } from '@/utils/values'
import type { Job, PaidRequest } from './studio'
import { unsentCopies } from './unsentCopies'

export interface Outcome {
  /** What the service has taken. */
  taken: Task[]
  /** Copies whose answer is lost: each may have been taken, too. */
  lost: unknown[]
  refused: unknown[]
}

type Send = (copy: number, silent?: boolean) => Promise<Task>

const isExpired = (error: unknown) => error instanceof ApiError && error.isLoginExpired === true

/**
 * Sends the copies of one submit. Each is sent once; what was refused is told, never tried again. `onLeave` runs right
 * before a copy leaves the phone, and stops it by throwing.
 */
export async function sendCopies(
  { grouped, onTaken, ...request }: PaidRequest,
  { copies = 1, sends = 'together', price = 0 }: Pick<Job, 'copies' | 'sends' | 'price'>,
  onLeave: () => void = () => undefined,
): Promise<Outcome> {
  const marksOf = newBatch()
  const send: Send = async (copy, silent = request.silent) => {
    const body = grouped ? { ...request.body, ...marksOf(copy) } : request.body
    const task = await createTask({ ...request, body, silent, onLeave })
    onTaken?.(task)
    return task
  }
  if (sends === 'together') return sendTogether(send, copies)
  if (sends === 'oneByOne') return sendInTurn(send, copies)
  const first = await sendInTurn(send, 1)
  if (first.taken.length) void sendRest(send, copies, price)
  return first
}

const noOutcome = (): Outcome => ({ taken: [], lost: [], refused: [] })

async function sendTogether(send: Send, copies: number): Promise<Outcome> {
  const outcome = noOutcome()
  const note = (copy: number) => noteAnswer(outcome, () => send(copy))
  await Promise.all(Array.from({ length: copies }, (_, copy) => note(copy)))
  return outcome
}

async function sendInTurn(send: Send, copies: number): Promise<Outcome> {
  const outcome = noOutcome()
  for (let copy = 0; copy < copies; copy++) {
    await noteAnswer(outcome, () => send(copy))
    if (outcome.refused.some(isExpired)) break
  }
  return outcome
}

async function noteAnswer({ taken, lost, refused }: Outcome, send: () => Promise<Task>) {
  try {
    taken.push(await send())
  } catch (error) {
    ;(mayHaveRun(error) ? lost : refused).push(error)
  }
}

/** Goes on after the user has left the page, for as long as the same user is signed in and has the points. */
async function sendRest(send: Send, copies: number, price: number) {
  const user = useUserStore()
  const token = user.getToken()
  const outcome = noOutcome()
  for (let copy = 1; copy < copies; copy++) {
    unsentCopies.note(copies - copy)
    await pause(500)
    const balance = await apiClient.get('Video.GetBalance', {}, { silent: true }).catch(() => undefined)
    if (user.getToken() !== token) return tellRest(outcome, `登录已变更，其余 ${copies - copy} 个任务未提交`)
    if (balance?.code === 200 && asNumber(balance.data?.balance) < price)
      return tellRest(outcome, '余额不足，已停止批量创建')
    await noteAnswer(outcome, () => send(copy, true))
    if (outcome.refused.some(isExpired))
      return tellRest(noOutcome(), `登录已失效，其余 ${copies - copy} 个任务未提交`)
  }
  tellRest(outcome)
}

/** Says once how the further copies ended, unless all is well. */
function tellRest({ lost, refused }: Outcome, end = '') {
  unsentCopies.note(0)
  events.emit('points:changed')
  const reason = failureText(refused[0], '')
  const title = [
    end,
    refused.length && [`${refused.length} 个任务提交失败`, reason].filter(Boolean).join('：'),
    lost.length && `${lost.length} 个任务结果未知，请到作品中查看`,
  ]
  const text = title.filter(Boolean).join('；')
  if (text) dialogs.toast({ title: text, duration: 3000 })
}
