import { dialogs } from './dialogs'
import { withLoading } from './dialogs/loading'
import { ShellFailure } from './failure'
import { fileOf, forgetFile, handleOf } from './files'

/** Pictures, clips and files of the phone. Cancelling rejects with a `ShellFailure` that `wasCancelled` knows. */
export interface PickedFile {
  /** Handle of the file; ends in its real name. */
  path: string
  name: string
  type: string
  size: number
  /** Pixels, of pictures and clips. */
  width?: number
  height?: number
  /** Seconds, of clips and sounds. */
  duration?: number
}

export type PickSource = 'album' | 'camera'

/** Why a picked file cannot be taken, in the page's words; nothing when it can. The user reads it and can pick again. */
export type Refuse = (file: PickedFile) => string | false | undefined

export interface ShellMedia {
  pickImages(options?: { count?: number; source?: PickSource }): Promise<PickedFile[]>
  pickVideo(options?: { source?: PickSource; refuse?: Refuse }): Promise<PickedFile>
  /** The phone's photos, the newest first, where the app may list them itself. */
  listPhotos?(): Promise<string[]>
  /** `extensions` without dots, such as "mp3". */
  pickFile(options: { extensions: readonly string[]; refuse?: Refuse }): Promise<PickedFile>
  /** Length in seconds of a clip or sound, given by handle or address. */
  clipSeconds(path: string): Promise<number>
  /** Pixels of a picture, given by handle or address. */
  imageSize(path: string): Promise<{ width: number; height: number }>
  /** Saves a local file: into the album on a phone ("auth deny" when it is closed to the app), as a download here. */
  saveFile(path: string, name?: string): Promise<void>
}

export const media: ShellMedia = {
  async pickImages({ count = 9, source } = {}) {
    const files = await pick('pickImages', { accept: 'image/*', multiple: count > 1, source })
    if (files.length > count)
      dialogs.toast({ title: `最多选择${count}张，已保留前${count}张`, duration: 2500 })
    return Promise.all(files.slice(0, count).map(measured))
  },

  async pickVideo({ source, refuse } = {}) {
    const [file] = await pick('pickVideo', { accept: 'video/*', source })
    return accepted(await measured(file!), refuse)
  },

  async pickFile({ extensions, refuse }) {
    const endings = extensions.map((extension) => `.${extension.toLowerCase()}`)
    const [file] = await pick('pickFile', { accept: endings.join() })
    // Pickers let the user switch to all files.
    const isOther = ({ name }: PickedFile) => !endings.some((ending) => plainName(name).endsWith(ending))
    return accepted(
      await measured(file!),
      (picked) => refuse?.(picked) || (isOther(picked) && `请选择 ${extensions.join('、')} 格式的文件`),
    )
  },

  async clipSeconds(path) {
    const { duration } = await loadClip(path)
    return duration
  },

  imageSize: loadImage,

  async saveFile(path, name) {
    const file = fileOf(path)
    if (!file) throw new ShellFailure('saveFile', 'file not found')
    const link = document.createElement('a')
    link.href = path
    link.download = name ?? file.name
    link.click()
  },
}

/** Some apps hand out a file under the address that it came from, with a query. */
const plainName = (name: string) => name.split(/[?#]/, 1)[0]!.toLowerCase()

/** Opens the browser's picker; resolves to one file at least. */
function pick(operation: string, options: { accept: string; multiple?: boolean; source?: PickSource }) {
  const input = document.createElement('input')
  const listening = new AbortController()
  const { signal } = listening
  input.type = 'file'
  input.accept = options.accept
  input.multiple = options.multiple ?? false
  input.hidden = true
  if (options.source === 'camera') input.setAttribute('capture', 'environment')

  return new Promise<File[]>((resolve, reject) => {
    const cancel = () => reject(new ShellFailure(operation, 'cancel'))
    input.addEventListener('change', () => (input.files?.length ? resolve([...input.files]) : cancel()), {
      signal,
    })
    input.addEventListener('cancel', cancel, { signal })
    // Older browsers do not tell of a cancel, nor that the window has its focus back. The page cannot be touched
    // beneath the picker, so the next touch shows that no choice will come. A double tap is none.
    setTimeout(() => window.addEventListener('pointerdown', cancel, { signal }), 1000)
    // Some browsers forget an input that stands in no page.
    document.body.append(input)
    input.click()
  }).finally(() => {
    listening.abort()
    input.remove()
  })
}

function accepted(file: PickedFile, refuse?: Refuse) {
  const reason = refuse?.(file)
  if (!reason) return file
  forgetFile(file.path)
  dialogs.toast({ title: reason, duration: 3000 })
  throw new ShellFailure('pick', 'cancel')
}

/** A file that the browser cannot read keeps its measures empty; the service may still know it. */
async function measured(file: File): Promise<PickedFile> {
  const path = handleOf(file)
  const measures = await measure(file.type, path).catch(() => undefined)
  return { path, name: file.name, type: file.type, size: file.size, ...measures }
}

async function measure(type: string, path: string) {
  if (type.startsWith('image/')) return loadImage(path)
  if (type.startsWith('video/')) return withLoading('正在读取视频...', () => loadClip(path))
  if (type.startsWith('audio/')) return { duration: (await loadClip(path)).duration }
  return undefined
}

function loadImage(path: string) {
  return new Promise<{ width: number; height: number }>((resolve, reject) => {
    const image = new Image()
    image.onload = () => resolve({ width: image.naturalWidth, height: image.naturalHeight })
    image.onerror = reject
    image.src = path
  })
}

async function loadClip(path: string) {
  const clip = document.createElement('video')
  let timer
  try {
    await new Promise<void>((resolve, reject) => {
      const look = () => {
        if (Number.isFinite(clip.duration)) resolve()
        // A recording tells its length only once its end has been looked for.
        else if (clip.duration === Infinity) clip.currentTime = 1e9
      }
      const giveUp = () => reject(new ShellFailure('clipSeconds', 'not readable'))
      clip.onloadedmetadata = look
      clip.ondurationchange = look
      clip.onerror = giveUp
      timer = setTimeout(giveUp, 15000)
      clip.preload = 'metadata'
      clip.src = path
      // Without this, iPhones read nothing before the clip is played.
      clip.load()
    })
    return { width: clip.videoWidth, height: clip.videoHeight, duration: clip.duration }
  } finally {
    clearTimeout(timer)
    // Browsers keep only so many players at a time.
    clip.removeAttribute('src')
    clip.load()
  }
}
