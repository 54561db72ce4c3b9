import { reactive } from 'vue'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { usePage } from '@/shell/pages/hooks'
import { pageNav } from '@/utils/page'
import { ledgerRoute, plansRoute } from './plansRoute'

/** What the popup "积分不足" tells, and the ways to more points. They lead back to this page. */
export function useShortage() {
  const { route } = usePage()
  const user = useUserStore()
  const shortage = reactive({ isOpen: false, cost: 0 })

  function offerPoints(cost: number) {
    if (cost > (user.points ?? 0)) Object.assign(shortage, { isOpen: true, cost })
    else void tellRefusal(cost)
  }
  /** The service says that the points are short, and nobody can say by how many. */
  async function tellRefusal(cost: number) {
    const { confirm } = await dialogs.modal({
      title: '积分不足',
      content: cost
        ? `服务提示积分不足，但当前余额 ${user.points} 积分够支付本次的 ${cost} 积分。本次没有扣费，请稍后重试，或先查看积分明细`
        : '您的积分不足以完成本次生成',
      confirmText: '查看积分',
      cancelText: '关闭',
    })
    if (confirm) openLedger()
  }
  /** What is short counts as long as its user reads it: later they may want something else. */
  const current = () => (shortage.isOpen ? shortage.cost : 0)
  function buyPoints() {
    pageNav.open(plansRoute(route, current()))
    shortage.isOpen = false
  }
  function openLedger() {
    pageNav.open(ledgerRoute(route, current()))
    shortage.isOpen = false
  }

  return { shortage, offerPoints, buyPoints, openLedger }
}
