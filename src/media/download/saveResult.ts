import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { showProgress, withLoading } from '@/shell/dialogs/loading'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { asText } from '@/utils/values'
import { isAlbumClosed, offerLink, offerSettings } from './notSaved'
import { download, DownloadRefused, saveInTime } from './saveMedia'
import { saveMissing } from './saveMissing'

/**
 * Results of other platforms lie with hosts that may refuse to hand them over. The service can then take the file
 * over, and it comes from there.
 */
interface Saving {
  kind: 'image' | 'video'
  running: string
  done: string
  /** Milliseconds for one download. */
  timeout: number
  /** Why the file cannot be had at all. Without a reason, the service is asked for it. */
  isLost?: (error: unknown) => string | false
  /** The service could not take it over, and does not say why. */
  gone: string
  /** The service's own copy did not arrive. */
  notLoaded: (error: unknown) => string
  closedAlbum: ModalOptions
}

const isTimeout = (error: unknown) => error instanceof ShellFailure && error.errMsg.includes('timeout')
const isRefused = (error: unknown) => error instanceof DownloadRefused

const savings = {
  video: {
    kind: 'video',
    running: '正在下载...',
    done: '保存成功',
    timeout: 60_000,
    isLost: (error) => (isTimeout(error) ? '视频较大，下载超时' : isRefused(error) && '下载失败，请重试'),
    gone: '视频已被限制播放，无法保存，请重新解析后再试',
    notLoaded: (error) => (isRefused(error) ? '下载失败，请重试' : '下载失败，请检查网络'),
    closedAlbum: {
      title: '需要相册权限',
      content: '请在设置中允许访问相册，然后重试',
      confirmText: '去设置',
    },
  },
  cover: {
    kind: 'image',
    running: '正在保存...',
    done: '封面保存成功',
    timeout: 60_000,
    gone: '封面已失效，无法保存',
    notLoaded: () => '封面下载失败',
    closedAlbum: {
      title: '需要授权',
      content: '请在设置中开启保存到相册的权限',
      confirmText: '去设置',
    },
  },
  film: {
    kind: 'video',
    running: '正在下载...',
    done: '已保存到相册',
    timeout: 600_000,
    isLost: (error) => (isRefused(error) || isTimeout(error)) && '下载失败',
    gone: '下载失败',
    notLoaded: () => '下载失败',
    closedAlbum: {
      title: '需要相册权限',
      content: '保存失败，请检查相册权限',
      confirmText: '去设置',
    },
  },
} satisfies Record<string, Saving>

/** Its message is what the user reads. */
class NotSaved extends Error {}
class NotTakenOver extends Error {}

async function takeOver(url: string, type: Saving['kind'], gone: string): Promise<string> {
  const answer = await askRecord(
    'Generate.transferToOss',
    { url, type },
    { verb: 'post', timeout: 300_000 },
  ).catch((error: unknown) => {
    const reason = failureText(error, gone)
    throw reason ? new NotTakenOver(reason) : error
  })
  const address = asText(answer.url)
  if (!address) throw new NotTakenOver('视频已被限制播放，无法保存')
  return siteConfig.fullUrl(address)
}

async function load(url: string, saving: Saving, signal: AbortSignal): Promise<string> {
  const tell = (percent: number) => showProgress(signal, percent ? `${saving.running}${percent}%` : '')
  const from = (address: string) => download(address, signal, tell, saving.timeout)
  try {
    return await from(url)
  } catch (error) {
    signal.throwIfAborted()
    console.warn('[保存] 改由服务转存', url, error)
    const reason = saving.isLost?.(error)
    if (reason) throw new NotSaved(reason)
  }
  showProgress(signal, '正在转存...')
  const copy = await takeOver(url, saving.kind, saving.gone)
  showProgress(signal)
  return from(copy).catch((error) => {
    throw new NotSaved(saving.notLoaded(error))
  })
}

async function keep(path: string, url: string, { kind }: Saving, signal: AbortSignal) {
  showProgress(signal, '正在保存到相册...')
  const save = () => saveInTime(path, url, kind)
  await save().catch(async (error) => {
    if (wasCancelled(error) || isAlbumClosed(error)) throw error
    if (kind === 'video' && error instanceof ShellFailure && /format|type/i.test(error.errMsg))
      throw new NotSaved('视频格式不支持，请尝试其他视频')
    // Some albums take a file only the second time.
    await save()
  })
}

/** Saves a video or its cover, whatever its host says to it. `link` is the way out: the address of the video. */
export async function saveResult(url: string, what: keyof typeof savings, link: string) {
  const saving: Saving = savings[what]
  try {
    await withLoading(saving.running, async ({ signal }) =>
      keep(await load(url, saving, signal), url, saving, signal),
    )
    uiKit.toast(saving.done)
  } catch (error) {
    if (!wasCancelled(error)) await tellFailure(error, saving, link)
  }
}

async function tellFailure(error: unknown, { closedAlbum }: Saving, link: string) {
  console.warn('[保存]', error)
  if (error instanceof NotTakenOver)
    await dialogs.modal({
      title: '无法保存',
      content: error.message,
      showCancel: false,
      confirmText: '知道了',
    })
  else if (error instanceof ApiError) showFailure(error, '')
  else if (isAlbumClosed(error)) await offerSettings(closedAlbum)
  else {
    const reason = error instanceof NotSaved ? error.message : '保存失败，请重试'
    await offerLink(link, `${reason}，您可以复制视频链接后自行下载`)
  }
}

/** Saves the pictures of a set one after another, through the service, and says how many there are now. */
export async function saveSet(urls: string[]) {
  if (!urls.length) return uiKit.toast('没有可保存的图片')
  try {
    const { saved, total } = await withLoading('正在保存...', ({ signal }) =>
      saveMissing(urls, signal, async (url, index, total) => {
        showProgress(signal, `正在保存 ${index + 1}/${total}`)
        const copy = await takeOver(url, 'image', '')
        await saveInTime(await download(copy, signal, undefined, 30_000), copy, 'image')
      }),
    )
    uiKit.toast(saved ? `已保存 ${saved}/${total} 张` : '保存失败，请尝试预览图片后长按保存')
  } catch (error) {
    if (!wasCancelled(error)) throw error
  }
}
