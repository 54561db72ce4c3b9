/*
 * Runs the upload functions against a mocked `net.upload` and a served API, and checks what is
 * sent, in which order, and what the caller gets back. `beforeEach` answers the grant and the
 * checks with success, `takeFiles` answers the posts of files, and a test that needs a refusal
 * serves other replies before it uploads. The cases go from the routes of the object store to
 * files kept for a submit, and end with the audit of stored images.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { http, refuse, sentMethods, sentRequests, serve, success } from '@/service/http/testing'
import { failureText } from '@/service/showFailure'
import { covers, withLoading } from '@/shell/dialogs/loading'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { handleOf } from '@/shell/files'
import { net, type ShellReply, type ShellUpload } from '@/shell/net'
import { siteConfig } from '@/utils/site'
import { storeKept, storeRoutes, uploadFile } from '.'
import { storeClip } from './clips'
import { passesAudit } from './service'

/**
 * It has no `access_url`, so the address must be joined from `upload_url` and `object_name`. The
 * id comes as `accessid`, the second name that `formOf` looks for.
 */
const grant = {
  upload_url: 'https://store.test/',
  object_name: 'uploads/a.png',
  policy: 'p',
  accessid: 'id',
  signature: 's',
}
const inStore = 'https://store.test/uploads/a.png'
/**
 * The ending in capitals shows whether a name was kept (".PNG") or made anew with a prefix
 * (".png").
 */
const picked = () => handleOf(new File(['x'], '海边.PNG'))
const isGrant = (method: string) => method.toLowerCase() === 'asset.getossuploadsignature'

/** Answers what is posted to the object store, and what is uploaded through the service. */
function takeFiles(store: ShellReply, service = success({ url: '/uploads/b.png' })) {
  // Filled as uploads happen, so a test can count the posts or call their `onProgress` while one
  // is under way.
  const posts: ShellUpload[] = []
  vi.mocked(net.upload).mockImplementation((sent) => {
    posts.push(sent)
    // The address tells the two ways apart: what does not go to the grant's `upload_url` is an
    // upload through the service.
    const reply = sent.url === grant.upload_url ? store : http(200, JSON.stringify(service.data))
    // `uploadToObjectStore` awaits the post and also hands its `abort` to the signal, so the reply
    // needs both.
    return Object.assign(Promise.resolve(reply), { abort() {} })
  })
  return posts
}

// The plain code 200 lets the audit and the precheck pass.
beforeEach(() => serve((method) => success(isGrant(method) ? grant : { code: 200 })))

it.each([
  { page: 'hailuo', verb: 'POST', name: /^hailuo_\d+\.png$/, checks: [] },
  { page: 'removeSubtitle', verb: 'POST', name: /^海边\.PNG$/, checks: ['Asset.auditRemoteMedia'] },
  { page: 'videoEdit', verb: 'GET', name: /^海边\.PNG$/, isPublic: true, checks: ['Asset.auditRemoteMedia'] },
  { page: 'digitalHumanPro', verb: 'GET', name: /^海边\.PNG$/, checks: ['Content.CheckImage'] },
] as const)('a file of the page $page is granted, posted and checked', async (row) => {
  // A 204 has no body and still counts as stored, as any status from 200 to 299 does.
  const posts = takeFiles(http(204, ''))
  expect(await uploadFile(picked(), 'image', { route: storeRoutes[row.page] })).toBe(inStore)

  // The grant is the first request. By GET its file name stands in the query, by POST in the body.
  const { method, url, data } = sentRequests()[0]!
  const filename = new URL(url).searchParams.get('filename') ?? (data as { filename: string }).filename
  expect(method).toBe(row.verb)
  expect(filename).toMatch(row.name)
  // Compared as a list of pairs, because an object would match in any order and the store reads
  // the fields in this one.
  expect(Object.entries(posts[0]!.formData!)).toEqual([
    ['key', grant.object_name],
    ...('isPublic' in row ? [['x-oss-object-acl', 'public-read']] : []),
    ['policy', 'p'],
    ['OSSAccessKeyId', 'id'],
    ['signature', 's'],
    ['success_action_status', '200'],
  ])
  // Without the grant, just the checks are left; "hailuo" has neither `audit` nor `precheck`, so
  // its list is empty.
  expect(sentMethods().slice(1)).toEqual(row.checks)
})

describe('a file that the object store does not take', () => {
  const refused = http(403, '<Error>')

  it('goes through the service where the page allows it', async () => {
    takeFiles(refused)
    const upload = uploadFile(picked(), 'image', { route: storeRoutes.wanxiang })
    // The service answers with a path alone, which `uploadToService` completes with the site's
    // domain.
    expect(await upload).toBe(`${siteConfig.domain}/uploads/b.png`)
  })
  it('ends the upload elsewhere', async () => {
    const posts = takeFiles(refused)
    await expect(uploadFile(picked(), 'image', { route: storeRoutes.hailuo })).rejects.toThrow('上传失败')
    // The one post is the refused one to the store: "hailuo" has no `fallback`.
    expect(posts).toHaveLength(1)
  })
})

// "pixverse" does have a `fallback`, so only the refusal by its precheck keeps the file from going
// through the service. A second post would be that attempt.
it('a refused picture does not try the other way', async () => {
  const refused = { ...grant, object_name: 'uploads/refused.png' }
  serve((method) => success(isGrant(method) ? refused : { code: 2002, msg: '该图片违规' }))
  const posts = takeFiles(http(200, ''))
  const upload = uploadFile(picked(), 'image', { route: storeRoutes.pixverse })
  await expect(upload).rejects.toThrow('该图片违规')
  expect(posts).toHaveLength(1)
})

