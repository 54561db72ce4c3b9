import { useUserStore } from '@/stores/user'
import { openLogin } from './openLogin'
import { pageNav } from './page'
import { uiKit } from './uiKit'

/** Pages of the dealer programme that show nothing without an account. */
const dealerRoutes = ['index', 'team', 'order', 'withdrawal', 'poster', 'rule'].map(
  (page) => `/pages/dealer/${page}`,
)

/** Opens the page behind a tool that the tenant has configured, and says so when there is none. */
export function openToolRoute(url?: string) {
  if (!url) return
  if (dealerRoutes.includes(url) && !useUserStore().hasLogin()) return openLogin()
  pageNav.open({ url, fail: () => uiKit.toast('页面不存在或未上线') })
}
