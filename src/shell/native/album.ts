import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Media } from '@capacitor-community/media'
import { ShellFailure } from '../failure'
import { fileOf } from '../files'
import { base64Of } from './base64'

/** Divisible by three, so that the pieces' texts join without a gap. */
const pieceSize = 3 * 1024 * 1024

async function write(file: Blob, place: { path: string; directory: Directory }) {
  await Filesystem.writeFile({ ...place, data: await base64Of(file.slice(0, pieceSize)), recursive: true })
  for (let start = pieceSize; start < file.size; start += pieceSize)
    await Filesystem.appendFile({ ...place, data: await base64Of(file.slice(start, start + pieceSize)) })
}

/**
 * Android has no album for everything, so the app's pictures go into one of its own. The plug-in would lay it where
 * Android deletes it together with the app.
 */
async function ownAlbum(): Promise<string | undefined> {
  if (Capacitor.getPlatform() === 'ios') return undefined
  const path = `Pictures/${import.meta.env.VITE_APP_NAME.replace(/[\\/:*?"<>|]/g, '')}`
  await Filesystem.mkdir({ path, directory: Directory.ExternalStorage, recursive: true }).catch((error) => {
    if (!/exists/.test(error.message)) throw error
  })
  const [storage] = (await Media.getAlbumsPath()).path.split('Android/media/')
  return `${storage}${path}`
}

/** Pictures and videos go into the album, anything else to the user's documents. */
export async function saveFile(path: string, name?: string): Promise<void> {
  const file = fileOf(path)
  if (!file) throw new ShellFailure('saveFile', 'file not found')
  const fullName = name ?? file.name
  const [, title = '', ending = ''] = /^(.*?)(\.\w+)?$/s.exec(fullName) ?? []
  const isVideo = /^\.(mp4|mov|m4v|webm|3gp|mkv|avi)$/i.test(ending)
  const isPicture = /^\.(jpe?g|png|webp|gif|heic|bmp)$/i.test(ending)
  try {
    if (!isVideo && !isPicture) return await write(file, { path: fullName, directory: Directory.Documents })

    const copy = { path: `save-${Date.now()}${ending}`, directory: Directory.Cache }
    try {
      await write(file, copy)
      const { uri } = await Filesystem.getUri(copy)
      const photo = { path: uri, fileName: title, albumIdentifier: await ownAlbum() }
      await (isVideo ? Media.saveVideo(photo) : Media.savePhoto(photo))
    } finally {
      await Filesystem.deleteFile(copy).catch(() => undefined)
    }
  } catch (error) {
    const { message, code } = error as { message: string; code?: string }
    throw new ShellFailure('saveFile', code === 'accessDenied' ? 'auth deny' : message, code)
  }
}
