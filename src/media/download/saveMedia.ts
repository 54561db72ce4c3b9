import { fileOf, forgetFile } from '@/shell/files'
import { media } from '@/shell/media'
import { net } from '@/shell/net'
import { endingOf, type mediaKind } from '@/utils/mediaUrl'

export type DownloadKind = ReturnType<typeof mediaKind>

/** The server answered, but without the file. */
export class DownloadRefused extends Error {
  constructor(readonly statusCode: number) {
    super(`HTTP ${statusCode}`)
  }
}

/** Some servers call an error page, or nothing at all, a success. Media begin with bytes that stand in no text. */
async function holdsMedia(handle: string) {
  const file = fileOf(handle)
  if (!file || /^(image|video|audio)\//.test(file.type)) return file?.size !== 0
  const beginning = new Uint8Array(await file.slice(0, 64).arrayBuffer())
  return beginning.some((byte) => byte < 9 || byte === 255)
}

/** Resolves to the handle of the file; rejects once the signal is aborted. */
export async function download(
  url: string,
  signal: AbortSignal,
  onProgress?: (percent: number) => void,
  // A long video takes minutes on a slow network; the user can end it at any time.
  timeout = 600_000,
) {
  const transfer = net.download({ url, timeout, onProgress })
  signal.addEventListener('abort', () => transfer.abort())
  const { statusCode, filePath } = await transfer
  // Some browsers read a file only some time after it was saved.
  setTimeout(forgetFile, 60_000, filePath)
  signal.throwIfAborted()
  if (statusCode !== 200 || !(await holdsMedia(filePath))) throw new DownloadRefused(statusCode)
  return filePath
}

const usualEndings = { image: 'jpg', video: 'mp4', audio: 'mp3' }

/** Albums and players go by the ending; ".bin" tells them as little as none. */
export function save(path: string, url: string, kind: DownloadKind, name = 'vesk') {
  const ending = endingOf(url).replace(/^bin$/, '') || usualEndings[kind]
  return media.saveFile(path, `${name}_${Date.now()}.${ending}`)
}

/** Some albums never answer; others take a while for a long video. */
export async function saveInTime(...file: Parameters<typeof save>) {
  const patience = 20_000 + (fileOf(file[0])?.size ?? 0) / 1000
  let timer: ReturnType<typeof setTimeout> | undefined
  const silence = new Promise((_, reject) => (timer = setTimeout(reject, patience, new Error('No answer'))))
  await Promise.race([save(...file), silence]).finally(() => clearTimeout(timer))
}

/** A video that the album refuses may still be taken from another form of its address. */
export async function saveOrRetry(path: string, url: string, kind: DownloadKind, signal: AbortSignal) {
  const forms = kind === 'video' ? [url.split('?', 1)[0]!, url.replace(/^https:/, 'http:')] : []
  const others = forms.filter((form) => form !== url)
  for (const copy of [() => path, ...others.map((form) => () => download(form, signal))]) {
    try {
      return await saveInTime(await copy(), url, kind)
    } catch (error) {
      signal.throwIfAborted()
      console.warn('[下载]', error)
    }
  }
  throw new Error('Not saved')
}
