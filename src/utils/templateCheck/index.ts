import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { pageStack } from '@/shell/pages'
import { useUserStore } from '@/stores/user'
import { countTemplateUse, type PromptTemplateItem } from '@/utils/promptTemplates'
import { failureText } from '@/utils/showFailure'
import { uiKit } from '@/utils/uiKit'
import { asNumber } from '@/utils/values'
import { runAfterLogin } from './afterLogin'
import { isBought, isYes } from './purchases'
import { hasLoginEnded, readAnew, requestUse } from './templateUse'

/** The page whose user waits for an answer: further taps there ask for nothing new. */
let waitingPage: string | undefined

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

  const page = pageStack.top?.id ?? ''
  if (waitingPage === page) return
  waitingPage = page
  const isOnPage = () => pageStack.top?.id === page

  const charged = await passGate(template)
    .finally(() => {
      if (waitingPage === page) waitingPage = undefined
    })
    .catch(async (error: unknown) => {
      if (isOnPage()) await (hasLoginEnded(error) ? checkTemplate(template, next) : tellFailure(error))
      return undefined
    })
  if (charged !== undefined && isOnPage()) next?.(charged)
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

const isForMembers = ({ template_level }: PromptTemplateItem) => asNumber(template_level) === 1
const isFree = (template: PromptTemplateItem) => !isForMembers(template) && priceOf(template) === 0

function priceOf(template: PromptTemplateItem): number {
  if (asNumber(template.template_level) !== 2 || isYes(template.is_own) || isBought(template)) return 0
  return Math.max(0, Math.trunc(asNumber(template.points_cost)))
}

/** Resolves to the points that were charged, or to nothing when the template may not be used. */
async function passGate(template: PromptTemplateItem): Promise<number | undefined> {
  if (isForMembers(template)) return useNow(template, 0)
  const { current, points } = await withLoading('加载中...', () => readAnew(template))
  if (isFree(current)) return 0
  const price = priceOf(current)
  return (await agreesToPay(price, points)) ? useNow(current, price) : undefined
}

/** With unknown points the service decides. */
async function agreesToPay(price: number, points = Infinity): Promise<boolean> {
  if (price > points) {
    const content = `本模板消耗 ${price} 积分，您的积分不足，请先充值`
    await offerPlans('去充值', { title: '积分不足', content })
    return false
  }
  if (price === 0) return true
  const { confirm } = await dialogs.modal({
    title: '积分提示',
    content: `本创作者模板消耗 ${price} 积分，确定使用吗？`,
    confirmText: '确定',
    cancelText: '取消',
  })
  return confirm
}

async function useNow(template: PromptTemplateItem, price: number): Promise<number | undefined> {
  // A purchase cannot be called back, but nobody has to wait for it or lose the page to get away.
  const cancelled = price ? '购买仍在进行，完成后可直接使用' : '已取消'
  const use = () => requestUse(template, price)
  const { allowed, charged, needsMember, reason } = await withLoading('请稍候...', use, { cancelled })
  if (allowed) return charged
  if (needsMember) {
    await offerPlans('去开通会员', { title: '会员专属', content: '此模板为会员专属，开通会员后即可使用' })
  } else {
    await dialogs.modal({ title: '提示', content: reason || '暂无权限使用该模板', showCancel: false })
  }
  return undefined
}

/** The pages for a lost phone number or a banned account tell it better. */
async function tellFailure(error: unknown) {
  const content = '操作失败，请稍后重试'
  if (failureText(error, content)) await dialogs.modal({ title: '提示', content, showCancel: false })
}

/** The plans open on top of the page, which keeps what the user has typed. */
async function offerPlans(confirmText: string, options: ModalOptions) {
  const { confirm } = await dialogs.modal({ ...options, confirmText, cancelText: '取消' })
  if (!confirm) return
  const returnPage = encodeURIComponent(pageStack.top?.route ?? '')
  await pageStack.open(`/pages/plans/index?returnPage=${returnPage}`).catch((error) => {
    console.error('跳充值页失败', error)
    dialogs.toast({ title: '跳转失败' })
  })
}
