import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'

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
