import { apiClient, type ApiError, type ApiResult } from '@/service/http'
import { toError } from '@/service/http/reply'
import { isVideoUrl } from '@/utils/mediaUrl'
import { siteConfig } from '@/utils/site'
import { asRecord, asText, type Fields } from '@/utils/values'
import type { UploadKind, UploadOptions } from '.'

/** The service can refuse inside a successful reply, too. */
function payloadOf(result: ApiResult): Fields {
  if (result.code !== 200) throw toError(result, '上传失败')
  return result.data ?? {}
}

export async function uploadToService(
  filePath: string,
  { folder, form, onProgress, timeout, signal }: UploadOptions = {},
) {
  const result = await apiClient.upload('Asset.Upload', {
    filePath,
    formData: { ...(folder === undefined ? { is_hide: 1 } : folder ? { folder } : {}), ...form },
    silentModerationError: true,
    onProgress,
    timeout,
    signal,
  })
  const { file_url, url } = payloadOf(result)
  const address = asText(file_url) || asText(url)
  if (!address) throw new Error('上传失败')
  return siteConfig.fullUrl(address)
}

/** The permission to store one file. */
export async function askForGrant(grantBy: 'get' | 'post', filename: string, file_type: UploadKind) {
  return payloadOf(await apiClient[grantBy]('Asset.getOssUploadSignature', { filename, file_type }))
}

/** Has a file looked at; of a link nobody knows the kind. Rejects when it is refused, and when the audit itself fails. */
export async function auditMedia(file_url: string, file_type: UploadKind | undefined, scene: string) {
  payloadOf(await apiClient.post('Asset.auditRemoteMedia', { file_url, file_type, scene }))
}

/** Whether a stored image may be used. An audit that fails for another reason than the image does not stop the user. */
export async function passesAudit(url: string, scene: string): Promise<boolean> {
  if (isVideoUrl(url)) return true
  try {
    await auditMedia(url, 'image', scene)
    return true
  } catch (error) {
    const { __moderationBlocked, data } = error as ApiError
    const code = Number(asRecord(data).code)
    const isRefused = __moderationBlocked || [2002, 2003, 2006].includes(code)
    if (isRefused) console.warn('[审核] 图片未通过', url, code)
    return !isRefused
  }
}
