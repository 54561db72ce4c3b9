import { computed, ref, useTemplateRef } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { ApiError } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { useUserStore } from '@/service/user'
import { mayLosePayment } from '@/service/wayBack'
import { dialogs } from '@/shell/dialogs'
import { type Hold, showProgress, withLoading } from '@/shell/dialogs/loading'
import { ShellFailure } from '@/shell/failure'
import { onPageShow, onSystemBack, usePage } from '@/shell/pages/hooks'
import { phone } from '@/shell/phone'
import { uiKit } from '@/utils/uiKit'
import { usePageEvent } from '@/utils/usePageEvent'
import type { Fields } from '@/utils/values'
import { PaymentError, requestPay } from '.'
import { createOrder } from './createOrder'
import { type OpenOrder, openOrders, type OrderType } from './openOrders'
import { followOrder, isPaid, paysWithApple } from './orderStatus'
import { type Goods, leaveShop, type Shop } from './shop'
import { usePhoneAnswer } from './usePhoneAnswer'
import type { OrderStatusOptions } from './vk-order-status.vue'
import { watchOrders } from './watchOrders'

const tell = (title: string, content: string) =>
  void dialogs.modal({ title, content, showCancel: false, confirmText: '知道了' })

/** A payment that nobody remembers after a reload would be made twice. */
const noRoom = '手机存储空间已满，无法记录订单，因此没有发起支付，也没有扣款。请清理手机空间后重试'

function lastOrderText({ isCharged, isDeferred }: OpenOrder) {
  if (isCharged) return '上一笔支付已完成，正在等待到账，无需再次支付。确定再买一份吗？'
  if (isDeferred) return '上一笔购买还在等待家长或监护人同意，同意后会自动到账。确定再买一份吗？'
  return '上一笔订单还没有查到支付结果。如果已经付款，请稍后再来查看，以免重复支付。确定重新支付吗？'
}

const reasonOf = (error: unknown) => {
  if (error instanceof ApiError) return failureText(error, '订单没有创建成功，也没有扣款，请稍后重试')
  return error instanceof ShellFailure ? error.errMsg : error instanceof Error ? error.message : ''
}

/**
 * From the tap on a package to the money that has arrived, for both shops. Each order is paid once, and its user hears
 * how it has ended. The page holds `<VkOrderStatus ref="orderStatus" @result="end" />`.
 */
