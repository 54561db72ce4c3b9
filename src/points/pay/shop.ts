import { type Page, pageStack } from '@/shell/pages'
import { pageNav, tabPageRoutes } from '@/utils/page'
import type { OrderType } from './openOrders'
import type { OrderStatusOptions } from './vk-order-status.vue'

/** What one shop does in its own way. */
export interface Shop {
  type: OrderType
  /** Creates its orders. */
  method: string
  /** Told to who has not agreed to the terms. */
  missingConsent: string
  /** Told on iPhones while the tenant sells nothing there. */
  closedOnIphones: string
  /** Stands on the cover while the phone takes the money. */
  paying: string
  /** A cancel in these words is believed. After any other one the order is looked at. */
  cancelled: RegExp
  /** The look at an order whose payment has failed, or of which nothing was heard. */
  check(reason: string): OrderStatusOptions
  /** Whether the reason itself helps more than a look at the order. */
  isClear?(reason: string): boolean
  explain(reason: string): { title: string; content: string }
}

/** A package, as far as its purchase needs it. */
export interface Goods {
  id: number | string
  /** By which Apple knows it. */
  iap_product_id?: string
}

const shopRoutes = ['pages/plans/index', 'pages/level/index']
export const isShop = (page: Page | undefined) => shopRoutes.includes(page?.route ?? '')

/** After a purchase: back to the page that has sent the user here, and what was typed there. */
export function leaveShop({ id, query: { returnPage = '' } }: Page) {
  if (pageStack.top?.id !== id) return
  const beneath = pageStack.pages.slice(0, -1)
  const sender = beneath.map(isShop).lastIndexOf(false)
  const isTab = tabPageRoutes.includes(`/${beneath[sender]?.route}`)
  if (sender < 0 || (isTab && !returnPage)) return pageNav.switch('/pages/user/index')
  const behindSender = returnPage.includes('pages/bill/point') ? 1 : 0
  void pageStack.back(beneath.length - sender + behindSender)
}

/** What the user reads where the tenant has set up no way to pay. */
export const withoutChannel = (reason: string) =>
  /暂不支持在线支付|(微信|支付宝|抖音)支付未配置/.test(reason) ? '暂不支持在线支付' : undefined
