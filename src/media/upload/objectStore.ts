/*
 * Stores a picked file in the object store and resolves to its address. The service's grant names
 * the place and the signed fields, the post sends the file with them, and the route's checks then
 * run on the stored address. A rejection at any step rejects the upload, and `send` decides
 * whether the service is tried instead.
 */
import { apiClient, ApiError } from '@/service/http'
import { net } from '@/shell/net'
import { asText, type Fields } from '@/utils/values'
import type { UploadKind, UploadOptions } from '.'
import type { StoreRoute } from './routes'
import { askForGrant, auditMedia } from './service'

/** Long clips take minutes on a phone's network. */
const longestUpload = 600_000

/** Posts a file to the object store with the service's permission, has it checked and resolves to its address. */
export async function uploadToObjectStore(
  path: string,
  kind: UploadKind,
  route: StoreRoute,
  { onProgress, signal }: UploadOptions,
) {
  const grant = await askForGrant(route.grantBy ?? 'post', storedName(path, kind, route.prefix), kind)
  const url = asText(grant.upload_url)
  const key = asText(grant.object_name)
  if (!url || !key) throw new ApiError('获取上传签名失败')

  // The grant is asked for without the signal, so a cancel during it is noticed here. A listener
  // added after the abort would not fire, and the file would still be posted.
  signal?.throwIfAborted()
  const post = net.upload({
    url,
    filePath: path,
    formData: formOf(grant, route),
    timeout: longestUpload,
    onProgress,
  })
  signal?.addEventListener('abort', post.abort)
  const { statusCode, data } = await post
  if (statusCode < 200 || statusCode > 299) {
    console.warn('[上传] 对象存储', statusCode, asText(data).slice(0, 200))
    // No `ApiError`, so `send` does not take it for a refusal and a route with `fallback` goes on.
    throw new Error('上传失败')
  }

  const address = asText(grant.access_url) || `${url.replace(/\/$/, '')}/${key}`
  if (route.audit) await auditMedia(address, kind, route.audit)
  if (route.precheck) await apiClient.preModerationCheck({ file_url: address }, route.precheck)
  return address
}

/** The store reads the fields in this order. */
const formOf = (grant: Fields, { publicRead }: StoreRoute): Fields => ({
  key: grant.object_name,
  ...(publicRead && { 'x-oss-object-acl': 'public-read' }),
  policy: grant.policy,
  OSSAccessKeyId: grant.access_key_id || grant.accessid,
  signature: grant.signature,
  success_action_status: '200',
})

/**
 * "海边.PNG" stays as it is without a prefix; with "wm" it becomes "wm_", the milliseconds and
 * ".png".
 */
function storedName(path: string, kind: UploadKind, prefix?: string) {
  const name = path.split('/').at(-1)!
  const ending = /\.(\w+)(\?.*)?$/.exec(name)?.[1]
  if (ending && !prefix) return name
  return `${prefix ?? kind}_${Date.now()}.${ending?.toLowerCase() ?? (kind === 'video' ? 'mp4' : 'jpg')}`
}
