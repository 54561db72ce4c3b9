import { onUnmounted } from 'vue'
import { onPageHide, onPageShow } from '@/shell/pages/hooks'
import { paysWithApple } from './orderStatus'

/** A phone that answers does so within this time after the user is back. */
const patience = 3000

/** By then WeChat covers the page, unless the phone or its user has kept it from opening. */
const openingTime = 15_000

/** Some phones never say how a payment has ended, such as when the user comes back by switching between apps. */
export function usePhoneAnswer() {
  let giveUp: (() => void) | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)

  onPageShow(() => {
    if (giveUp) timer = setTimeout(giveUp, patience)
  })
  onPageHide(stop)
  onUnmounted(stop)

  /** Whether the phone has confirmed the payment. False: the user is back, and it says nothing. */
  function hearPhone(payment: Promise<void>): Promise<boolean> {
    const silence = new Promise<boolean>((resolve) => (giveUp = () => resolve(false)))
    if (!paysWithApple()) timer = setTimeout(giveUp!, openingTime)
    return Promise.race([payment.then(() => true), silence]).finally(() => {
      stop()
      giveUp = undefined
    })
  }
  return { hearPhone, stopWaiting: () => giveUp?.() }
}
