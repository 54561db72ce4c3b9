import { runAfterLogin } from '@/account/afterLogin'
import { offerPlans } from '@/points/offerPlans'
import { useUserStore } from '@/service/user'
import { withLoading } from '@/shell/dialogs/loading'
import { uiKit } from '@/utils/uiKit'
import { isYes } from '@/utils/values'
import { countTemplateUse, type PromptTemplateItem } from '../promptTemplates'
import { agreesToPrice, isForMembers, isSold, openGate, pointsOf, useNow } from './gate'
import { isBought } from './purchases'
import { readAnew } from './templateUse'

/**
 * Runs `next` with the points that were charged, if the user may use the template and still waits for it. Otherwise
 * they read why not, and what they can do.
 */
export async function checkTemplate(template?: PromptTemplateItem | null, next?: (charged: number) => void) {
  if (!template) return next?.(0)
  if (!useUserStore().hasLogin()) {
    // Whoever signs in now has bought other templates than the account that the list was loaded for.
    const unbought = { ...template, is_own: 0, purchased: 0 }
    return runAfterLogin(() => checkTemplate(unbought, next))
  }
  if (isFree(template)) return next?.(0)
  await openGate(
    () => passGate(template),
    (charged) => next?.(charged),
    () => checkTemplate(template, next),
  )
}

/** Fills a page from a template that may be used, says so and counts the use. */
export const applyTemplate = (
  template: PromptTemplateItem,
  fill: () => void,
  done = '已填入模板提示词',
): Promise<void> =>
  checkTemplate(template, (charged) => {
    fill()
    // This toast replaces the one that told the charge.
    uiKit.toast(charged ? `已扣除 ${charged} 积分，${done}` : done)
    countTemplateUse(template)
  })

const isFree = (template: PromptTemplateItem) => !isForMembers(template) && priceOf(template) === 0

const priceOf = (template: PromptTemplateItem): number =>
  isSold(template) && !isYes(template.is_own) && !isBought(template) ? pointsOf(template) : 0

/** Resolves to the points that were charged, or to nothing when the template may not be used. */
async function passGate(template: PromptTemplateItem): Promise<number | undefined> {
  if (isForMembers(template)) return useNow(template, 0)
  const { current, points } = await withLoading('加载中...', () => readAnew(template))
  if (isFree(current)) return 0
  const price = priceOf(current)
  return (await canPay(price, points)) ? useNow(current, price) : undefined
}

/** With unknown points the service decides. */
async function canPay(price: number, points = Infinity): Promise<boolean> {
  if (price <= points) return price === 0 || agreesToPrice(price)
  const content = `本模板消耗 ${price} 积分，您的积分不足，请先充值`
  await offerPlans({ content }, price)
  return false
}
