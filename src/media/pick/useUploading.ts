import { onUnmounted, ref } from 'vue'
import { storeAfterLogin } from '@/account/afterLogin'
import { apiClient } from '@/service/http'
import { isModerationBlock } from '@/service/http/errors'
import { moderationMessages } from '@/service/http/moderation'
import { showFailure } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { unlessCancelled, wasCancelled } from '@/shell/failure'
import { forgetFile, keepStored } from '@/shell/files'
import type { PickedFile } from '@/shell/media'
import { siteConfig } from '@/utils/site'
import { type StoreRoute, uploadFile, type UploadKind } from '../upload'
import { type Clip, clipOf } from '../upload/clips'
import { passesAudit } from '../upload/service'

const tell = (title: string) => dialogs.toast({ title, duration: 3000 })

/**
 * Stores and checks what the user has picked. What fails is told and left out. With a `folder` the asset library shows
 * the files, as `uploadFile` tells.
 */
export function useUploading(route: () => StoreRoute | undefined = () => undefined, folder?: string) {
  const isBusy = ref(false)
  /** Undefined while stored media are being checked. */
  const percent = ref<number>()
  const refusal = ref('')
  let refusalTimer: ReturnType<typeof setTimeout> | undefined
  let running = new AbortController()
  onUnmounted(() => {
    running.abort()
    clearTimeout(refusalTimer)
  })

  /** Covers the page until the work has ended or is cancelled; nothing comes of it then. */
  async function cover(work: (signal: AbortSignal) => Promise<Clip[]>): Promise<Clip[]> {
    running = new AbortController()
    isBusy.value = true
    try {
      return await unlessCancelled(work(running.signal), running.signal)
    } catch (error) {
      if (wasCancelled(error)) return []
      throw error
    } finally {
      isBusy.value = false
    }
  }
  function cancel() {
    running.abort()
    tell('已取消上传')
  }

  const store = (files: PickedFile[], kind: UploadKind) =>
    cover(async (signal) => {
      const clips: Clip[] = []
      for (const [index, file] of files.entries()) {
        const name = files.length > 1 && kind === 'image' ? `第${index + 1}张` : ''
        const url = await storeOne(file, kind, signal, name)
        if (url) clips.push(clipOf(file, url))
      }
      // What is looked at on its way is not looked at twice.
      if (route()?.precheck) return clips
      return withoutRefused(clips, kind === 'video' ? videoRefusal : imageRefusal, signal)
    })

  /** What the asset library holds was not looked at for every route. */
  async function check(urls: string[]): Promise<Clip[]> {
    const clips = urls.map((url) => ({ url }))
    return route() ? cover((signal) => withoutRefused(clips, imageRefusal, signal)) : clips
  }

  /** Of several, `name` says which one was refused. */
  async function storeOne(
    { path }: PickedFile,
    kind: UploadKind,
    signal: AbortSignal,
    name: string,
  ): Promise<string> {
    let isOver = false
    const onProgress = (value: number) => {
      if (!isOver && !signal.aborted) percent.value = value
    }
    onProgress(0)
    try {
      const upload = () =>
        inTime(uploadFile(path, kind, { route: route(), folder, onProgress, signal }), kind)
      const address = siteConfig.fullUrl(await storeAfterLogin(upload))
      if (kind === 'image') keepStored(address, path)
      else forgetFile(path)
      return address
    } catch (error) {
      forgetFile(path)
      console.warn('[上传]', error)
      if (error instanceof Error && isModerationBlock(error))
        tell((name && `${name}：`) + moderationMessages[kind])
      else showFailure(error, name ? `${name}上传失败` : '上传失败，请稍后重试')
      return ''
    } finally {
      isOver = true
    }
  }

  /** The service looks at its own uploads by itself, and some routes ask it to. The rest is shown to it here. */
  async function withoutRefused(clips: Clip[], refusalOf: typeof imageRefusal, signal: AbortSignal) {
    const taken = route()
    if (!taken || taken.audit) return clips
    percent.value = undefined
    const refusals = await Promise.all(clips.map(({ url }) => refusalOf(url, taken)))
    const text = refusals.find(Boolean)
    if (text && !signal.aborted) showRefusal(text)
    return clips.filter((_, index) => !refusals[index])
  }

  function showRefusal(text: string) {
    refusal.value = text
    tell(text)
    clearTimeout(refusalTimer)
    refusalTimer = setTimeout(() => (refusal.value = ''), 5000)
  }

  return { isBusy, percent, refusal, store, check, cancel }
}

/** Why a stored image may not be used; an empty text when it may. */
const imageRefusal = async (url: string, { scenes }: StoreRoute) =>
  (await passesAudit(url, scenes?.image ?? 'Upload.Image')) ? '' : moderationMessages.image

async function videoRefusal(url: string, { scenes }: StoreRoute): Promise<string> {
  try {
    await apiClient.preModerationCheck({ images: [url] }, scenes?.video ?? 'VkUploads.Video')
    return ''
  } catch (error) {
    return (error as Error).message || moderationMessages.video
  }
}

const limits: Record<UploadKind, number> = { image: 90_000, video: 300_000, audio: 300_000 }

/** Gives up a file that takes too long. What arrives later is ignored. */
function inTime(upload: Promise<string>, kind: UploadKind) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(reject, limits[kind], new Error('上传超时，请检查网络后重试'))
  })
  return Promise.race([upload, limit]).finally(() => clearTimeout(timer))
}
