import { apiClient, loginEnded, mayHaveRun } from '@/service/http'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { asNumber, asRecord, asText, type Fields, isYes } from '@/utils/values'
import { findTemplate, type PromptTemplateItem } from '../promptTemplates'
import { purchaseKey, rememberPurchase } from './purchases'

export interface UseAnswer {
  allowed: boolean
  /** Points that this use has cost. */
  charged: number
  needsMember?: boolean
  reason?: string
}

/** Purchases that wait for their answer. They go on when the user no longer waits. */
const running = new Map<string, Promise<UseAnswer>>()

/**
 * The template and the user's points as the service has them now. The list at hand may be old: the template was bought
 * on another phone, or by a request whose answer was lost. The points are undefined when the service does not tell them.
 */
export async function readAnew(template: PromptTemplateItem) {
  await running.get(purchaseKey(template))?.catch(() => undefined)
  const user = useUserStore()
  const [found, points] = await Promise.all([findAnew(template), user.getUserBalance()])
  if (!user.hasLogin()) throw loginEnded()
  return { current: { ...template, ...found }, points }
}

async function findAnew(template: PromptTemplateItem) {
  const key = purchaseKey(template)
  const found = await findTemplate(template)
  if (isYes(found?.purchased)) rememberPurchase(key)
  return found
}

/** Asks the service for the use of a template. It decides, and charges the price. */
export function requestUse(template: PromptTemplateItem, price: number): Promise<UseAnswer> {
  const key = purchaseKey(template)
  const use = askService(template, price).then((answer) => {
    if (answer.allowed && price) rememberPurchase(key)
    if (answer.charged) {
      dialogs.toast({ title: `已扣除 ${answer.charged} 积分`, duration: 2500 })
      events.emit('points:changed')
    }
    return answer
  })
  if (price) running.set(key, use)
  return use.finally(() => running.delete(key))
}

async function askService(template: PromptTemplateItem, price: number): Promise<UseAnswer> {
  const options = { silent: true, timeout: 30_000 }
  try {
    const { data } = await apiClient.post('TemplateLevel.checkUse', { template_id: template.id }, options)
    return toAnswer(asRecord(data))
  } catch (error) {
    if (!price || !mayHaveRun(error)) throw error
    return answerFromList(template, price, error)
  }
}

const toAnswer = ({ allowed, points_deducted, need_member, reason }: Fields): UseAnswer => ({
  allowed: isYes(allowed),
  charged: Math.max(0, asNumber(points_deducted)),
  needsMember: isYes(need_member),
  reason: asText(reason),
})

/** Without an answer the points may be gone all the same. The list tells whether they are. */
async function answerFromList(
  template: PromptTemplateItem,
  price: number,
  error: unknown,
): Promise<UseAnswer> {
  const found = await findAnew(template).catch(() => undefined)
  if (isYes(found?.purchased)) return { allowed: true, charged: price }
  if (found) throw error
  const reason = '网络中断，未能确认购买结果。请稍后再试，届时会先核对，已购买的模板不会再次扣费'
  return { allowed: false, charged: 0, reason }
}
