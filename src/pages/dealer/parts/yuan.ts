import type { UserInfo } from '@/service/user'
import { asNumber } from '@/utils/values'

/** An amount of money with two decimals; "--" where the service has told none. */
export function yuan(value: unknown): string {
  const amount = asNumber(value, NaN)
  return Number.isNaN(amount) ? '--' : amount.toFixed(2)
}

/** The commission that has been paid out. */
export const withdrawnBy = (user: UserInfo | null) =>
  yuan(asNumber(user?.total_balance, NaN) - asNumber(user?.balance, NaN))
