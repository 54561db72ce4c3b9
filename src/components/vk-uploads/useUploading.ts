import { onUnmounted, ref } from 'vue'
import { dialogs } from '@/shell/dialogs'
import { forgetFile } from '@/shell/files'
import type { PickedFile } from '@/shell/media'
import { apiClient } from '@/utils/http'
import { isModerationBlock } from '@/utils/http/errors'
import { moderationMessages } from '@/utils/http/moderation'
import { showFailure } from '@/utils/showFailure'
import { siteConfig } from '@/utils/site'
import { uploadFile, type UploadHandler, type UploadKind } from '@/utils/upload'
import { passesAudit } from '@/utils/upload/service'

interface PageRoute {
  /** Stores a file the page's own way. What it has stored is checked here. */
  handler?: UploadHandler
  /** What the checks are called at the service. */
  scene: string
}

const tell = (title: string) => dialogs.toast({ title, duration: 3000 })

/** Stores and checks what the user has picked. What fails is told and left out. */
export function useUploading(route: () => PageRoute) {
  const isBusy = ref(false)
  /** Undefined while stored media are being checked. */
  const percent = ref<number>()
  const refusal = ref('')
  let refusalTimer: ReturnType<typeof setTimeout> | undefined
  onUnmounted(() => clearTimeout(refusalTimer))

  /** Covers the page until the work has ended. */
  function cover<Result>(work: () => Promise<Result>): Promise<Result> {
    isBusy.value = true
    return work().finally(() => (isBusy.value = false))
  }

  const storeImages = (files: PickedFile[]) =>
    cover(async () => {
      const urls: string[] = []
      for (const file of files) urls.push(await store(file, 'image'))
      return withoutRefused(urls.filter(Boolean))
    })

  const storeVideo = (file: PickedFile) =>
    cover(async () => {
      const url = await store(file, 'video')
      return url && (await isVideoAccepted(url)) ? [url] : []
    })

  async function store({ path, duration = 0, size }: PickedFile, kind: UploadKind): Promise<string> {
    const { handler } = route()
    let isOver = false
    const onProgress = (value: number) => {
      if (!isOver) percent.value = value
    }
    onProgress(0)
    try {
      const upload = handler
        ? handler(path, kind, kind === 'video' ? { duration, size } : undefined)
        : uploadFile(path, kind, { onProgress })
      return siteConfig.fullUrl(await inTime(upload, kind))
    } catch (error) {
      console.warn('[上传]', error)
      if (error instanceof Error && isModerationBlock(error)) tell(moderationMessages[kind])
      else showFailure(error, '上传失败，请稍后重试')
      return ''
    } finally {
      isOver = true
      forgetFile(path)
    }
  }

  /** The service looks at its own uploads by itself; the others are shown to it here. */
  async function withoutRefused(urls: string[]): Promise<string[]> {
    const { handler, scene } = route()
    if (!handler) return urls
    percent.value = undefined
    const verdicts = await cover(() =>
      Promise.all(urls.map((url) => passesAudit(url, scene || 'Upload.Image'))),
    )
    if (verdicts.includes(false)) showRefusal(moderationMessages.image)
    return urls.filter((_, index) => verdicts[index])
  }

  async function isVideoAccepted(url: string): Promise<boolean> {
    const { handler, scene } = route()
    if (!handler) return true
    percent.value = undefined
    try {
      await apiClient.preModerationCheck({ images: [url] }, scene || 'VkUploads.Video')
      return true
    } catch (error) {
      tell((error as Error).message || moderationMessages.video)
      return false
    }
  }

  function showRefusal(text: string) {
    refusal.value = text
    tell(text)
    clearTimeout(refusalTimer)
    refusalTimer = setTimeout(() => (refusal.value = ''), 5000)
  }

  return { isBusy, percent, refusal, storeImages, storeVideo, withoutRefused }
}

const limits: Record<UploadKind, number> = { image: 90_000, video: 300_000 }

/** Nobody waits longer for one file. What arrives later is ignored. */
function inTime(upload: Promise<string>, kind: UploadKind) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(reject, limits[kind], new Error('上传超时，请检查网络后重试'))
  })
  return Promise.race([upload, limit]).finally(() => clearTimeout(timer))
}
