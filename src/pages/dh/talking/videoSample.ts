import { megabyte } from '@/media/upload'
import { dialogs, type ModalOptions } from '@/shell/dialogs'
import type { PickedFile } from '@/shell/media'

const largest = 200 * megabyte

/** Why a video cannot become an avatar. What the phone does not tell passes; the service looks at it, too. */
export function refuseVideo({ size, duration }: PickedFile): string | false {
  if (duration && duration >= 120) return `视频时长 ${Math.round(duration)} 秒，请控制在 120 秒以内`
  if (duration && duration <= 2)
    return `视频时长过短（${Math.round(duration * 10) / 10} 秒），请上传 2 秒以上的视频`
  return size > largest && `文件大小 ${(size / megabyte).toFixed(1)}MB，超过最大限制 200MB`
}

/** Before a long upload, and before one that ends in a blurred video, the user decides. */
export async function agreesTo({ width, height, size }: PickedFile): Promise<boolean> {
  const isSmall = width && height && Math.min(width, height) < 640
  return (
    (!isSmall || (await asks(smallVideo(width, height)))) && (size <= 80 * megabyte || asks(longUpload(size)))
  )
}
const asks = async (question: ModalOptions) => (await dialogs.modal(question)).confirm

const smallVideo = (width: number, height: number): ModalOptions => ({
  title: '素材清晰度提示',
  content: [
    `当前视频为 ${width}x${height}，低于系统要求的 640 最低边长。`,
    '系统会自动放大处理，但放大不会提升清晰度，生成的视频可能偏模糊。',
    '建议改用 720p 及以上（如 720x1280、1080x1920）的竖屏视频，效果更佳。',
    '是否继续使用当前视频？',
  ].join('\n\n'),
  confirmText: '继续使用',
  cancelText: '去换视频',
})
const longUpload = (size: number): ModalOptions => ({
  title: '上传提示',
  content: `当前为高清原片（${Math.round(size / megabyte)}MB），上传需要一些时间，请保持页面打开并耐心等待。\n\n请不要中途退出，否则需要重新上传。`,
  confirmText: '开始上传',
  cancelText: '取消',
})
