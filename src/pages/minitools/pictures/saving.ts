/*
 * Passes the handles of finished pictures to the phone's album, one alone or a whole list, with
 * the words shown while saving runs and after it.
 */
import { savePictures, saveToAlbum } from '@/media/download/saveToAlbum'
import type { Made } from './usePictureTool'

export const saveImageToAlbum = ({ url }: Made) =>
  saveToAlbum(url, {
    running: '保存中',
    done: '已保存到相册',
    notSaved: '保存失败，请重试',
    closedAlbum: {
      title: '需要相册权限',
      content: '保存图片需要您授权访问相册，请在设置中开启后重试',
      confirmText: '去设置',
    },
  })

export const saveAllToAlbum = (made: Made[]) =>
  savePictures(
    made.map(({ url }) => url),
    { running: '保存中', done: '保存完成，请到相册查看' },
  )
