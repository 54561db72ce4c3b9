import { chargeOptions, readStanding, type SentCharge, travelTime, wasCharged } from '@/points/ledger'
import { askRecord } from '@/service/askService'
import { ApiError, mayHaveRun, saysNo } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { running } from '@/shell/running'
import { asking, Question } from '@/studio/workbench/asking'
import type { Consent } from '@/studio/workbench/consent'
import { pause } from '@/utils/pause'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'
import { keepJobs } from './keptDramas'
import type { Job } from './parts'
import { type Batch, hasArrived, sentBatch } from './queue'
import { untilAnswered } from './untilAnswered'

/** Points that were taken for a job that the service has not accepted yet. */
interface Charge {
  /** Milliseconds since the epoch. It tells two charges apart. */
  at: number
  task_id: number
  type: string
  points: number
  /** 0 when the points can't be given back: they pay for the next jobs of the same kind. */
  deduct_id: number
  /** They may have come back: the answer was lost. */
  isReturned?: boolean
  /** As long as nobody knows whether the points were taken. */
  sent?: SentCharge
}
const note = ownNote<{ open: Charge[] }>('DRAMA_CHARGES', { outlivesLogin: true })
const openCharges = () => note.read().open ?? []
/** Puts what is known now in the place of what was known of a charge. */
function change({ at }: Charge, news: Charge[]) {
  note.change(({ open = [] }) => ({ open: [...open.filter((one) => one.at !== at), ...news] }))
}
const forget = (charge: Charge) => change(charge, [])
/** Points that could not be given back pay for what is ordered next. */
const isPaidAhead = () => openCharges().some(({ deduct_id, sent }) => !deduct_id && !sent)
function keep(charge: Charge): Charge {
  change(charge, [charge])
  return charge
}

/**
 * One payment at a time, also in other tabs: none takes what another is about to use for left behind. While the user is
 * asked, the others go on.
 */
export const inTurn = <Result>(work: () => Promise<Result>) =>
  asking(() => running.inTurn('drama-charges', work))

/**
 * Points that were spent elsewhere may have paid for the same on another phone. It tells so in the record soon: the order
 * begins anew then.
 */
export const afterOthers = () => new Question(() => pause(3000).then(() => true))

async function giveBack(charge: Charge) {
  const { task_id, deduct_id, isReturned } = charge
  if (!deduct_id) return
  keep({ ...charge, isReturned: true })
  try {
    await askRecord('AiDrama.refundPoints', { task_id, deduct_id }, { verb: 'post' })
  } catch (error) {
    // The next visit tries again.
    if (mayHaveRun(error)) return
    if (!saysNo(error)) return void keep(charge)
    if (!isReturned) return void keep({ ...charge, deduct_id: 0 })
  }
  forget(charge)
  events.emit('points:changed')
}

/** Whether a charge without an answer has taken its points; undefined when nobody can tell now. */
async function wasTaken(charge: Charge, hasLeft: () => boolean): Promise<boolean | undefined> {
  const { sent } = charge
  if (!sent) return true
  const isMade = await untilAnswered(() => wasCharged('ai_drama', sent), hasLeft)
  if (isMade) keep({ ...charge, sent: undefined })
  else if (isMade === false) forget(charge)
  return isMade
}

/** What became of clips that were ordered right before the app ended. Answers false as long as nobody knows. */
async function settleBatch(hasLeft: () => boolean): Promise<boolean> {
  const { points = 0, charges = [], ...batch } = sentBatch.read()
  if (!batch.version) return true
  const isThere = await untilAnswered(() => hasArrived(batch as Batch), hasLeft)
  if (isThere === undefined) return false
  if (isThere) {
    keepJobs(batch.version, batch.jobs!)
    spend(
      openCharges().filter(({ at }) => charges.includes(at)),
      points,
    )
  }
  sentBatch.remove()
  return true
}
/** Answers false as long as nobody knows what became of one of them. Only `inTurn`, before the drama is read. */
export async function settle(hasLeft: () => boolean): Promise<boolean> {
  if (!(await settleBatch(hasLeft))) return false
  let isClear = true
  for (const charge of openCharges())
    if (charge.deduct_id) await giveBack(charge)
    else if ((await wasTaken(charge, hasLeft)) === undefined) isClear = false
  return isClear
}
/** What a reload or a dead network has left behind, also of dramas that were dropped. */
export const settleCharges = (hasLeft: () => boolean) =>
  inTurn(async () => {
    await settle(hasLeft)
    if (isPaidAhead()) dialogs.toast({ title: '已扣费但没有开始生成，下次提交会抵扣', duration: 4000 })
  })

