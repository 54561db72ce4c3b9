import { computed, onUnmounted, reactive, ref, watchEffect } from 'vue'
import { storeAfterLogin } from '@/account/afterLogin'
import { megabyte, uploadFile } from '@/media/upload'
import { askRecord, askService } from '@/service/askService'
import { ApiError, mayHaveRun } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { confirmDeletion } from '@/shell/dialogs'
import { events } from '@/shell/events'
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
export function useFootage(form: ComicForm, asGiven: (change: () => unknown) => unknown) {
  const user = useUserStore()
  const clipsOf = async (method: string, parameters: object): Promise<Footage[]> => {
    const rows = rowsOf(await askService(method, { page: 1, ...parameters }))
    const clips = rows.map(({ id, title, video_url, cover_url, duration, source }) => ({
      id: asText(id),
      title: asText(title),
      url: siteConfig.fullUrl(asText(video_url)),
      cover: siteConfig.fullUrl(asText(cover_url)),
      seconds: asNumber(duration),
      isOwn: asNumber(source) === 2,
    }))
    return clips.filter(({ id }) => id)
  }
  const listOf = (load: () => Promise<Footage[]>) =>
    reactive(usePagedList<Footage>(async () => ({ list: await load() }), 200))
  const offered = listOf(() =>
    clipsOf('AiComic.getMaterials', { size: 2 * form.scene_count, material_source: 1 }),
  )
  // Visitors have none, but a login that has just ended takes no clip away.
  const own: ReturnType<typeof listOf> = listOf(async () =>
    user.hasLogin() ? clipsOf('AiComic.getMyMaterials', { size: 50 }) : own.items,
  )
  const all = computed(() => [...own.items, ...offered.items])

  /** Percent; undefined while nothing is on its way. */
  const progress = ref<number>()

  async function load() {
    if (form.mode !== 'mix') return
    // A chosen clip that is gone has no other take its place unseen.
    const isUndecided = !form.material
    await Promise.all([offered.reload(), own.reload()])
    if (isUndecided && progress.value === undefined) asGiven(() => (form.material ||= all.value[0]?.id ?? ''))
  }
  onPageShow(load)
  let hasLeft = false
  onUnmounted(() => (hasLeft = true))
  onUnmounted(events.on('footage:added', load))
  const isThere = ({ state }: { state: string }) => state === 'ready' || state === 'empty'
  /** The chosen clip is in neither list: it is gone, or they have not come. */
  const isUnseen = computed(() => form.material !== '' && !all.value.some(({ id }) => id === form.material))
  watchEffect(() => {
    if (isUnseen.value && isThere(offered) && isThere(own)) form.material = ''
  })

  /** Adds an uploaded clip to the user's own and answers its id. Where the answer tells none, the list does. */
  async function save(video_url: string): Promise<string> {
    const cover_url = `${video_url}?x-oss-process=video/snapshot,t_1000,f_jpg,w_400,m_fast`
    const clip = { video_url, cover_url, title: '我的素材', style: '通用', source: 2 }
    const answer = await askRecord('AiComic.saveMaterial', clip, { verb: 'post' }).catch((error) => {
      if (mayHaveRun(error)) return { id: '' }
      throw error
    })
    const id = asText(answer.id)
    await own.reload()
    const saved = own.items.find((item) => (id ? item.id === id : item.url === video_url))
    if (!saved && !id) throw new ApiError('上传失败，请重试')
    if (!saved) {
      const { title } = clip
      own.items = [{ id, title, url: video_url, cover: cover_url, seconds: 0, isOwn: true }, ...own.items]
    }
    return saved?.id ?? id
  }

  async function upload() {
    if (progress.value !== undefined) return uiKit.toast('正在上传，请稍候')
    const guard = new AbortController()
    let timer: ReturnType<typeof setTimeout> | undefined
    let last = ''
    try {
      const refuse = ({ size }: { size: number }) => size > 150 * megabyte && '视频不能超过150MB'
      const { path } = await media.pickVideo({ refuse })
      progress.value = 0
      // The next film is to show the new clip, unless the user chooses another one meanwhile.
      last = form.material
      form.material = ''
      timer = setTimeout(() => guard.abort(), limit)
      const onProgress = (percent: number) => (progress.value = Math.min(99, percent))
      const { signal } = guard
      const options = { folder: '', onProgress, signal, timeout: limit }
      const video_url = await storeAfterLogin(() => uploadFile(path, 'video', options))
      const id = await save(video_url)
      form.material ||= id
      // The user may be back on the same page, which then shows its own clips.
      if (hasLeft) events.emit('footage:added')
      uiKit.toast('上传成功')
    } catch (error) {
      if (guard.signal.aborted) uiKit.toast('上传超时，请重试')
      else if (!wasCancelled(error)) showFailure(error, '上传失败，请重试')
    } finally {
      clearTimeout(timer)
      progress.value = undefined
      form.material ||= last
    }
    return undefined
  }

  /** Answers whether it is gone. */
  async function remove({ id }: Footage): Promise<boolean> {
    if (!(await confirmDeletion('删除后无法恢复，确定要删除该素材吗？'))) return false
    try {
      await askService('AiComic.deleteMaterial', { id }, { verb: 'post' })
    } catch (error) {
      // It may be gone all the same, which the list tells.
      if (mayHaveRun(error)) await own.reload()
      if (!mayHaveRun(error) || own.hasFailed || own.items.some((item) => item.id === id)) {
        showFailure(error, '删除失败')
        return false
      }
    }
    own.items = own.items.filter((item) => item.id !== id)
    if (form.material === id) form.material = ''
    uiKit.toast('已删除')
    return true
  }
  return { offered, own, isUnseen, load, progress, upload, remove }
}
export type FootageDesk = ReturnType<typeof useFootage>
