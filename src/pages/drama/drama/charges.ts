import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { mayHaveRun } from '@/service/tasks'
import { events } from '@/shell/events'
import { loadPoints } from '@/points/useBalance'
import { visitStorage } from '@/shell/storage'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'

/** Points that were taken for a job that no service has accepted yet. */
interface Charge {
  task_id: number
  deduct_id: number
  /** Milliseconds since the epoch. */
  at: number
  /** The browser's tab that is submitting the job, or was. */
  tab: string
}
/** The same after a reload. */
function ownTab(): string {
  const tab = asText(visitStorage.get('drama_tab')) || String(Math.random())
  visitStorage.set('drama_tab', tab)
  return tab
}
/** Milliseconds after which no submission is under way any more. */
const longest = 360_000
const note = ownNote<{ open: Charge[] }>('DRAMA_CHARGES')
const openCharges = () => note.read().open ?? []
const isSame = (one: Charge, other: Charge) => one.deduct_id === other.deduct_id

/** Jobs that this page is submitting: their charges are not given back meanwhile. */
const submitting = new Set<number>()

function forget(charge: Charge) {
  submitting.delete(charge.deduct_id)
  note.write({ open: openCharges().filter((open) => !isSame(open, charge)) })
}
async function giveBack(charge: Charge) {
  submitting.delete(charge.deduct_id)
  try {
    const { task_id, deduct_id } = charge
    await askRecord('AiDrama.refundPoints', { task_id, deduct_id }, { verb: 'post' })
  } catch (error) {
    // The next visit tries again, unless the service has said no.
    if (!(error instanceof ApiError) || !error.ret) return console.warn('[短剧] 退还积分失败', error)
  }
  forget(charge)
  events.emit('points:changed')
}

/** What a reload or a dead network has left behind, also of dramas that were dropped. */
export async function settleCharges() {
  for (const charge of openCharges()) {
    const mayBeSubmitted = charge.tab !== ownTab() && Date.now() - charge.at < longest
    if (!mayBeSubmitted && !submitting.has(charge.deduct_id)) await giveBack(charge)
  }
}

/** Takes the points. When the answer is lost, the balance tells whether they are gone. */
async function deduct(points: number, body: Fields): Promise<Charge> {
  const before = await loadPoints()
  const charge = { task_id: asNumber(body.task_id), at: Date.now(), tab: ownTab() }
  try {
    const answer = await askRecord(
      'AiDrama.deductPoints',
      { ...body, total_points: points },
      { verb: 'post' },
    )
    const { deduct_id } = answer
    return { ...charge, deduct_id: asNumber(asRecord(deduct_id).id ?? deduct_id) }
  } catch (error) {
    if (!mayHaveRun(error)) throw error
    const after = await loadPoints().catch(() => undefined)
    if (before === undefined || after === undefined || before - after !== points) throw error
    return { ...charge, deduct_id: 0 }
  }
}

/** Pays for a job and submits it; whatever stops the submission, the points come back. */
export async function pay<Job>(points: number, body: Fields, submit: () => Promise<Job>): Promise<Job> {
  const charge = await deduct(points, body)
  if (charge.deduct_id) {
    submitting.add(charge.deduct_id)
    note.write({ open: [...openCharges(), charge] })
  }
  events.emit('points:changed')
  try {
    const job = await submit()
    if (charge.deduct_id) forget(charge)
    return job
  } catch (error) {
    if (charge.deduct_id) await giveBack(charge)
    throw error
  }
}
