import type { Ref } from 'vue'
import { offerPlans } from '@/points/offerPlans'
import { failureText, showFailure } from '@/service/showFailure'
import { isShortOfPoints, pointsNeeded } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import { wasCancelled } from '@/shell/failure'
import { orderBook } from '@/studio/orderBook'
import { uiKit } from '@/utils/uiKit'
import type { Episode } from './useSeries'

/** The service names the price of no definition: it can only be read once it is paid. */
const agreesTo = async (episodes: number) => {
  const { confirm } = await dialogs.modal({
    title: '确认积分',
    content: `视频高清的价格由服务决定，提交后按每集的实际价格扣除积分，可在积分明细中查看。确定提交 ${episodes} 集吗？`,
    confirmText: '确定提交',
    cancelText: '取消',
  })
  return confirm
}

const book = orderBook('Works/hdVideo')

/** Orders more definition for the episodes of a series. `read` asks the service for them. */
export function useHd(episodes: Readonly<Ref<Episode[]>>, read: () => Promise<unknown>) {
  const withoutHd = (ids: string[]) =>
    episodes.value.filter(({ id, hd_status }) => ids.includes(id) && !hd_status)

  async function order(chosen: string[], none: string): Promise<boolean> {
    await withLoading('视频高清中..', read)
    const wanted = withoutHd(chosen)
    if (!wanted.length) uiKit.toast(none)
    if (!wanted.length || !(await agreesTo(wanted.length))) return false
    const agreed: Episode[] = []
    for (const episode of wanted) if (await book.mayGo({ id: episode.id })) agreed.push(episode)

    const failures = new Map<string, unknown>()
    await withLoading('视频高清中..', ({ letGo }) => {
      letGo()
      const send = ({ id }: Episode) =>
        book
          .send({ method: 'Video.Create', body: { id } }, { id })
          .catch((error: unknown) => failures.set(id, error))
      return Promise.all(agreed.map(send))
    })
    await read().catch(() => undefined)
    events.emit('points:changed')
    // Where only the answer was lost, the episode tells that its order has arrived.
    const missing = withoutHd([...failures.keys()])
    if (!missing.length) return agreed.length > 0
    tellFailure(failures.get(missing[0]!.id), agreed.length - missing.length, missing.length)
    return false
  }

  function tellFailure(reason: unknown, taken: number, missing: number) {
    if (isShortOfPoints(reason)) return offerPlans({}, pointsNeeded(reason))
    if (!taken) return showFailure(reason, '提交失败，请重试')
    return uiKit.toast(`${taken} 集已提交，${missing} 集未成功：${failureText(reason, '请稍后重试')}`)
  }

  let isOrdering = false
  /** Answers whether all is well. `none` is said when none of the chosen ones lacks it. */
  return async function makeHd(chosen: string[], none: string): Promise<boolean> {
    if (isOrdering) return false
    isOrdering = true
    try {
      return await order(chosen, none)
    } catch (error) {
      if (!wasCancelled(error)) showFailure(error, '提交失败，请重试')
      return false
    } finally {
      isOrdering = false
    }
  }
}
