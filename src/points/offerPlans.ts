import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import { plansRoute } from './plansRoute'

const words = { title: '积分不足', content: '您的积分不足以完成本次生成', confirmText: '去充值' }

/** Leads to where points are sold. The plans open on top of the page, which keeps what the user has typed. */
export async function offerPlans(options: ModalOptions = {}, cost?: number) {
  const { confirm } = await dialogs.modal({ ...words, cancelText: '取消', ...options })
  if (!confirm) return
  await pageStack.open(plansRoute(pageStack.top?.route ?? '', cost)).catch((error) => {
    console.error('跳充值页失败', error)
    dialogs.toast({ title: '跳转失败' })
  })
}
