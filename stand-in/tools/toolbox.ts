/*
 * Quotes, charges and refunds single uses of small tools. Quote and Charge both get their amount
 * from priceNow, which counts today's free uses in a list kept per account in memory. Charge adds
 * to that list, and Refund finds its entry there by id.
 */
import { charge, movePoints } from '../points/ledger'
import { asText, refuse, type PublicMethods, type ServiceMethods } from '../service'
import { newId, timeOf, type Account } from '../state'

/** What one use of a small tool costs, and how many uses a day are free. All others cost nothing. */
const prices: Record<string, { price: number; free?: number }> = {
  grid9: { price: 1, free: 3 },
  compress: { price: 2 },
  crop: { price: 2 },
  qrcode: { price: 1, free: 5 },
  watermark: { price: 1 },
  convert: { price: 1 },
  pickcolor: { price: 1, free: 3 },
  longimage: { price: 2 },
  prompter: { price: 1, free: 3 },
  texttool: { price: 0.5 },
  hot_analyze: { price: 3 },
  news_analyze: { price: 3 },
}

/**
 * An amount of 0 marks a use that took no points; the daily free count rests on this.
 */
interface Use {
  id: number
  tool: string
  name: string
  day: number
  amount: number
  isRefunded?: boolean
}
/**
 * Held weakly, so this map alone doesn't keep an account alive.
 */
const uses = new WeakMap<Account, Use[]>()
const usesOf = (account: Account) => uses.get(account) ?? uses.set(account, []).get(account)!
const today = ({ client }: Account) => Math.floor(timeOf(client) / 86_400_000)

/**
 * The fourth grid9 use of a day costs 1, as three are free. Paid uses have an amount above 0 and
 * don't count against the free ones. Without an account, the full free number is shown.
 */
function priceNow(tool: string, account?: Account) {
  const { price, free = 0 } = prices[tool] ?? { price: 0 }
  const isFree = (use: Use) => use.tool === tool && use.amount === 0 && use.day === today(account!)
  const used = account ? usesOf(account).filter(isFree).length : 0
  const free_left = Math.max(0, free - used)
  return { price, free_left, amount: free_left ? 0 : price }
}

export const publicToolboxMethods: PublicMethods = {
  'ToolboxBilling.Quote'({ account, body }) {
    const now = priceNow(asText(body.tool_id), account)
    return {
      ...now,
      enabled: now.price ? 1 : 0,
      need_login: account ? 0 : 1,
      balance: account?.points ?? 0,
    }
  },
}

export const toolboxMethods: ServiceMethods = {
  'ToolboxBilling.Charge'({ account, body }) {
    const tool = asText(body.tool_id)
    const name = asText(body.tool_name)
    const { amount } = priceNow(tool, account)
    // Charging comes before recording, so a charge that throws leaves no use that could be
    // refunded.
    charge(account, amount, { project_code: 'toolbox', model_display_name: name })
    const use = { id: newId(), tool, name, day: today(account), amount }
    usesOf(account).push(use)
    return { log_id: use.id, amount, balance: account.points }
  },
  /** Gives the points of a use back, once. */
  'ToolboxBilling.Refund'({ account, body }) {
    // Only the caller's own uses are searched, so a log_id from another account is refused.
    const use = usesOf(account).find(({ id }) => String(id) === asText(body.log_id))
    if (!use || use.isRefunded) return refuse(400, '没有可退回的扣费')
    // Set before the points move, so a second call with the same log_id is refused.
    use.isRefunded = true
    movePoints(account, use.amount, {
      change_type: 'refund',
      project_code: 'toolbox',
      model_display_name: use.name,
    })
    return { balance: account.points }
  },
}
