import { refuseBanned } from '../account/support'
import { refuse } from '../service'
import { newId, timeOf, type Account } from '../state'
import { checkPaidMethod } from './paidMethods'

/** What a movement of points was for, in the names of the ledger's rows. */
export interface Reason {
  change_type: 'consume' | 'recharge' | 'reward' | 'refund'
  project_code?: string
  model_code?: string
  model_display_name?: string
  remark?: string
}
export interface Movement extends Reason {
  id: number
  /** On the clock of the account's client. */
  at: number
  change_points: number
}

const roundPoints = (points: number) => Math.round(points * 100) / 100

/** The one way in which points come and go: each movement stands in the account's ledger. */
export function movePoints(account: Account, points: number, reason: Reason, at = timeOf(account.client)) {
  const isUse = reason.change_type === 'consume' && reason.project_code === 'toolbox'
  // The day's uses of the toolbox are counted, also those that cost nothing.
  if (!points && !isUse) return
  account.points = roundPoints(account.points + points)
  account.ledger.unshift({ ...reason, id: newId(), at, change_points: points })
}

/** Takes what something costs, or refuses to do it. */
export function charge(account: Account, cost: number, what: Omit<Reason, 'change_type'>) {
  if (cost) checkPaidMethod()
  refuseBanned(account)
  if (account.points < cost) throw refuse(402, '积分不足')
  movePoints(account, -cost, { ...what, change_type: 'consume' })
}
