import { computed, reactive, ref, watchEffect } from 'vue'
import { megabyte, uploadFile } from '@/media/upload'
import { askRecord, askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { wasCancelled } from '@/shell/failure'
import { media } from '@/shell/media'
import { onPageShow } from '@/shell/pages/hooks'
import { usePagedList } from '@/ui/list/usePagedList'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asText, rowsOf } from '@/utils/values'
import type { ComicForm } from './comic'

export interface Footage {
  id: string
  title: string
  url: string
  cover: string
  seconds: number
  /** The user has uploaded it. */
  isOwn: boolean
}

/** Milliseconds that an upload may take. */
const limit = 600_000

/** The clips for a narration: the tenant's and the user's own, and the one that is chosen. */
export function useFootage(form: ComicForm) {
  const user = useUserStore()
  const listOf = (method: string, parameters: () => object) =>
    reactive(
      usePagedList<Footage>(async () => {
        const rows = rowsOf(await askService(method, { page: 1, ...parameters() }))
        const clips = rows.map(({ id, title, video_url, cover_url, duration, source }) => ({
          id: asText(id),
          title: asText(title),
          url: siteConfig.fullUrl(asText(video_url)),
          cover: siteConfig.fullUrl(asText(cover_url)),
          seconds: asNumber(duration),
          isOwn: asNumber(source) === 2,
        }))
        return { list: clips.filter(({ id }) => id) }
      }, 200),
    )
  const offered = listOf('AiComic.getMaterials', () => ({ size: 2 * form.scene_count, material_source: 1 }))
  const own = listOf('AiComic.getMyMaterials', () => ({ size: 50 }))
  const all = computed(() => [...own.items, ...offered.items])

  async function load() {
    if (form.mode !== 'mix') return
    await Promise.all([offered.reload(), user.hasLogin() && own.reload()])
    form.material ||= all.value[0]?.id ?? ''
  }
  onPageShow(load)
  const isThere = ({ state }: { state: string }) => state === 'ready' || state === 'empty'
  watchEffect(() => {
    const isGone = form.material !== '' && !all.value.some(({ id }) => id === form.material)
    if (isGone && isThere(offered) && (isThere(own) || !user.hasLogin())) form.material = ''
  })

  /** Percent; undefined while nothing is on its way. */
  const progress = ref<number>()
  async function upload() {
    if (progress.value !== undefined) return uiKit.toast('正在上传，请稍候')
    const guard = new AbortController()
    let timer: ReturnType<typeof setTimeout> | undefined
    try {
      const refuse = ({ size }: { size: number }) => size > 150 * megabyte && '视频不能超过150MB'
      const { path } = await media.pickVideo({ refuse })
      progress.value = 0
      timer = setTimeout(() => guard.abort(), limit)
      const onProgress = (percent: number) => (progress.value = Math.min(99, percent))
      const { signal } = guard
      const video_url = await uploadFile(path, 'video', { folder: '', onProgress, signal, timeout: limit })
      const cover_url = `${video_url}?x-oss-process=video/snapshot,t_1000,f_jpg,w_400,m_fast`
      const clip = { video_url, cover_url, title: '我的素材', style: '通用', source: 2 }
      const { id } = await askRecord('AiComic.saveMaterial', clip, { verb: 'post' })
      await own.reload()
      // Without an id in the answer the list tells.
      const saved = own.items.find((item) => (id ? item.id === asText(id) : item.url === video_url))
      if (saved) form.material = saved.id
      uiKit.toast('上传成功')
    } catch (error) {
      if (guard.signal.aborted) uiKit.toast('上传超时，请重试')
      else if (!wasCancelled(error)) showFailure(error, '上传失败，请重试')
    } finally {
      clearTimeout(timer)
      progress.value = undefined
    }
    return undefined
  }

  /** Answers whether it is gone. */
  async function remove({ id }: Footage): Promise<boolean> {
    const content = '删除后无法恢复，确定要删除该素材吗？'
    const { confirm } = await dialogs.modal({ title: '确认删除', content })
    if (!confirm) return false
    try {
      await askService('AiComic.deleteMaterial', { id }, { verb: 'post' })
    } catch (error) {
      showFailure(error, '删除失败')
      if (!(error instanceof ApiError && error.isAnswerLost)) return false
    }
    own.items = own.items.filter((item) => item.id !== id)
    if (form.material === id) form.material = ''
    uiKit.toast('已删除')
    return true
  }
  return { offered, own, load, progress, upload, remove }
}
export type FootageDesk = ReturnType<typeof useFootage>
