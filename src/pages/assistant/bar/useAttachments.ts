/*
 * Lets the user add pictures to a chat question from the album or the camera, within a limit on
 * number and size. The chosen files are stored first, and their addresses are then pushed onto the
 * caller's own list.
 */
import { showPickFailure } from '@/media/pick/pickFailure'
import { useUploading } from '@/media/pick/useUploading'
import { dialogs } from '@/shell/dialogs'
import { media } from '@/shell/media'
import { uiKit } from '@/utils/uiKit'
import type { ChatAttachment } from '../chat/round'

const most = 4
/**
 * In bytes: 30 × 1024 × 1024, the 30MB that the toast names.
 */
const largest = 31_457_280

/** Pictures for the next question. Each is stored as soon as it is picked. */
export function useAttachments(attachments: () => ChatAttachment[]) {
  const uploading = useUploading()

  async function add() {
    // With 3 attached there is room for 1, which becomes the most that the album may return.
    const room = most - attachments().length
    if (room <= 0) return uiKit.toast(`最多${most}个`)
    const album = { text: '相册图片', icon: 'ri-image-line' }
    const camera = { text: '拍照', icon: 'ri-camera-line' }
    const choice = await dialogs.actionSheet({ items: [album, camera] })
    if (choice < 0) return
    try {
      const source = choice === 0 ? 'album' : 'camera'
      const files = await media.pickImages({ count: choice === 0 ? room : 1, source })
      // Pictures that are too large are left out with a toast, and the others still go on.
      const fitting = files.filter(({ size }) => size <= largest)
      if (fitting.length < files.length) uiKit.toast('图片不能超过 30MB，请压缩后重试')
      const stored = await uploading.store(fitting, 'image')
      // The getter is asked again after the waiting and its array is changed in place, so it must
      // return the live list, not a copy.
      attachments().push(...stored.map(({ url }) => ({ type: 'image' as const, url })))
    } catch (error) {
      showPickFailure(error, 'image')
    }
  }
  return { ...uploading, add }
}
