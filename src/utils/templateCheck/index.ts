import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import { useUserStore } from '@/stores/user'
import { apiClient } from '@/utils/http'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'
import { runAfterLogin } from './afterLogin'

/** What a prompt template tells about its use. The service sends its numbers as text, too. */
export interface GatedTemplate {
  id?: number | string
  /** 1: for members; 2: sold by its creator; all others are free. */
  template_level?: unknown
  is_own?: unknown
  purchased?: unknown
  points_cost?: unknown
}

let checking = false

/** Runs `next` if the user may use the template; otherwise they read why not, and what they can do. */
export async function checkTemplate(template?: GatedTemplate | null, next?: () => void) {
  if (!template) return next?.()
  if (!useUserStore().hasLogin()) return runAfterLogin(() => checkTemplate(template, next))

  const isForMembers = asNumber(template.template_level) === 1
  const price = priceOf(template)
  if (!isForMembers && price === 0) return next?.()

  // The answer to a second tap would be charged as well.
  if (checking) return
  checking = true
  const mayUse = await askUserAndService(template, price).finally(() => (checking = false))
  if (mayUse) next?.()
}

function priceOf({ template_level, is_own, purchased, points_cost }: GatedTemplate): number {
  if (asNumber(template_level) !== 2 || is_own || purchased) return 0
  return Math.max(0, Math.trunc(asNumber(points_cost)))
}

async function askUserAndService(template: GatedTemplate, price: number): Promise<boolean> {
  if (price > asNumber(useUserStore().USERINFO?.points)) {
    await offerPlans('去充值', {
      title: '积分不足',
      content: `本模板消耗 ${price} 积分，您的积分不足，请先充值`,
    })
    return false
  }
  if (price > 0) {
    const content = `本创作者模板消耗 ${price} 积分，确定使用吗？`
    const { confirm } = await dialogs.modal({
      title: '积分提示',
      content,
      confirmText: '确定',
      cancelText: '取消',
    })
    if (!confirm) return false
  }
  return checkTemplateUse(template.id)
}

/** The service decides, and charges the points of a paid template. */
async function checkTemplateUse(id: GatedTemplate['id']): Promise<boolean> {
  const { allowed, points_deducted, need_member, reason } = await askService(id)
  if (allowed) {
    const points = asNumber(points_deducted)
    if (points > 0) uiKit.toast(`已扣除 ${points} 积分`)
    return true
  }
  if (need_member) {
    await offerPlans('去开通会员', { title: '会员专属', content: '此模板为会员专属，开通会员后即可使用' })
  } else {
    await dialogs.modal({ title: '提示', content: asText(reason) || '暂无权限使用该模板', showCancel: false })
  }
  return false
}

async function askService(id: GatedTemplate['id']): Promise<Fields> {
  try {
    const { data } = await apiClient.post('TemplateLevel.checkUse', { template_id: id }, { silent: true })
    return asRecord(data)
  } catch {
    return { reason: '操作失败，请稍后重试' }
  }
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
