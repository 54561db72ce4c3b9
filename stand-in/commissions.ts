import { asNumber, dateText, pageOf, type ServiceMethods } from './service'
import { newId, timeOf, type Account } from './state'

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

export const commissionMethods: ServiceMethods = {
  'Bill/getBalanceList'({ account, body }) {
    const type = asNumber(body.type, -1)
    const rows = account.commissions.map(({ id, at, yuan, notes }) => ({
      id,
      notes,
      create_at: dateText(at),
      type: yuan < 0 ? 0 : 1,
      number: Math.abs(yuan).toFixed(2),
    }))
    return pageOf(
      rows.filter((row) => type === -1 || row.type === type),
      body,
    ).list
  },
}