export function usePurchase(shop: Shop) {
  const page = usePage()
  const user = useUserStore()
  const { withLogin } = useLoginGate()
  const { hearPhone, stopWaiting } = usePhoneAnswer()
  const status = useTemplateRef<{
    start(id: string, type: OrderType, options?: OrderStatusOptions): void
    show(order: Fields, type: OrderType): void
  }>('orderStatus')
  const hasAgreed = ref(false)
  /** "telling": the popup says how an order stands, or is about to. */
  const stage = ref<'idle' | 'paying' | 'telling'>('idle')
  /** The order for which the phone takes the money, and what the service says of it once it is paid. */
  let order = ''
  let paid: Fields | undefined

  async function buy(goods: Goods | undefined) {
    if (!goods || stage.value !== 'idle') return
    if (!phone.canPay()) return explain('暂不支持在线支付')
    if (!hasAgreed.value) return uiKit.toast(shop.missingConsent)
    const { ios_pay } = useWebConfigStore().WEBCONFIG ?? {}
    if (paysWithApple() && ios_pay != null && Number(ios_pay) === 0)
      return tell('温馨提示', shop.closedOnIphones)

    stage.value = 'paying'
    order = ''
    paid = undefined
    async function pay(hold: Hold) {
      hold.letGo()
      if (!(await mayPay(hold))) return undefined
      const { id, input } = await createOrder(shop, goods!)
      order = id
      showProgress(hold.signal, shop.paying)
      if (!openOrders.open({ id, type: shop.type })) throw new PaymentError(noRoom, { isUnasked: true })
      return hearPhone(requestPay('app', input))
    }
    try {
      const isConfirmed = await withLoading('创建订单中', pay, { page })
      if (isConfirmed === undefined) return
      if (paid) return tellPaid(paid, shop.type)
      if (isConfirmed) openOrders.note(order, { isCharged: true })
      // Apple may have charged while its receipt is still on the way.
      if (isConfirmed || openOrders.find(order)?.isCharged) status.value?.start(order, shop.type)
      else look(order)
    } catch (error) {
      stage.value = 'idle'
      tellFailure(error, order)
    }
  }

  /** Nobody pays again, before it is known how the last payment has ended, without being asked. */
  async function mayPay({ signal }: Hold): Promise<boolean> {
    if (!user.account) await user.getUserInfo({ hasChanged: true })
    if (!(await mayLosePayment('付款'))) {
      end(false)
      return false
    }
    const last = openOrders.all().find(({ type, isSetAside }) => type === shop.type && !isSetAside)
    if (!last) return true
    const isNowPaid = async () => {
      const known = await followOrder(last, { maxTry: 0 })
      if (isPaid(known)) tellPaid(known, last.type)
      return isPaid(known)
    }
    showProgress(signal, '正在核对订单状态...')
    if (await isNowPaid()) return false
    // The question may have stood there for minutes.
    if (!(await wantsAnother(last)) || (await isNowPaid())) return false
    openOrders.note(last.id, { isSetAside: true })
    return true
  }

  /** The question gives way to the news that the last order is paid, also when another browser tab has paid it. */
  async function wantsAnother(last: OpenOrder): Promise<boolean> {
    const question = new AbortController()
    const { signal } = question
    async function hearOfPayment() {
      const known = await followOrder(last, { maxTry: Infinity, interval: 3000, signal })
      if (!isPaid(known)) return
      tellPaid(known, last.type)
      question.abort()
    }
    hearOfPayment().catch(({ message }) => console.warn('[支付]', message))
    const { confirm } = await dialogs.modal({
      title: '上一笔订单待确认',
      content: lastOrderText(last),
      confirmText: '继续支付',
      cancelText: '暂不支付',
      signal,
    })
    if (!confirm && !signal.aborted) end(false)
    question.abort()
    return confirm
  }

  function tellFailure(error: unknown, order: string) {
    const reason = reasonOf(error)
    // The login, or another page, tells it better.
    if (error instanceof ApiError && !reason) return showFailure(error, '')
    console.warn('[支付]', reason)
    const { isCanceled, isUnasked, isDeferred } = error instanceof PaymentError ? error : {}
    if (isDeferred) {
      openOrders.note(order, { isDeferred })
      return tell('等待同意', reason)
    }
    // Apple tells a cancel by its number, WeChat by its words.
    const says = (words: RegExp) => isCanceled ?? words.test(reason)
    if (isUnasked || says(/cancel|取消/)) openOrders.close(order)
    if (says(shop.cancelled)) uiKit.toast('支付已取消')
    else if (order && !isUnasked && !shop.isClear?.(reason)) look(order, reason)
    else explain(reason)
  }
  function explain(reason: string) {
    const { title, content } = shop.explain(reason)
    if (content) tell(title, content)
    else uiKit.toast('支付失败')
  }

  /** The phone has not confirmed the payment: only the service can tell whether there was one. */
  function look(order: string, reason = '') {
    stage.value = 'telling'
    status.value?.start(order, shop.type, {
      title: '确认支付结果',
      desc: '正在核对订单状态...',
      timeoutText: '未查询到支付成功，请稍后查看会员状态',
      timeoutAsSuccess: false,
      ...shop.check(reason),
    })
  }
  function tellPaid(order: Fields, type: OrderType) {
    stage.value = 'telling'
    status.value?.show(order, type)
  }
  /** The user has read how the order stands. */
  function end(hasPaid: boolean) {
    stage.value = 'idle'
    void watchOrders()
    if (hasPaid) setTimeout(leaveShop, 300, page)
  }

  /** An order that was paid while nobody looked ends like any other. */
  usePageEvent('order:paid', ({ order: known, type }) => {
    if (stage.value === 'idle') return tellPaid(known, type)
    // The phone is still silent, and the service knows already. Nobody would ask for a closed order again.
    if (stage.value !== 'paying' || !order || openOrders.find(order)) return
    paid = known
    stopWaiting()
  })

  /** Links from outside name an order that may have been paid there. */
  let linked = Number.parseInt(page.query.order_id ?? '', 10)
  onPageShow(() => {
    if (stage.value !== 'idle' || !user.hasLogin()) return
    user.getUserInfo({ silent: true }).catch(({ message }) => console.warn('getUserInfo error:', message))
    void watchOrders()
    if (!(linked > 0)) return
    stage.value = 'telling'
    setTimeout(look, 800, String(linked))
    linked = 0
  })

  onSystemBack(() => {
    if (stage.value === 'paying') uiKit.toast('支付正在进行中，请勿离开页面')
    return stage.value === 'paying'
  })

  return {
    /** Otherwise the page says what else there is, before anybody chooses. */
    canPay: phone.canPay(),
    hasAgreed,
    isBusy: computed(() => stage.value === 'paying'),
    buy: (goods: Goods | undefined) => withLogin(() => buy(goods)),
    end,
  }
}
