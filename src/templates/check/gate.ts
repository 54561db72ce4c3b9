import { offerPlans } from '@/points/offerPlans'
import { membershipRoute } from '@/points/plansRoute'
import { priceAhead } from '@/points/priceAhead'
import { ApiError, hasLoginEnded } from '@/service/http'
import { failureText } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { pageStack } from '@/shell/pages'
import { openPage } from '@/utils/page'
import { asNumber } from '@/utils/values'
import type { PromptTemplateItem } from '../promptTemplates'
import { requestUse } from './templateUse'

/** The page whose user waits for an answer: further taps there ask for nothing new. */
let waitingPage: string | undefined

/**
 * Runs `next` with the points that `pass` has charged, if the user still waits for it on this page. `pass` resolves to
 * nothing when the template may not be used, and has said why.
 */
export async function openGate(
  pass: () => Promise<number | undefined>,
  next: (charged: number) => void,
  onLoginEnd: () => unknown,
) {
  const page = pageStack.top?.id ?? ''
  if (waitingPage === page) return
  waitingPage = page
  const isOnPage = () => pageStack.top?.id === page

  const charged = await pass()
    .finally(() => {
      if (waitingPage === page) waitingPage = undefined
    })
    .catch(async (error: unknown) => {
      if (isOnPage()) await (hasLoginEnded(error) ? onLoginEnd() : tellFailure(error))
      return undefined
    })
  if (charged !== undefined && isOnPage()) next(charged)
}

export const isForMembers = ({ template_level }: PromptTemplateItem) => asNumber(template_level) === 1
export const isSold = ({ template_level }: PromptTemplateItem) => asNumber(template_level) === 2
export const pointsOf = ({ points_cost }: PromptTemplateItem) =>
  Math.max(0, Math.trunc(asNumber(points_cost)))

export async function agreesToPrice(price: number): Promise<boolean> {
  const { confirm } = await dialogs.modal({
    title: '积分提示',
    content: `本创作者模板消耗 ${price} 积分，确定使用吗？\n${priceAhead('生成作品')}`,
    confirmText: '确定',
    cancelText: '取消',
  })
  return confirm
}

/** Asks the service and charges the price. Resolves to the charged points, or to nothing after a refusal. */
export async function useNow(
  template: PromptTemplateItem,
  price: number,
  { offersMembership = true } = {},
): Promise<number | undefined> {
  // A purchase cannot be called back, but nobody has to wait for it or lose the page to get away.
  const cancelled = price ? '购买仍在进行，完成后可直接使用' : '已取消'
  const use = () => requestUse(template, price)
  const { allowed, charged, needsMember, reason } = await withLoading('请稍候...', use, { cancelled })
  if (allowed) return charged
  if (needsMember && offersMembership) {
    const { confirm } = await dialogs.modal({
      title: '会员专属',
      content: '此模板为会员专属，开通会员后即可使用',
      confirmText: '去开通会员',
      cancelText: '取消',
    })
    // The shop for points may sell none.
    if (confirm) openPage(membershipRoute(pageStack.top?.route ?? ''))
  } else if (reason && isShortOfPoints(new ApiError(reason))) {
    // The points may have been spent since the price was shown.
    await offerPlans({ content: reason }, price)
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
