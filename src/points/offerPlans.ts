import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'

const shortage = { title: '积分不足', content: '您的积分不足以完成本次生成', confirmText: '去充值' }

/** Leads to where points are sold. The plans open on top of the page, which keeps what the user has typed. */
export async function offerPlans(options: ModalOptions = {}) {
  const { confirm } = await dialogs.modal({ ...shortage, cancelText: '取消', ...options })
  if (!confirm) return
  const returnPage = encodeURIComponent(pageStack.top?.route ?? '')
  await pageStack.open(`/pages/plans/index?returnPage=${returnPage}`).catch((error) => {
    console.error('跳充值页失败', error)
    dialogs.toast({ title: '跳转失败' })
  })
}
