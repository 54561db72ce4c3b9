import { megabyte, storeKept, type UploadOptions } from '@/media/upload'
import { ApiError } from '@/service/http'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import type { PickedFile } from '@/shell/media'
import type { ChatAttachment } from './round'

/**
 * Stores a picture for a question. The same file is stored once. `showFailure` tells why it has failed.
 */
export async function uploadPicture(
  { path, size }: PickedFile,
  options: Pick<UploadOptions, 'onProgress' | 'signal'> = {},
): Promise<ChatAttachment> {
  if (size > 30 * megabyte) throw new ApiError('图片不能超过 30MB，请压缩后重试')
  try {
    return { type: 'image', url: await storeKept(path, 'image', options) }
  } catch (error) {
    if (error instanceof ShellFailure && !wasCancelled(error)) throw new ApiError('上传失败，请检查网络')
    throw error
  }
}
