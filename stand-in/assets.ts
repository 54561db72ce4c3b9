/*
 * Takes in media files and lists what an account has stored. Direct uploads and requests for an
 * upload signature both pass through placeFor, which settles kind, size limit and storage key from
 * the file name. A direct upload is then checked for size and marked words, kept in memory by
 * keepUpload and, unless hidden, put at the front of the account's assets, which Asset.List
 * filters and pages.
 */
import { randomBytes } from 'node:crypto'
import { extname } from 'node:path'
import { isMarked, isMarkedAddress, mediaRefusals } from './content'
import { keepUpload, typeOf } from './files'
import { grantUpload } from './objectStore'
import { asText, dateText, pageOf, refuse, type ServiceMethods } from './service'
import { newId } from './state'

const megabyte = 1024 * 1024
/**
 * In megabytes. A kind without an entry here is refused by placeFor.
 */
const largest: Record<string, number> = { image: 20, video: 200, audio: 50 }

/** The kind of a file and the place where it will be kept. */
function placeFor(name: string) {
  // A name ending in .mp4 has the type video/mp4 and so the kind video; an unknown ending gives
  // application, which has no limit.
  const [kind] = typeOf(name).split('/')
  const limit = largest[kind!]
  if (!limit || extname(name).toLowerCase() === '.svg') throw refuse(400, '不支持该文件格式，请更换后重试')
  // Cutting from the front keeps the file's ending. Letters and digits of every script stay, so
  // "my cat.png" becomes "my_cat.png".
  const plainName = name.replace(/[^\p{L}\p{N}._-]/gu, '_').slice(-80)
  return { kind: kind!, limit, key: `uploads/${randomBytes(6).toString('hex')}/${plainName}` }
}

const snapshot = '?x-oss-process=video/snapshot,t_1000,f_jpg,w_400'

export const assetMethods: ServiceMethods = {
  'Asset.Upload': async ({ account, body, site }) => {
    const { file } = body
    if (!(file instanceof File)) return refuse(400, '请选择要上传的文件')
    const { kind, limit, key } = placeFor(file.name)
    if (file.size > limit * megabyte) return refuse(400, `文件不能超过${limit}MB`)
    if (isMarked(file.name)) return refuse(2002, mediaRefusals[kind]!)

    keepUpload(`/${key}`, Buffer.from(await file.arrayBuffer()))
    const address = `${site}/${encodeURI(key)}`
    // A hidden upload is kept and gets its address, but never shows up in Asset.List.
    if (asText(body.is_hide) !== '1') {
      account.assets.unshift({
        id: newId(),
        file_url: address,
        thumb_url: kind === 'video' ? address + snapshot : address,
        file_type: kind,
        file_name: file.name,
        file_ext: extname(file.name).slice(1),
        file_size_text: `${(file.size / megabyte).toFixed(2)} MB`,
        created_at: dateText(Date.now()),
        folder: asText(body.folder),
      })
    }
    return { file_url: address, url: address, file_type: kind }
  },

  'Asset.getOssUploadSignature': ({ body, site }) => {
    const { key, limit } = placeFor(asText(body.filename))
    return grantUpload(site, key, limit * megabyte)
  },

  'Asset.auditRemoteMedia': ({ body }) =>
    isMarkedAddress(asText(body.file_url))
      ? refuse(2002, mediaRefusals[asText(body.file_type)] ?? '该内容不符合平台规则，请更换后重试')
      : {},

  'Asset.List': ({ account, body }) =>
    pageOf(
      account.assets
        .filter(({ file_type }) => !body.type || file_type === body.type)
        .filter(({ folder }) => !body.folder || folder === body.folder),
      body,
    ),
}
