import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { showProgress, withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { fileOf, isLocalFile } from '@/shell/files'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { isAlbumClosed, offerSettings, tellResult } from './notSaved'
import { download, type DownloadKind, DownloadRefused, saveInTime } from './saveMedia'
import { saveMissing } from './saveMissing'

/** What the user reads meanwhile and at the end. */
const usualWords = {
  running: '保存中...',
  done: '保存成功',
  /** The connection broke. */
  notLoaded: '下载失败',
  /** The server has no such picture. */
  notFound: '下载失败',
  notSaved: '保存失败' as string | ((reason: string) => string),
  /** Asks whether to open the phone's settings, where the album can be opened to the app. */
  closedAlbum: {
    title: '需要授权',
    content: '请授权访问相册以保存图片',
    confirmText: '去设置',
  } as ModalOptions,
  /** The file is called this and the time. */
  name: 'vesk',
}
export type SavingWords = Partial<typeof usualWords>

/**
 * Saves one picture or video, given by address or as a local file, in the phone's album, and tells how it went.
 * Resolves to whether it is there. `vk-download` is for long downloads and for many files.
 */
export async function saveToAlbum(
  url: string,
  own: SavingWords = {},
  kind: DownloadKind = 'image',
): Promise<boolean> {
  const words = { ...usualWords, ...own }
  let isLoaded = isLocalFile(url)
  try {
    await withLoading(words.running, async ({ signal }) => {
      const path = isLoaded ? url : await download(url, signal)
      isLoaded = true
      await saveInTime(path, fileOf(url)?.name ?? url, kind, words.name)
    })
    uiKit.toast(words.done, 'success')
    return true
  } catch (error) {
    if (!wasCancelled(error)) await tellFailure(error, isLoaded, words)
    return false
  }
}

async function tellFailure(error: unknown, isLoaded: boolean, words: typeof usualWords) {
  console.warn('[保存]', error)
  const reason = String(error)
  if (isLoaded && isAlbumClosed(error)) return offerSettings(words.closedAlbum)
  const { notSaved, notLoaded, notFound } = words
  const notKept = typeof notSaved === 'function' ? notSaved(reason) : notSaved
  const title = isLoaded ? notKept : error instanceof DownloadRefused ? notFound : notLoaded
  dialogs.toast({ title, duration: 2500 })
}

/** Saves pictures that were made on the phone, one after another, and tells how many are there. */
export async function savePictures(files: string[], { running, done }: { running: string; done: string }) {
  try {
    const { saved, total, isClosed } = await withLoading(running, ({ signal }) =>
      saveMissing(files, signal, async (file, index, total) => {
        showProgress(signal, `${running} ${index + 1}/${total}`)
        await saveInTime(file, fileOf(file)?.name ?? '', 'image')
        // Albums and browsers drop what comes too fast.
        await pause(200)
      }),
    )
    tellResult(saved, total, isClosed, 'image', done)
  } catch (error) {
    if (!wasCancelled(error)) throw error
  }
}
