import { roundPoints } from '@/points/points'
import { loadPoints } from '@/points/useBalance'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { events } from '@/shell/events'
import { running } from '@/shell/running'
import { asText, isYes, rowsOf } from '@/utils/values'

/** What tells whether a charge was made: it changes both. Undefined is what the service did not tell. */
interface Standing {
  balance?: number
  /** The day and its number of uses, which nothing else changes. */
  uses?: string
}

/** One use of a small tool, from its charge to its result. */
export interface OpenCharge {
  id: string
  toolId: string
  /**
   * "sent": nobody knows yet whether it was made. "paid": the result is still to come. "failed": none will come, and
   * the service is to give the points back.
   */
  stage: 'sent' | 'paid' | 'failed'
  amount: number
  before: Standing
  /** One that the service does not know by then has never arrived. Milliseconds. */
  until: number
  /** The service's number of it, once it has told. */
  logId?: string
}

const note = ownNote<{ charges: OpenCharge[] }>('OPEN_CHARGES', { outlivesLogin: true })
const all = () => note.read().charges ?? []
function change(update: (charges: OpenCharge[]) => OpenCharge[]) {
  if (running.isCutOff()) return
  note.change(({ charges = [] }) => {
    const left = update(charges)
    return left.length ? { charges: left } : undefined
  })
}

/** Neither done nor refused: the network or the login was gone. */
export const hasNoAnswer = (error: unknown) =>
  error instanceof ApiError && Boolean(error.isAnswerLost || error.originalError || error.isLoginExpired)

/** The charges of this account whose users have nothing of them yet. */
export const openCharges = {
  all,
  open(charge: Omit<OpenCharge, 'id' | 'stage'>): string {
    const id = `charge-${Date.now()}-${Math.random()}`
    change((charges) => [...charges, { ...charge, id, stage: 'sent' }])
    return id
  },
  note(id: string, news: Partial<OpenCharge>) {
    change((charges) => charges.map((charge) => (charge.id === id ? { ...charge, ...news } : charge)))
  },
  close(id: string) {
    change((charges) => charges.filter((charge) => charge.id !== id))
  },
  /** One of this tool that was paid and cut off before its result. Throws when the service does not tell. */
  async findOwed(toolId: string): Promise<OpenCharge | undefined> {
    await settle()
    return (await cutOff()).find((charge) => charge.stage === 'paid' && charge.toolId === toolId)
  },
  /** Has the service pay back the failed ones. What doesn't arrive is sent again at the next chance. */
  async giveBack() {
    for (const { id, stage, logId: log_id } of all()) {
      if (stage !== 'failed') continue
      const answer = askRecord('ToolboxBilling.Refund', { log_id }, { verb: 'post' })
      // A refusal is final, too.
      const isAnswered = await answer.then(
        () => true,
        (error) => !hasNoAnswer(error),
      )
      if (!isAnswered) return
      openCharges.close(id)
      events.emit('points:changed')
    }
  },
}

async function cutOff() {
  const names = all().length ? await running.names() : new Set()
  return all().filter(({ id }) => !names.has(id))
}

/** Finds out which charges were made. One that may still be on its way is waited for. */
async function settle() {
  for (;;) {
    const charges = await cutOff()
    // Nobody misses a free use.
    for (const { id, amount, stage } of charges) if (!amount && stage !== 'failed') openCharges.close(id)
    const sent = charges.filter(({ amount, stage }) => amount && stage === 'sent')
    if (!sent.length) return
    const askedAt = Date.now()
    const [balance, uses] = await Promise.all([loadPoints().catch(() => undefined), readUses()])
    let mayArrive = false
    for (const charge of sent) {
      if (wasMade(charge, { balance, uses })) openCharges.note(charge.id, { stage: 'paid' })
      else if (askedAt > charge.until) openCharges.close(charge.id)
      else mayArrive = true
    }
    if (mayArrive) await new Promise((resolve) => setTimeout(resolve, 1000))
  }
}

/** Points come and go in many ways, so the balance counts only where the ledger could not be read before. */
function wasMade({ amount, before }: OpenCharge, { balance, uses }: Standing): boolean {
  if (before.uses && uses) return uses !== before.uses
  if (before.uses || balance === undefined)
    throw new ApiError('网络中断，暂时查不到本次是否已扣费，请稍后重试')
  return roundPoints((before.balance ?? 0) - balance) >= amount
}

/** The ledger has one row for all uses of a day. */
export async function readUses(): Promise<string | undefined> {
  const params = { page: 1, per_page: 20, change_type: 'consume' }
  try {
    const rows = rowsOf(await askRecord('Tenant.tenantPointsLog', params, { timeout: 5000 }))
    const day = rows.find(({ _merged, project_code }) => isYes(_merged) && project_code === 'toolbox')
    return `${asText(day?.created_at)} ${asText(day?.count) || 0}`
  } catch {
    return undefined
  }
}
