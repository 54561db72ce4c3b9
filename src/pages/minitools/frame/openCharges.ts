import { type SentCharge, wasCharged } from '@/points/ledger'
import { askRecord } from '@/service/askService'
import { saysNo } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { events } from '@/shell/events'
import { running } from '@/shell/running'

/** One use of a small tool, from its charge to its result. */
export interface OpenCharge extends SentCharge {
  id: string
  toolId: string
  /**
   * "sent": nobody knows yet whether it was made. "paid": the result is still to come. "failed": none will come, and
   * the service is to give the points back.
   */
  stage: 'sent' | 'paid' | 'failed'
  /** The service's number of it, once it has told. */
  logId?: string
  /** The service was asked for the points before, and may have given them back. */
  isAsked?: boolean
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
  /**
   * Has the service pay back the failed ones, and answers whether there were any. What doesn't arrive is sent again at
   * the next chance.
   */
  async giveBack(): Promise<boolean> {
    const isDue = all().some(hasFailed)
    if (isDue) await running.inTurn('refunds', giveBackFailed)
    return isDue
  },
}

const hasFailed = ({ stage }: OpenCharge) => stage === 'failed'
async function giveBackFailed() {
  for (const { id, logId: log_id, isAsked } of all().filter(hasFailed)) {
    // Nobody could note that it was asked for.
    if (running.isCutOff()) return
    openCharges.note(id, { isAsked: true })
    try {
      await askRecord('ToolboxBilling.Refund', { log_id }, { verb: 'post' })
      openCharges.close(id)
    } catch (error) {
      if (!saysNo(error)) continue
      // Points that stay with the service pay for the next use.
      if (isAsked) openCharges.close(id)
      else openCharges.note(id, { stage: 'paid', logId: undefined })
    }
    events.emit('points:changed')
  }
}

async function cutOff() {
  const names = all().length ? await running.names() : new Set()
  return all().filter(({ id }) => !names.has(id))
}

/** Finds out which charges were made. */
async function settle() {
  for (const charge of await cutOff()) {
    const { id, amount, stage } = charge
    // Nobody misses a free use.
    if (!amount && stage !== 'failed') openCharges.close(id)
    else if (stage === 'sent') {
      if (await wasCharged('toolbox', charge)) openCharges.note(id, { stage: 'paid' })
      else openCharges.close(id)
    }
  }
}
