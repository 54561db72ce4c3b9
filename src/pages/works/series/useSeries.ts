import { computed, ref, shallowRef, watch } from 'vue'
import { askRecord, askService } from '@/service/askService'
import { type JobState, jobState } from '@/service/jobState'
import { failureText, showFailure } from '@/service/showFailure'
import { wasRemoved } from '@/service/tasks'
import { withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { uiKit } from '@/utils/uiKit'
import { usePolling } from '@/utils/usePolling'
import { asNumber, asText, type Fields, rowsOf } from '@/utils/values'
import { useHd } from './useHd'

/** A video of a series, as the service tells it. */
export interface Episode extends Fields {
  id: string
  state: JobState
  /** 1: more definition is on its way, 2: it has it. */
  hd_status: number
}
const readEpisode = (record: Fields): Episode => ({
  ...record,
  id: asText(record.id),
  state: jobState(record.status, ['running', 'done', 'failed']),
  hd_status: asNumber(record.hd_status, record.hd_status ? 1 : 0),
})
export const videoOf = ({ hd_result_url, result_url }: Episode) => asText(hd_result_url) || asText(result_url)

/** A work of the user's with all episodes of its series. */
export function useSeries(id: string) {
  const episodes = shallowRef<Episode[]>([])
  const openId = ref(id)
  const single = shallowRef<Episode>()
  const open = computed(() => episodes.value.find((episode) => episode.id === openId.value) ?? single.value)
  /** The service's list may lack the one that is open. */
  const all = computed(() =>
    open.value && !episodes.value.includes(open.value) ? [...episodes.value, open.value] : episodes.value,
  )
  const failure = ref('')
  const canMerge = shallowRef(false)

  async function read() {
    const work = readEpisode(await askRecord('Video.Query', { id: openId.value }))
    const rows = rowsOf(await askService('Video.History', { shot_id: work.shot_id }))
    single.value = work
    episodes.value = rows.map(readEpisode)
  }
  async function load() {
    failure.value = ''
    try {
      await read()
    } catch (error) {
      failure.value = failureText(error, '作品加载失败') || '作品加载失败'
    }
  }
  /** What is there stays when this fails. */
  const refresh = () => void read().catch(() => undefined)

  const runs = computed(() => all.value.some(({ state }) => state === 'running'))
  const polling = usePolling(read, 5000, () => runs.value)
  watch(runs, polling.restart)

  const loadMergeSwitch = () =>
    askService('Video.GetModels').then(
      (answer) => (canMerge.value = Boolean(answer)),
      () => undefined,
    )

  /** What covers the page while the service works; answers whether it went well. */
  async function run(title: string, work: () => Promise<unknown>, failed: string): Promise<boolean> {
    try {
      await withLoading(title, work)
      return true
    } catch (error) {
      if (!wasCancelled(error)) showFailure(error, failed)
      return false
    }
  }
  const ask = (method: string, body: Fields, verb: 'get' | 'post' = 'post') =>
    askRecord(method, body, { verb, timeout: 120_000 })

  async function merge(chosen: string[]): Promise<string> {
    let url = ''
    // Several ids are joined, for nothing.
    const join = async () => void (url = asText((await ask('Video.Create', { id: chosen })).url))
    const isDone = await run('视频处理中...', join, '合并失败，请重试')
    if (isDone && !url) uiKit.toast('合并失败，请重试')
    return url
  }
  async function askResult() {
    const isDone = await run('查询中...', () => ask('Video.Query', { id: openId.value }, 'get'), '查询失败')
    if (!isDone) return
    await load()
    uiKit.toast('查询成功')
  }
  async function removeOpen() {
    const id = openId.value
    await ask('Video.DeleteHistory', { id }).catch(async (error) => {
      // It may be gone all the same: only the answer was lost, or another phone was quicker.
      const isGone = await askRecord('Video.Query', { id }).then(() => false, wasRemoved)
      if (!isGone) throw error
    })
  }
  const remove = () => run('删除中...', removeOpen, '删除失败')

  return {
    episodes,
    open,
    openId,
    failure,
    canMerge,
    load,
    refresh,
    loadMergeSwitch,
    makeHd: useHd(all, read),
    merge,
    askResult,
    remove,
  }
}
