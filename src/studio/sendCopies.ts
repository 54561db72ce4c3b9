import { hasLoginEnded, mayHaveRun } from '@/service/http'
import { createTask, newBatch, type Task } from '@/service/tasks'
import type { Job, PaidRequest } from './studio'

export interface Outcome {
  /** What the service has taken. */
  taken: Task[]
  /** Copies whose answer is lost: each may have been taken, too. */
  lost: unknown[]
  refused: unknown[]
}

type Send = (copy: number) => Promise<Task>

/**
 * Sends the copies of one submit. Each is sent once; what was refused is told, never tried again. `onLeave` runs right
 * before a copy leaves the phone, and stops it by throwing.
 */
export async function sendCopies(
  { grouped, onTaken, ...request }: PaidRequest,
  { copies = 1, sends = 'together' }: Pick<Job, 'copies' | 'sends'>,
  onLeave: () => void = () => undefined,
): Promise<Outcome> {
  const marksOf = newBatch()
  const send: Send = async (copy) => {
    const body = grouped ? { ...request.body, ...marksOf(copy) } : request.body
    const task = await createTask({ ...request, body, onLeave })
    onTaken?.(task)
    return task
  }
  return sends === 'together' ? sendTogether(send, copies) : sendInTurn(send, copies)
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
    if (outcome.refused.some(hasLoginEnded)) break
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
