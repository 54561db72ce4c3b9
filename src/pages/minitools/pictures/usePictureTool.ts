import { onMounted, onUnmounted, shallowRef, watch } from 'vue'
import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { drawing, type PictureFile, type Size } from '@/shell/drawing'
import { forgetFile, handleOf } from '@/shell/files'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { type ToolRun, useToolRun } from '../frame/useToolRun'
import { forgetPhoto, type PickedImage, pickPhotos } from './photos'
import { savedResults } from './savedResults'

/** A picture that a tool has made. */
export interface Made extends Size {
  /** Handle of the file. */
  url: string
  /** Bytes. */
  bytes: number
}

export async function makePictures(pictures: PictureFile[]): Promise<Made[]> {
  const files = await drawing.files(pictures)
  return files.map((file, index) => {
    const { width, height, type } = pictures[index]!
    const name = type === 'image/png' ? 'picture.png' : 'picture.jpg'
    return { url: handleOf(new File([file], name, { type })), bytes: file.size, width, height }
  })
}

/** A list that stands for files: those of an item are freed as soon as it drops out, and with the page. */
export function useKept<Item>(free: (item: Item) => void) {
  const items = shallowRef<Item[]>([])
  let isLeft = false

  function keep(next: Item[]) {
    const kept = isLeft ? [] : next
    for (const item of new Set([...items.value, ...next])) if (!kept.includes(item)) free(item)
    items.value = kept
  }
  onUnmounted(() => {
    isLeft = true
    keep([])
  })
  return [items, keep] as const
}

export const forgetMade = (made: object) => 'url' in made && forgetFile(String(made.url))

interface PictureTool<Result> extends Omit<ToolRun, 'run'> {
  /** How many photos it needs and takes; one when not given. */
  least?: number
  most?: number
  /** Said when there are fewer. */
  missing?: string
  /** Makes the results; they are shown together, or not at all. */
  make: (photos: PickedImage[], signal: AbortSignal) => Promise<Result[]>
  /** Said of so many results; nothing when it is empty. */
  done: (count: number) => string
}

/** A tool that makes something of photos. Its results stand for the photos that it shows. */
export function usePictureTool<Result extends object = Made>({
  least = 1,
  most = 1,
  missing = '请先选择图片',
  checks,
  make,
  done,
  ...texts
}: PictureTool<Result>) {
  const [photos, keepPhotos] = useKept(forgetPhoto)
  const [results, keepResults] = useKept<Result>(forgetMade)
  watch(photos, () => keepResults([]))

  const saved = savedResults<Result>(texts.tool.toolId)
  watch(results, (made) => (made.length ? saved.write(made) : saved.drop()))
  onMounted(async () => {
    const made = await saved.read()
    if (photos.value.length || results.value.length) made.forEach(forgetMade)
    else if (made.length) keepResults(made)
  })
  onUnmounted(saved.drop)

  async function pick() {
    // The service looks at each photo, and must know whose it is.
    if (!useUserStore().hasLogin()) return openLogin()
    const room = most === 1 ? 1 : most - photos.value.length
    if (!room) return uiKit.toast(`最多 ${most} 张`)
    const added = await pickPhotos(room)
    if (added.length) keepPhotos(most === 1 ? added : [...photos.value, ...added])
  }

  const run = useToolRun({
    ...texts,
    checks: () => [photos.value.length < least && missing, ...(checks?.() ?? [])],
    async run(signal) {
      keepResults([])
      const made = await make(photos.value, signal)
      keepResults(made)
      // They are drawn before the cover lifts: both at once would hold the page up.
      await pause(50)
      const words = done(made.length)
      // Whoever has left meanwhile has no use for it.
      if (words && results.value === made) uiKit.toast(words)
    },
  })
  return { photos, keepPhotos, pick, results, run }
}
