import { reactive } from 'vue'
import { usePage } from '@/shell/pages/hooks'
import { pageNav } from '@/utils/page'
import { roundPoints } from './points'

/** What the popup "积分不足" tells, and the ways to more points. They lead back to this page. */
export function useShortage(balance: () => number | undefined) {
  const returnPage = encodeURIComponent(usePage().route)
  const shortage = reactive({ isOpen: false, cost: 0, deficit: 0 })

  function offerPoints(cost: number) {
    const missing = roundPoints(cost - (balance() ?? 0))
    // The service may ask for more than the price that we know.
    Object.assign(shortage, { isOpen: true, cost, deficit: missing > 0 ? missing : cost || 1 })
  }
  function buyPoints() {
    shortage.isOpen = false
    pageNav.open(`/pages/plans/index?returnPage=${returnPage}`)
  }
  const openLedger = () => pageNav.open(`/pages/bill/point?returnPage=${returnPage}`)

  return { shortage, offerPoints, buyPoints, openLedger }
}
