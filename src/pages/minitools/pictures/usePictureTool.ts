import { computed, onUnmounted, reactive, shallowRef, watch } from 'vue'
import { markOf } from '@/media/upload/fileMark'
import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { drawing, type PictureFile, type Size } from '@/shell/drawing'
import { handleOf } from '@/shell/files'
import { uiKit } from '@/utils/uiKit'
import { type ToolRun, type ToolRunState, useToolRun } from '../frame/useToolRun'
import { forgetPhoto, type PickedImage, pickPhotos } from './photos'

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

interface PictureTool<Result> extends Omit<ToolRun<Result[]>, 'input' | 'make' | 'done'> {
  /** How many photos it needs and takes; one when not given. */
  least?: number
  most?: number
  /** Said when there are fewer. */
  missing?: string
  /** What the results depend on beside the photos. */
  settings?: () => unknown
  /** Makes the results; they are shown together, or not at all. */
  make: (photos: PickedImage[], signal: AbortSignal) => Promise<Result[]>
  /** Said of so many results. */
  done?: (count: number) => string
}

/** A tool that makes something of photos. Its results stand for the photos that it shows. */
export function usePictureTool<Result extends object = Made>({
  least = 1,
  most = 1,
  missing = '请先选择图片',
  checks,
  settings,
  make,
  done,
  ...texts
}: PictureTool<Result>) {
  const photos = shallowRef<PickedImage[]>([])
  function keepPhotos(next: PickedImage[]) {
    photos.value.filter((photo) => !next.includes(photo)).forEach(forgetPhoto)
    photos.value = next
  }
  onUnmounted(() => photos.value.forEach(forgetPhoto))

  async function add(others: PickedImage[]) {
    // The service looks at each photo, and must know whose it is.
    if (!useUserStore().hasLogin()) return openLogin()
    const room = most - others.length
    if (!room) return uiKit.toast(`最多 ${most} 张`)
    begin()
    const added = await pickPhotos(room)
    if (added.length) keepPhotos([...others, ...added])
  }
  const pickAnew = () => add([])
  const pick = () => add(most === 1 ? [] : photos.value)

  const { result, begin, hide, run } = useToolRun({
    ...texts,
    checks: () => [photos.value.length < least && missing, ...(checks?.() ?? [])],
    input: () => [photos.value.map(({ file }) => markOf(file)), settings?.()],
    make: (signal) => make(photos.value, signal),
    done: (results) => done?.(results.length),
  })
  watch(photos, hide)

  const results = computed(() => result.value ?? [])
  /** The results in view are of what stands on the page, or there is nothing else to work on. */
  const isDone = computed(() => results.value.length > 0 && (run.isCurrent || !photos.value.length))
  return {
    photos,
    keepPhotos,
    pick,
    results,
    run,
    tool: reactive({ photos, pickAnew, results, run, isDone }),
  }
}
/** What the page of a tool needs to know of it. */
export interface PictureToolState {
  photos: PickedImage[]
  pickAnew: () => void
  results: Made[]
  run: ToolRunState
  isDone: boolean
}
