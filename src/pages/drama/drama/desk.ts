import { onUnmounted, reactive, shallowRef } from 'vue'
import { loadPrices } from '@/points/points'
import { useShortage } from '@/points/useShortage'
import { ApiError } from '@/service/http'
import { openLogin } from '@/service/openLogin'
import { isShortOfPoints } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { asking } from '@/studio/workbench/asking'
import { askForConsent, type Consent } from '@/studio/workbench/consent'
import { uiKit } from '@/utils/uiKit'
import { copyOf } from '@/utils/values'
import { afterOthers, inTurn, pay, settle } from './charges'
import { type Drama, isSameScript, type Script } from './drama'
import { isInWork, type Job, keyOf, type Part, partAt, resultOf } from './parts'
import { builtInPrices, photoPrice } from './prices'
import type { Batch } from './queue'
import { filmNotice } from './film'
import type { DramaRecord } from './record'
import { faultAt } from './steps'

/** What one tap orders, a picture or clips. Everything is reckoned from one `version` of the drama, also the items. */
interface Order<Item extends Part> {
  items: Item[]
  /** Where it is ordered: what comes before must be ready. */
  step: number
  /** Points; 0 is free. */
  price: (items: Item[], version: Drama) => number
  /** What the charge says besides. */
  charge: (items: Item[], version: Drama) => { type: string; amount: number; item_id: string }
  /** Hands them to the service; `note` remembers what goes into its queue. */
  submit: (items: Item[], version: Drama, note: (batch: Batch) => void) => Promise<Job[]>
  /** What the user has read, unless it is the price. */
  consent?: Consent
  /** Throws a `Question` when they must be asked about more than the price. */
  check?: (items: Item[], version: Drama) => void
}

/** What those who make the parts of a drama need of its page: the record, the prices and the user's points. */
export function useDesk(record: DramaRecord) {
  const { drama, isDropped } = record
  const user = useUserStore()
  const { shortage, offerPoints, buyPoints, openLedger } = useShortage()
  const prices = shallowRef(builtInPrices)
  let isLeft = false
  onUnmounted(() => (isLeft = true))
  const hasLeft = () => isLeft

  /** The prices could not be read again, and may have risen. */
  let isInDoubt = false
  /** What things cost, and what the user has. */
  async function readMoney() {
    const [list] = await Promise.all([loadPrices(['ai_drama']), user.getUserBalance()])
    isInDoubt = !list.isKnown
    if (list.isKnown && list.value(['ai_drama'])) prices.value = list
  }
  /** Nobody pays more than they have read or said yes to, or has to look for the way to more points. */
  async function mayPay(points: number, consent: Consent): Promise<boolean> {
    if (!user.hasLogin()) return tellExpired()
    if (points > (user.points ?? Infinity)) {
      offerPoints(points)
      return false
    }
    const price = isInDoubt ? undefined : points
    // Nobody reads the question on another page.
    if (hasLeft()) return (price ?? Infinity) <= consent.points
    askForConsent(price, consent)
    return true
  }
  function tellExpired(): false {
    openLogin()
    return false
  }

  /**
   * What another phone or tab has made since is not paid for again, and prices may have risen. The items of the record
   * may be new ones then. Answers false when the step's orders are not for the script that the user has read, or its
   * pictures and clips are still being made; the user knows why.
   */
  async function mayOrder(script: Script | null, step: number): Promise<boolean> {
    await Promise.all([record.readAgain(), readMoney()])
    if (isDropped()) {
      if (!hasLeft()) uiKit.toast(filmNotice)
      return false
    }
    const isOther = !isSameScript(script, drama.script)
    const fault = isOther ? '剧本已在别处更新，请查看后再提交' : faultAt(drama, step)
    if (fault) uiKit.toast(fault)
    return !fault
  }

  /** Parts on their way to the service, by their keys. A reload forgets them; the charges know what was paid. */
  const leaving = reactive(new Set<string>())
  /** The user's points before the last payment of this page. Until they are read again, they say nothing of others. */
  let pointsBefore: number | undefined
  /**
   * Parts are taken from the tap on: nobody pays for one twice. Answers false when nothing was ordered, and the user knows
   * why.
   */
  async function order<Item extends Part>({
    items,
    step,
    price,
    charge,
    submit,
    check,
    ...order
  }: Order<Item>) {
    const { script } = drama
    const seen = items.map((item) => ({ key: keyOf(drama, item), result: resultOf(item) }))
    const consent = order.consent ?? { points: price(items, drama) }
    for (const { key } of seen) leaving.add(key)
    let turns = 0
    try {
      return await inTurn(async () => {
        const isClear = await settle(hasLeft)
        const known = user.points === pointsBefore ? 0 : (user.points ?? 0)
        if (!(await mayOrder(script, step))) return false
        // What is paid for is ordered, whatever is written or chosen meanwhile.
        const version = copyOf(drama)
        const open = seen.flatMap(({ key, result }) => {
          const now = partAt(version, key) as Item | undefined
          return now && !isInWork(now) && resultOf(now) === result ? [now] : []
        })
        if (!open.length) return true
        check?.(open, version)
        const begin = (jobs: Job[]) => record.begin(jobs, version)
        const send = (note: (batch: Batch) => void) => submit(open, version, note)
        const points = price(open, version)
        if (!points) {
          await begin(await send(() => {}))
          return true
        }
        if (!isClear) throw new ApiError('暂时查不到上次是否已扣费，请稍后重试')
        if (!version.taskId) throw new ApiError('草稿保存失败，请重试')
        // Where points keep going elsewhere, the order doesn't wait forever.
        const pointsNow = ++turns < 4 ? user.points : undefined
        if ((pointsNow ?? known) < known) throw afterOthers()
        pointsBefore = pointsNow
        const { taskId: task_id, resolution, videoModel: model } = version
        const body = { task_id, resolution: resolution.toLowerCase(), model, ...charge(open, version) }
        const till = { balance: pointsNow, mayPay, isDropped, hasLeft }
        return await pay({ points, consent, body, send, begin }, till).catch((error: unknown) => {
          // Nobody knew the balance, or it was spent elsewhere meanwhile.
          if (!isShortOfPoints(error)) throw error
          offerPoints(points)
          return false
        })
      })
    } finally {
      for (const { key } of seen) leaving.delete(key)
    }
  }

  return {
    prices,
    readMoney,
    photoPrice: () => photoPrice(prices.value),
    mayPay,
    mayOrder,
    order,
    /** It is being made, or was just ordered. */
    isBusy: (part: Part) => isInWork(part) || leaving.has(keyOf(drama, part)),
    /** Keeps the record on the phone at once, and at the service soon. Never rejects. */
    save: record.save,
    /** Reads what another phone has made of it. */
    look: () => asking(record.look),
    /** Whether the newest record is on the page, so that answers can be written into it. */
    isRead: () => record.isRead.value,
    hasLeft,
    /** Answers false. */
    tellExpired,
    /** For the frame of the page. */
    points: { shortage, buyPoints, openLedger },
  }
}
export type DramaDesk = ReturnType<typeof useDesk>
