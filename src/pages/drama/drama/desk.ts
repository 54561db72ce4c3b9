import { onUnmounted, shallowRef } from 'vue'
import { loadPrices } from '@/points/points'
import { useBalance } from '@/points/useBalance'
import { useShortage } from '@/points/useShortage'
import { ApiError } from '@/service/http'
import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { askForConsent, type Consent } from '@/studio/workbench/consent'
import { uiKit } from '@/utils/uiKit'
import type { Fields } from '@/utils/values'
import { isSameScript, type Script, type Shot } from './drama'
import { builtInPrices, clipPrice, photoPrice } from './prices'
import { type DramaRecord, filmNotice } from './record'
import { faultAt } from './steps'

/** What those who make the parts of a drama need of its page: the record, the prices and the user's points. */
export function useDesk({ drama, isRead, isDropped, save, begin, readAgain }: DramaRecord) {
  const user = useUserStore()
  const { balance, readBalance } = useBalance()
  const { shortage, offerPoints, buyPoints, openLedger } = useShortage(() => balance.value)
  const prices = shallowRef(builtInPrices)
  let isGone = false
  onUnmounted(() => (isGone = true))

  /** The prices could not be read again, and may have risen. */
  let isInDoubt = false
  async function readPrices() {
    const list = await loadPrices(['ai_drama'])
    isInDoubt = !list.isKnown
    if (list.isKnown && list.value(['ai_drama'])) prices.value = list
  }
  /** Nobody pays more than they have read or said yes to, or has to look for the way to more points. */
  async function mayPay(points: number, consent: Consent): Promise<boolean> {
    if (!user.hasLogin()) return tellExpired()
    await readBalance()
    if (points > (balance.value ?? Infinity)) {
      offerPoints(points)
      return false
    }
    const price = isInDoubt ? undefined : points
    // Nobody reads the question on another page.
    if (isGone) return (price ?? Infinity) <= consent.points
    askForConsent(price, consent)
    return true
  }
  function tellExpired(): false {
    openLogin()
    return false
  }

  return {
    prices,
    readPrices,
    photoPrice: () => photoPrice(prices.value),
    clipPrice: (shots: Shot[]) => clipPrice(prices.value, drama, shots),
    mayPay,
    /** What a charge says besides its price. A pasted script has got its task from the save before. */
    async orderOf(item: Fields): Promise<Fields> {
      if (!drama.taskId) throw new ApiError('草稿保存失败，请重试')
      const { taskId: task_id, resolution, videoModel: model } = drama
      return { task_id, resolution: resolution.toLowerCase(), model, ...item }
    },
    /** Keeps the record on the phone at once, and at the service soon. Never rejects. */
    save,
    begin,
    /**
     * What another phone or tab has made since is not paid for again, and prices may have risen. The items of the record
     * may be new ones then. Answers false when the step's orders are not for the script that the user has read, or its
     * pictures and clips are still being made; the user knows why.
     */
    async readAgain(script: Script | null, step: number): Promise<boolean> {
      await Promise.all([readAgain(), readPrices()])
      if (isDropped()) {
        if (!isGone) uiKit.toast(filmNotice)
        return false
      }
      const isOther = !isSameScript(script, drama.script)
      const fault = isOther ? '剧本已在别处更新，请查看后再提交' : faultAt(drama, step)
      if (fault) uiKit.toast(fault)
      return !fault
    },
    /** Whether the newest record is on the page, so that answers can be written into it. */
    isRead: () => isRead.value,
    /** Nothing more is ordered for a drama that its user has given up. */
    isDropped,
    hasLeft: () => isGone,
    /** Answers false. */
    tellExpired,
    /** For the frame of the page. */
    points: { balance, readBalance, shortage, buyPoints, openLedger },
  }
}
export type DramaDesk = ReturnType<typeof useDesk>
