/*
 * Gives the song page its paged list and two actions, ordering a song again and deleting one. Both
 * actions change the service first and then reload the list, which stays the source of what is
 * shown. Unfinished songs are followed through the same items. An order that may have got through
 * despite an error goes to the order book instead of being reported as failed.
 */
import { offerPlans } from '@/points/offerPlans'
import { askService } from '@/service/askService'
import { mayHaveRun } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { confirmDeletion, dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { usePage } from '@/shell/pages/hooks'
import { orderBook } from '@/studio/orderBook'
import { usePagedList } from '@/ui/list/usePagedList'
import { uiKit } from '@/utils/uiKit'
import { deletionOf } from '@/works/kinds'
import type { WorkItem } from '@/works/records'
import { needsPolling, unfinishedLoss } from '@/works/states'
import { useFollowedWorks } from '@/works/useFollowedWorks'
import { loadSongPrice, loadSongs, orderOf } from './songs'

const perPage = 20

/** The user's songs, page by page. Those that are still being made are followed until they end. */
export function useSongs() {
  const page = usePage()
  // The inner page is the number of a list page and hides the outer one, which is needed below for
  // its route.
  const list = usePagedList((page) => loadSongs(page, perPage), perPage)
  const { items, isLoading, reload } = list

  // Replaces the one song with this key in a new array; an unknown key changes nothing.
  function update(key: string, change: (song: WorkItem) => WorkItem) {
    items.value = items.value.map((song) => (song.key === key ? change(song) : song))
  }
  useFollowedWorks({ works: items, isLoading, update, reload }, () => undefined)

  const book = orderBook(page.route)
  // Also run at the start, so that an order lost earlier on this route can still be told.
  void book.tellLost(tellLost)
  function tellLost() {
    dialogs.toast({ title: '网络中断，任务可能已提交，稍后会显示在这里', duration: 3000 })
    setTimeout(reload, 2500)
  }
  let isOrdering = false
  /** Orders the same song once more, for today's price. */
  async function makeAgain(song: WorkItem) {
    // Set before the first await, so a second tap during the price request or the question orders
    // nothing.
    if (isOrdering) return
    isOrdering = true
    let price: number | undefined
    // The same key object goes to mayGo and to send, which ties both to this song.
    const order = { song: song.key }
    try {
      // An undefined price does not stop the order; the question then says that the price is
      // unknown. If loading throws, nothing is ordered.
      price = await withLoading('正在查询价格...', loadSongPrice)
      const { confirm } = await dialogs.modal({
        title: '重新生成',
        content: `将使用相同的参数重新生成音乐，${price === undefined ? '暂时查不到本次价格，按服务的实际价格扣除积分' : `消耗 ${price} 积分`}，是否继续？`,
      })
      if (!confirm || !(await book.mayGo(order))) return
      await withLoading('提交中...', ({ letGo }) =>
        book.send({ method: 'Music.create', body: orderOf(song), onLeave: letGo }, order),
      )
      uiKit.toast('任务已提交', 'success')
      // The service lists it a moment later.
      setTimeout(reload, 1000)
    } catch (error) {
      // The await holds isOrdering until the offer of plans is done, because finally runs only
      // after it.
      if (isShortOfPoints(error)) return await offerPlans({ confirmText: '立即充值' }, price)
      if (mayHaveRun(error)) void book.tellLost(tellLost)
      else showFailure(error, '生成失败')
    } finally {
      isOrdering = false
    }
  }

  async function remove(song: WorkItem) {
    const loss = needsPolling(song) ? unfinishedLoss : ''
    if (!(await confirmDeletion(`${loss}确定要删除这条音乐记录吗？`, { title: '删除确认' }))) return
    const { method, params } = deletionOf(song)
    try {
      // letGo is called before the request starts, whereas the order above hands it on as onLeave.
      await withLoading('删除中...', ({ letGo }) => {
        letGo()
        return askService(method, params, { verb: 'post' })
      })
      uiKit.toast('删除成功', 'success')
      // Takes the row away at once, without waiting for the reload.
      items.value = items.value.filter(({ key }) => key !== song.key)
    } catch (error) {
      showFailure(error, '删除失败')
    }
    // After a refusal, too: another phone may have deleted it.
    await reload()
  }
  return { list, makeAgain, remove }
}
