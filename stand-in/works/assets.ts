/*
 * Keeps an account's uploaded files and sorts them into folders. `placeFor` decides for both ways
 * of uploading what is accepted, how large it may be and under which key it is kept:
 * `Asset.Upload` stores the bytes itself, while the signature call only passes the key and limit
 * to `grantUpload`. Folders are plain names in `account.folders`, and each asset repeats the name
 * of its own, so a rename or removal has to change both. An empty folder name means that a file
 * stands outside them.
 */
import { randomBytes } from 'node:crypto'
import { extname } from 'node:path'
import { isMarked, isMarkedAddress, mediaRefusals } from '../content'
import { keepUpload, typeOf } from '../files'
import { grantUpload } from '../objectStore'
import { asText, dateText, pageOf, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { type Asset, newId } from '../state'

type Fields = Record<string, unknown>

const megabyte = 1024 * 1024
/**
 * Limits in megabytes. They are also the list of accepted kinds: `placeFor` refuses a kind without
 * an entry.
 */
const largest: Record<string, number> = { image: 20, video: 200, audio: 50 }

/** The kind of a file and the place where it will be kept. */
function placeFor(name: string) {
  const [kind] = typeOf(name).split('/')
  const limit = largest[kind!]
  // SVG has the standard type image/svg+xml, so its kind alone would not keep it out. The
  // extension is compared in lower case, which catches .SVG too.
  if (!limit || extname(name).toLowerCase() === '.svg') throw refuse(400, '不支持该文件格式，请更换后重试')
  // Slashes and spaces become underscores, so the name stays one path segment: "my cat/1.png"
  // gives "my_cat_1.png". Cutting from the front keeps the extension of a long name.
  const plainName = name.replace(/[^\p{L}\p{N}._-]/gu, '_').slice(-80)
  // Six random bytes make a directory of 12 hex digits, which keeps files of the same name apart.
  return { kind: kind!, limit, key: `uploads/${randomBytes(6).toString('hex')}/${plainName}` }
}

/**
 * Added to a video's address to ask for a still picture, which serves as its thumbnail.
 */
const snapshot = '?x-oss-process=video/snapshot,t_1000,f_jpg,w_400'

const inKind = (body: Fields) => (asset: Asset) => !body.type || asset.file_type === body.type

/** The files that a request names: as JSON text of their ids, or one by its own. */
function wantedBy({ account, body }: SignedInCall) {
  // Ids are compared as text, so '[3,"4"]' finds the assets 3 and 4. Text that is not JSON makes
  // `JSON.parse` throw.
  const ids = body.ids === undefined ? [body.id] : (JSON.parse(asText(body.ids)) as unknown[])
  return account.assets.filter(({ id }) => ids.some((wanted) => asText(wanted) === String(id)))
}

/**
 * Serves both the single and the batch call. Ids that match nothing are passed over as long as one
 * asset is found.
 */
function remove(call: SignedInCall) {
  const wanted = wantedBy(call)
  if (!wanted.length) return refuse(404, '素材不存在')
  call.account.assets = call.account.assets.filter((asset) => !wanted.includes(asset))
  return {}
}

/**
 * Checks a name and returns it, or throws. Callers use it as an argument, so a refused name stops
 * them before anything has changed.
 */
function newFolder({ account }: SignedInCall, name: string) {
  if (!name) throw refuse(400, '请输入分组名称')
  if (account.folders.includes(name)) throw refuse(400, '该分组已存在')
  return name
}

/** Gives a folder another name, or none: its files then stand outside every folder. */
function changeFolder({ account }: SignedInCall, from: string, to: string) {
  const place = account.folders.indexOf(from)
  if (place < 0) throw refuse(404, '分组不存在')
  // The new name takes the old one's place in the order: renaming b to d turns a, b, c into a, d,
  // c. An empty name spreads to nothing and leaves a, c.
  account.folders.splice(place, 1, ...(to ? [to] : []))
  for (const asset of account.assets) if (asset.folder === from) asset.folder = to
  return {}
}

export const assetMethods: ServiceMethods = {
  'Asset.Upload': async ({ account, body, site }) => {
    const { file } = body
    if (!(file instanceof File)) return refuse(400, '请选择要上传的文件')
    const { kind, limit, key } = placeFor(file.name)
    // Size and name are checked before `keepUpload`, so a refused file leaves nothing behind.
    if (file.size > limit * megabyte) return refuse(400, `文件不能超过${limit}MB`)
    if (isMarked(file.name)) return refuse(2002, mediaRefusals[kind]!)

    keepUpload(`/${key}`, Buffer.from(await file.arrayBuffer()))
    // The key may hold letters outside ASCII, which `encodeURI` escapes while it leaves the
    // slashes alone.
    const address = `${site}/${encodeURI(key)}`
    // With `is_hide` 1 the file is kept and its address returned, but it does not enter the asset
    // list.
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
    // Only the name is known at this point, so the size limit travels with the grant.
    const { key, limit } = placeFor(asText(body.filename))
    return grantUpload(site, key, limit * megabyte)
  },

  'Asset.auditRemoteMedia': ({ body }) =>
    isMarkedAddress(asText(body.file_url))
      ? refuse(2002, mediaRefusals[asText(body.file_type)] ?? '该内容不符合平台规则，请更换后重试')
      : {},

  'Asset.List': ({ account, body }) =>
    pageOf(
      account.assets.filter(inKind(body)).filter(({ folder }) => !body.folder || folder === body.folder),
      body,
    ),

  'Asset.Folders': ({ account, body }) => {
    // The counts cover just the kind asked for. The first entry also counts files outside the
    // folders, so it can exceed the sum of the others.
    const assets = account.assets.filter(inKind(body))
    const all = { name: '', display_name: '全部', count: assets.length }
    const named = account.folders.map((name) => ({
      name,
      display_name: name,
      count: assets.filter(({ folder }) => folder === name).length,
    }))
    return { folders: [all, ...named] }
  },
  'Asset.CreateFolder': (call) => {
    call.account.folders.push(newFolder(call, asText(call.body.name)))
    return {}
  },
  'Asset.RenameFolder': (call) => {
    const [from, to] = [asText(call.body.old_name), asText(call.body.new_name)]
    // An unchanged name must be answered first, because `newFolder` would refuse it as already
    // taken.
    return from === to ? {} : changeFolder(call, from, newFolder(call, to))
  },
  'Asset.DeleteFolder': (call) => changeFolder(call, asText(call.body.name), ''),
  'Asset.MoveToFolder': (call) => {
    const folder = asText(call.body.folder)
    // An empty name skips this check and takes the files out of their folder.
    if (folder && !call.account.folders.includes(folder)) return refuse(404, '分组不存在')
    for (const asset of wantedBy(call)) asset.folder = folder
    return {}
  },
  'Asset.Delete': remove,
  'Asset.BatchDelete': remove,
}