it('an upload that the user cancels ends in silence and posts nothing more', async () => {
  const posts = takeFiles(http(200, ''))
  const cancelling = new AbortController()
  const upload = uploadFile(picked(), 'video', { route: storeRoutes.wanxiang, signal: cancelling.signal })
  // The grant is still pending here, so the upload meets the abort before it posts. The aborted
  // signal also keeps `send` from turning to the service, although "wanxiang" allows it.
  cancelling.abort()
  expect(wasCancelled(await upload.catch((error: unknown) => error))).toBe(true)
  expect(posts).toHaveLength(0)
})

describe('a file that the form keeps for the submit', () => {
  // Tests below expect exact totals, so the recorded calls must be cleared between tests.
  const uploads = () => vi.mocked(net.upload).mock.calls.length

  it('is stored once, however often the submit is tried', async () => {
    takeFiles(http(200, ''))
    const handle = picked()
    // `keep` puts the promise into its map before anything is awaited, so the second call finds it
    // while the first upload still runs. The third call, after the end, gets the same promise.
    const copies = await Promise.all([storeKept(handle, 'video'), storeKept(handle, 'video')])
    expect([...copies, await storeKept(handle, 'video')]).toEqual(Array(3).fill(copies[0]))
    expect(copies[0]).toBe(`${siteConfig.domain}/uploads/b.png`)
    expect(uploads()).toBe(1)
  })
  it('tells its progress on the cover of the submit, for as long as it takes', async () => {
    const posts = takeFiles(http(200, ''))
    await withLoading('提交中...', async ({ signal }) => {
      const stored = storeKept(picked(), 'video', { signal })
      // The post may not have been made yet. Until then `posts[0]` is undefined, the callback
      // throws and `waitFor` tries again.
      await vi.waitFor(() => posts[0]!.onProgress!(42))
      expect(covers[0]!.progress.value).toBe('上传中 42%')
      await stored
      // `keep` clears the text in `finally`, so it is gone once the address is there.
      expect(covers[0]!.progress.value).toBe('')
    })
  })
  it('is sent again after a failure', async () => {
    const handle = picked()
    // Fails one call only. `keep` must forget the rejected promise, or the same handle would get
    // the old failure again below.
    vi.mocked(net.upload).mockReturnValueOnce(
      Object.assign(Promise.reject(new ShellFailure('upload', 'offline')), { abort() {} }),
    )
    await expect(storeKept(handle, 'video')).rejects.toThrow('offline')
    takeFiles(http(200, ''))
    expect(await storeKept(handle, 'video')).toContain('/uploads/b.png')
  })
  // `storeClip` words the first two anew, a lost network apart from a refusing store. A cancel
  // passes through unchanged and has no text to read.
  it.each([
    { answer: new ShellFailure('upload', 'offline'), reason: '上传失败，请检查网络连接' },
    { answer: http(403, '<Error>'), reason: '上传失败' },
    { answer: new ShellFailure('upload', 'cancel'), reason: '' },
  ])('that does not get there: the user reads "$reason"', async ({ answer, reason }) => {
    const reply = answer instanceof ShellFailure ? Promise.reject(answer) : Promise.resolve(answer)
    vi.mocked(net.upload).mockReturnValueOnce(Object.assign(reply, { abort() {} }))
    // "videoEdit" has no `fallback`, so the single mocked reply decides the outcome.
    const stored = storeClip({ url: picked() }, { route: storeRoutes.videoEdit })
    expect(failureText(await stored.catch((error: unknown) => error), '')).toBe(reason)
  })
  it('must be chosen again when it is gone; an address needs no upload', async () => {
    // No file belongs to this handle, so `keep` throws before it uploads. `storeKept` is async,
    // which makes that a rejection.
    await expect(storeKept('blob:http://a.b/1#/旧.mp4', 'video')).rejects.toThrow('文件已失效，请重新选择')
    expect(await storeKept(inStore, 'video')).toBe(inStore)
    expect(uploads()).toBe(0)
  })
})

// The HTTP status is 200 and only `ret` tells the refusal. Without a route the file goes straight
// through the service.
it('a refusal inside a successful reply is no stored file', async () => {
  takeFiles(http(200, ''), success({ ret: 2002, msg: '该图片违规' }))
  await expect(uploadFile(picked(), 'image')).rejects.toMatchObject({
    message: '该图片违规',
    __moderationBlocked: true,
  })
})

// The codes 2002, 2003 and 2006 refuse the image. A failure that tells nothing about the image,
// such as a 502 or a timeout, lets it pass.
it.each([
  { answer: success({}), passes: true, when: 'nothing is wrong with it' },
  { answer: refuse(2002, '该图片违规'), passes: false, when: 'the service refuses it' },
  { answer: success({ ret: 2003, msg: '换一张' }), passes: false, when: 'it is refused inside a success' },
  { answer: http(400, { ret: 400, code: 2006 }), passes: false, when: 'only the code tells the refusal' },
  { answer: http(502, 'Bad Gateway'), passes: true, when: 'the audit is down' },
  { answer: new ShellFailure('request', 'timeout'), passes: true, when: 'the network is lost' },
])('an image may be used ($passes) when $when', async ({ answer, passes }) => {
  serve(answer)
  expect(await passesAudit('https://a.b/c.png', 'Upload.Image')).toBe(passes)
})