/** What is paid for one job, or for a batch of them. */
interface Order {
  points: number
  consent: Consent
  /** What the charge says besides. */
  body: Fields
  /** Submits it. `note` remembers clips on their way to the service's queue. */
  send: (note: (batch: Batch) => void) => Promise<Job[]>
  /** Writes the accepted jobs into the drama. */
  begin: (jobs: Job[]) => Promise<void>
}
interface Till {
  /** The user's points before the payment, if the service has told them. */
  balance?: number
  /** Throws a `Question` when the user must be asked. */
  mayPay: (points: number, consent: Consent) => Promise<boolean>
  isDropped: () => boolean
  hasLeft: () => boolean
}

/** Takes the points, less those that were left behind; undefined when they are short, or the user would rather not. */
async function take(
  { points, consent, body }: Order,
  { balance = 0, mayPay, hasLeft }: Till,
): Promise<Charge[] | undefined> {
  const [task_id, type, amount] = [asNumber(body.task_id), asText(body.type), asNumber(body.amount)]
  const left = openCharges().filter((open) => !open.deduct_id && open.type === type)
  const missing = points - left.reduce((sum, open) => sum + open.points, 0)
  if (missing <= 0) return left
  // The service reckons the price from the amount: only a whole one is sure to cost what is still missing.
  const rest = (amount * missing) / points
  const [used, due, size] = Number.isInteger(rest) ? [left, missing, rest] : [[], points, amount]
  if (!(await mayPay(due, consent))) return undefined

  const before = await readStanding('ai_drama')
  const sent = { amount: due, before, until: Date.now() + travelTime }
  const charge = keep({ at: Date.now(), task_id, type, points: due, deduct_id: 0, sent })
  let answer: Fields
  try {
    const request = { ...body, amount: size, total_points: due }
    answer = await askRecord('AiDrama.deductPoints', request, chargeOptions)
  } catch (error) {
    if (running.isCutOff()) throw error
    if (!mayHaveRun(error)) forget(charge)
    else if (await wasTaken(charge, hasLeft)) return [...used, charge]
    throw error
  }
  const deduct_id = asNumber(asRecord(answer.deduct_id).id ?? answer.deduct_id)
  const paid = keep({ ...charge, deduct_id, sent: undefined })
  // Of two phones that pay at the same moment, only the second one misses more points than it has spent.
  const expected = balance - asNumber(answer.points, due)
  if (expected - asNumber(answer.balance_after, expected) < 1) return [...used, paid]
  throw afterOthers()
}

/** What is not needed pays for the next jobs. */
function spend(charges: Charge[], points: number) {
  let due = points
  for (const charge of charges) {
    const rest = Math.max(0, charge.points - due)
    due -= charge.points - rest
    if (rest) keep({ ...charge, points: rest })
    else forget(charge)
  }
}
async function returnAll(charges: Charge[]) {
  for (const charge of charges) await giveBack(charge)
}

/**
 * Pays for a job and submits it; whatever stops the submission, the points come back. Only `inTurn`. Answers false when
 * nothing was ordered, and the user knows why.
 */
export async function pay(order: Order, till: Till): Promise<boolean> {
  const charges = await take(order, till)
  if (!charges) return false
  events.emit('points:changed')
  if (till.isDropped()) {
    await returnAll(charges)
    return false
  }
  let jobs: Job[]
  try {
    jobs = await order.send((batch) => {
      sentBatch.write({ ...batch, points: order.points, charges: charges.map(({ at }) => at) })
    })
  } catch (error) {
    // The next order looks for it, or the next visit.
    if ((running.isCutOff() || mayHaveRun(error)) && sentBatch.read().version)
      throw new ApiError('暂时查不到分镜是否已提交，请稍后重试')
    sentBatch.remove()
    await returnAll(charges)
    const next = isPaidAhead() ? '已扣的积分会抵扣下次提交' : ''
    if (mayHaveRun(error)) {
      const { originalError } = error
      throw new ApiError(`没有收到服务器的答复，${next || '积分会退回，请重试'}`, { originalError })
    }
    if (next && error instanceof ApiError) error.message += `，${next}`
    throw error
  }
  const hasBegun = order.begin(jobs)
  spend(charges, order.points)
  sentBatch.remove()
  // Whoever is next, also on another phone, finds the jobs in the record.
  await hasBegun
  return true
}
