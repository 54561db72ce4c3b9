import { newId, timeOf, type Account } from '../state'

/** Money that a dealer has earned, withdrawn or got back, in yuan. */
export interface CommissionMovement {
  id: number
  /** On the clock of the account's client. */
  at: number
  /** Below zero: withdrawn. */
  yuan: number
  notes: string
  /** False for what merely comes back, such as a refused withdrawal. */
  isEarned: boolean
}

const roundYuan = (yuan: number) => Math.round(yuan * 100) / 100
const sum = (movements: CommissionMovement[]) =>
  roundYuan(movements.reduce((total, { yuan }) => total + yuan, 0))

/** The one way in which commissions come and go. */
export function moveCommission(
  account: Account,
  yuan: number,
  notes: string,
  isEarned = yuan > 0,
  at = timeOf(account.client),
) {
  const movement = { id: newId(), at, yuan: roundYuan(yuan), notes, isEarned }
  account.commissions.unshift(movement)
}

/** What can be withdrawn, and all that was ever earned, by the names of the user's record. */
export const commissionsOf = ({ commissions }: Account) => ({
  balance: sum(commissions),
  total_balance: sum(commissions.filter(({ isEarned }) => isEarned)),
})
