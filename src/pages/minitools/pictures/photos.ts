import { showPickFailure } from '@/media/pick/pickFailure'
import { uploadFile } from '@/media/upload'
import { failureText } from '@/service/showFailure'
import { showProgress, withLoading } from '@/shell/dialogs/loading'
import { drawing } from '@/shell/drawing'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { fileOf, forgetFile, handleOf } from '@/shell/files'
import { media, type PickedFile } from '@/shell/media'
import { uiKit } from '@/utils/uiKit'
import { fitted } from './sizes'

/** A photo that the service has looked at. */
export interface PickedImage {
  /** As the phone keeps it. Decoded it can take 200 MB, so pages never show it. */
  file: File
  /** Its pixels. */
  width: number
  height: number
  /** The small copy that pages show, and its handle, which ends with the page. */
  small: File
  preview: string
}

export const forgetPhoto = ({ preview }: PickedImage) => forgetFile(preview)

/** Lets the user pick photos. Resolves to those that may be used, and tells of the others. */
export async function pickPhotos(count: number): Promise<PickedImage[]> {
  try {
    const picked = (await media.pickImages({ count })).map(takeFile)
    return await withLoading('上传中', ({ signal }) => moderateToolImages(picked, count > 1, signal))
  } catch (error) {
    if (!wasCancelled(error)) showPickFailure(error, 'image')
    return []
  }
}

/** The page needs no handle of a file that it never shows. */
function takeFile({ path, width = 0, height = 0 }: PickedFile) {
  const file = fileOf(path)!
  forgetFile(path)
  return { file, width, height }
}
type Picked = ReturnType<typeof takeFile>

/** Three at a time are on their way to the service. */
async function moderateToolImages(
  picked: Picked[],
  isBatch: boolean,
  signal: AbortSignal,
): Promise<PickedImage[]> {
  const photos: PickedImage[] = []
  const refusals: unknown[] = []
  let looked = 0
  const tellProgress = () => isBatch && showProgress(signal, `上传中 ${++looked}/${picked.length}`)
  for (let start = 0; start < picked.length && !signal.aborted; start += 3) {
    const group = picked.slice(start, start + 3).map((file) => admitImage(file, signal).finally(tellProgress))
    for (const answer of await Promise.allSettled(group)) {
      if (answer.status === 'fulfilled') photos.push(answer.value)
      else refusals.push(answer.reason)
    }
  }
  if (signal.aborted) photos.splice(0).forEach(forgetPhoto)
  else tellRefusals(refusals, isBatch)
  return photos
}

async function admitImage({ file, width, height }: Picked, signal: AbortSignal): Promise<PickedImage> {
  if (!width || !height) throw new ShellFailure('drawing', 'not a picture')

  const whole = { photos: [{ file }], background: '#FFFFFF', type: 'image/jpeg' as const }
  const [preview, copy] = await drawing.files([
    { ...whole, ...fitted({ width, height }, 960), quality: 0.85 },
    { ...whole, ...fitted({ width, height }, 2000), quality: 0.55 },
  ])
  const name = `${file.name.replace(/\.\w+$/, '')}.jpg`
  const sent = handleOf(new File([copy!], name, { type: copy!.type }))
  try {
    await uploadFile(sent, 'image', { signal })
  } finally {
    forgetFile(sent)
  }
  const small = new File([preview!], name, { type: preview!.type })
  return { file, width, height, small, preview: handleOf(small) }
}

function tellRefusals(refusals: unknown[], isBatch: boolean) {
  for (const refusal of refusals) console.warn('[图片] 未添加', refusal)
  // Whoever has to sign in first reads that on the page for it.
  const count = refusals.filter((refusal) => failureText(refusal, '添加失败')).length
  if (count) uiKit.toast(`${isBatch ? `${count} 张` : ''}图片添加失败，请更换图片重试`)
}
