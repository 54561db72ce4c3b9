/*
 * Works out what a loan costs under one of two methods, from three typed fields. planLoan counts
 * unreadable or negative fields as 0 and names the first fault, yet still returns its figures, so
 * a caller looks at fault first. The rows of the schedule are made only when firstMonths is
 * called, and each call starts anew from the full principal.
 */
import { parseDecimalInput } from './numbers'

export const loanMethods = [
  { value: 'equal', label: '等额本息', note: '月供固定' },
  { value: 'principal', label: '等额本金', note: '月供递减' },
] as const
export type LoanMethod = (typeof loanMethods)[number]['value']

/** As typed: ten thousands of yuan, percent and years. */
export interface LoanForm {
  amount: string
  rate: string
  term: string
  method: LoanMethod
}

/** What is paid in one month, in yuan. */
export interface LoanScheduleRow {
  pay: number
  principal: number
  interest: number
}

export function planLoan({ amount, rate, term, method }: LoanForm) {
  const [wan, percent, years] = [amount, rate, term].map(parseDecimalInput)
  const principal = 10_000 * Math.max(0, wan ?? 0)
  const months = Math.round(12 * Math.max(0, years ?? 0))
  // From percent a year to a share a month: 3.6 / 1200 = 0.003.
  const monthlyRate = Math.max(0, percent ?? 0) / 1200

  const fault =
    (!principal && '请输入贷款金额（万元）') ||
    (percent === undefined && '请输入年利率') ||
    (percent! < 0 && '年利率不能为负数') ||
    (!months && '请输入贷款期限（年）') ||
    ''
  const hasSchedule = principal > 0 && months > 0
  const isEqual = method === 'equal'
  const share = principal / months

  // Without interest the formula would be 0 / 0. expm1 and log1p give 1 - (1 + rate) ** -months
  // without losing digits at tiny rates.
  const equalPay = monthlyRate
    ? (principal * monthlyRate) / -Math.expm1(-months * Math.log1p(monthlyRate))
    : share
  // With equal principal the balance falls evenly: 120,000 at 1% a month over 12 months costs
  // 1,200 × 13 / 2 = 7,800.
  const totalInterest = isEqual ? equalPay * months - principal : (principal * monthlyRate * (months + 1)) / 2
  const firstPay = isEqual ? equalPay : share + principal * monthlyRate
  const lastPay = isEqual ? equalPay : share * (1 + monthlyRate)

  /** The first months. A term may be endless, so nobody asks for all of them. */
  function firstMonths(count: number): LoanScheduleRow[] {
    let balance = principal
    return Array.from({ length: hasSchedule ? Math.min(count, months) : 0 }, () => {
      const interest = balance * monthlyRate
      const paidBack = isEqual ? equalPay - interest : share
      // Rounding may carry the last balance just below zero.
      balance = Math.max(0, balance - paidBack)
      return { pay: paidBack + interest, principal: paidBack, interest }
    })
  }

  return {
    fault,
    months: hasSchedule ? months : 0,
    principal,
    firstPay,
    lastPay,
    decrease: !isEqual && months > 1 ? share * monthlyRate : 0,
    totalInterest,
    total: principal + totalInterest,
    firstMonths,
  }
}
