import { fileOf } from './files'

const asShared = (file: File) => ({ files: [file] })

/** The phone has a sheet that sends pictures to other apps. */
export function canSharePictures(): boolean {
  const probe = new File([''], 'a.png', { type: 'image/png' })
  return Boolean(navigator.canShare?.(asShared(probe)))
}

/** Offers a local picture to the phone's other apps. A user who sends it nowhere has not failed. */
export async function sharePicture(path: string): Promise<void> {
  const file = fileOf(path)
  if (!file) throw new Error(`no local file ${path}`)
  await navigator.share(asShared(file)).catch((error: Error) => {
    if (error.name !== 'AbortError') throw error
  })
}
