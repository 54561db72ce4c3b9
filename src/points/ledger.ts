import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { useUserStore } from '@/service/user'
import { pause } from '@/utils/pause'
import { asNumber, asText, type Fields, isYes, rowsOf } from '@/utils/values'
import { roundPoints } from './points'

/**
 * What tells whether a charge was made: the newest charges of its project, or the balance where the ledger can't be
 * read. Points come and go in many ways.
 */
export interface Standing {
  charges?: string[]
  balance?: number
}

/** A charge on its way to the service. Its answer may get lost. */
export interface SentCharge {
  /** Points. */
  amount: number
  /** How the account stood when it left. */
  before: Standing
  /** One that the service does not know by then has never arrived. Milliseconds. */
  until: number
}

/** How a charge is sent. */
export const chargeOptions = { verb: 'post', timeout: 15_000 } as const

/** How long a charge may be on its way: the service may still make it when its request has ended. Milliseconds. */
export const travelTime = 30_000

/**
 * The newest charges of a project, or those over so many points, as texts that tell one from another. All uses of the
 * small tools in a day are one row, which names their number.
 */
async function readCharges(project: string, amount?: number): Promise<string[] | undefined> {
  const params = { page: 1, per_page: 20, change_type: 'consume' }
  try {
    const rows = rowsOf(await askRecord('Tenant.tenantPointsLog', params, { timeout: 5000 }))
    const isWanted = ({ _merged, change_points }: Fields) =>
      amount === undefined || isYes(_merged) || asNumber(change_points) === -amount
    return rows
      .filter((row) => row.project_code === project && isWanted(row))
      .map(({ id, created_at, count }) => [id, created_at, count].map(asText).join(' '))
  } catch {
    return undefined
  }
}

const cannotTell = () => new ApiError('网络中断，暂时查不到本次是否已扣费，请稍后重试')

/** How the account stands for a project. Throws when the service tells nothing: a lost answer could not be cleared up. */
export async function readStanding(project: string): Promise<Standing> {
  const charges = await readCharges(project)
  if (charges) return { charges }
  const balance = await useUserStore().getUserBalance()
  if (balance === undefined) throw new ApiError('网络中断，本次没有扣费，请稍后重试')
  return { balance }
}

async function isMade(project: string, { amount, before }: SentCharge): Promise<boolean> {
  if (before.charges) {
    const charges = await readCharges(project, amount)
    if (!charges) throw cannotTell()
    return charges.some((charge) => !before.charges!.includes(charge))
  }
  const balance = await useUserStore().getUserBalance()
  if (balance === undefined) throw cannotTell()
  return roundPoints((before.balance ?? 0) - balance) >= amount
}

/** What became of a charge without an answer. One that may still be on its way is waited for. Throws when nobody can tell. */
export async function wasCharged(project: string, charge: SentCharge): Promise<boolean> {
  for (;;) {
    const askedAt = Date.now()
    if (await isMade(project, charge)) return true
    if (askedAt > charge.until) return false
    await pause(1000)
  }
}
