/*
 * Sends the copies of a job in one of three ways and gathers the answers into an Outcome instead
 * of throwing at a refusal. All ways share one `send`, which joins the studio's request body with
 * the identity of the copy. In the background way the caller gets the outcome of the first copy
 * alone; the others follow unawaited and report by toast.
 */
import { dialogs } from '@/shell/dialogs'
import { useUserStore } from '@/stores/user'
import { apiClient, ApiError } from '@/utils/http'
import { failureText } from '@/utils/showFailure'
import { createTask, newBatch } from '@/utils/tasks'
import { asNumber } from '@/utils/values'
import type { Job, StudioForm, Submit } from './studio'

export interface Outcome {
  /** Copies that the service took. */
  accepted: number
  /**
   * The first id that is not empty; it stays empty when no accepted copy brought one, so
   * `accepted` is what tells success.
   */
  taskId: string
  refusals: unknown[]
}

type Send = (copy: number, silent?: boolean) => Promise<string>

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
const isExpired = (error: unknown) => error instanceof ApiError && error.isLoginExpired === true

/** Sends the copies of one submit. Each is sent once; what was refused is told, never tried again. */
export async function submitCopies<Form extends StudioForm>(
  submit: Submit<Form>,
  job: Job<Form>,
): Promise<Outcome> {
  // Made once per submit, so that all its copies belong to one group; calling it per copy would
  // tear them apart.
  const identity = newBatch()
  const body = submit.body(job)
  const send: Send = (copy, silent = submit.silent) =>
    createTask({ method: submit.method, verb: submit.verb, body: { ...body, ...identity(copy) }, silent })

  const { count } = job.form
  if (submit.copies === 'together') return sendTogether(send, count)
  if (submit.copies === 'oneByOne') return sendInTurn(send, count)
  // A refused first copy ends the submit, because the rest would probably meet the same refusal
  // without the user watching.
  const first = await sendInTurn(send, 1)
  if (first.accepted) void sendRest(send, count, job.copyPrice)
  return first
}

async function sendTogether(send: Send, count: number): Promise<Outcome> {
  // Waits for every answer, so one refusal does not hide the copies that were taken.
  const answers = await Promise.allSettled(Array.from({ length: count }, (_, copy) => send(copy)))
  const tasks = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []))
  const refusals = answers.flatMap((answer) => (answer.status === 'rejected' ? [answer.reason] : []))
  return { accepted: tasks.length, taskId: tasks.find(Boolean) ?? '', refusals }
}

async function sendInTurn(send: Send, count: number): Promise<Outcome> {
  const outcome: Outcome = { accepted: 0, taskId: '', refusals: [] }
  for (let copy = 0; copy < count; copy++) {
    try {
      const taskId = await send(copy)
      outcome.taskId ||= taskId
      outcome.accepted++
    } catch (error) {
      outcome.refusals.push(error)
      // Without a session the following copies would be refused as well; after other errors the
      // next copy still gets its turn.
      if (isExpired(error)) break
    }
  }
  return outcome
}

/** Goes on after the user has left the page, for as long as the same user is signed in and has the points. */
async function sendRest(send: Send, count: number, copyPrice: number) {
  const user = useUserStore()
  const token = user.getToken()
  const refusals: unknown[] = []
  for (let copy = 1; copy < count; copy++) {
    await pause(500)
    const balance = await apiClient.get('Video.GetBalance', {}, { silent: true }).catch(() => undefined)
    // Compared after the waiting and right before sending, since the user may have changed during
    // the pause or the balance request.
    if (user.getToken() !== token) return
    // A balance that cannot be read does not stop the row; only a known one below the price of a
    // copy does.
    if (balance?.code === 200 && asNumber(balance.data?.balance) < copyPrice) {
      dialogs.toast({ title: '余额不足，已停止批量创建', duration: 2500 })
      return
    }
    await send(copy, true).catch((error: unknown) => refusals.push(error))
  }
  if (!refusals.length) return
  // An empty reason is dropped before joining, so no colon is left hanging.
  const title = [`${refusals.length} 个任务提交失败`, failureText(refusals[0], '')].filter(Boolean).join('：')
  dialogs.toast({ title, duration: 3000 })
}
