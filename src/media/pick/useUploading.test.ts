/*
 * Tests `useUploading` inside a mounted component, with the network replaced by the helpers from
 * the http testing module. The first two tests use uploads that never finish, to show that a time
 * limit or a cancel ends the work and that late events are ignored. The others give a route,
 * because only then are stored files checked after the upload, and they vary what the check
 * answers.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { http, refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import type { PickedFile } from '@/shell/media'
import { net } from '@/shell/net'
import { asRecord } from '@/utils/values'
import type { StoreRoute } from '../upload'
import { useUploading } from './useUploading'

function uploading(route?: StoreRoute) {
  let state!: ReturnType<typeof useUploading>
  const setup = () => {
    state = useUploading(() => route)
    return () => null
  }
  // `useUploading` registers `onUnmounted`, which needs a running component setup, so it can't
  // simply be called from a test.
  createApp({ setup }).mount(document.createElement('div'))
  return state
}
const file = (path: string): PickedFile => ({ path, name: path, type: '', size: 7, duration: 3 })

afterEach(() => vi.useRealTimers())

it('an image that takes longer than 90 seconds is given up, and what comes later changes nothing', async () => {
  vi.useFakeTimers()
  // The answer never comes, so only the 90 second limit for images can end this upload.
  serve(new Promise(() => {}))
  const { store, percent, isBusy } = uploading()
  const stored = store([file('a.png')], 'image')
  // One millisecond short of the limit the upload must still be running; the next step reaches it
  // exactly.
  await vi.advanceTimersByTimeAsync(89_999)
  expect(isBusy.value).toBe(true)
  await vi.advanceTimersByTimeAsync(1)
  expect(await stored).toEqual([])
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '上传失败，请稍后重试' }))
  expect(isBusy.value).toBe(false)

  // The signal isn't aborted after a timeout. What holds this late progress back is the `isOver`
  // flag of the finished file, so `percent` keeps the 0 it started with.
  vi.mocked(net.upload).mock.calls[0]![0].onProgress!(55)
  expect(percent.value).toBe(0)
})

it('a cancelled upload ends at once, brings nothing and sends no further file', async () => {
  serve(new Promise(() => {}))
  const { store, cancel, isBusy } = uploading()
  const stored = store(['a.png', 'b.png'].map(file), 'image')
  cancel()
  expect(await stored).toEqual([])
  expect(isBusy.value).toBe(false)
  // Gives the loop over the files a chance to go on, so that a wrongly started upload of b.png
  // would be counted below.
  await new Promise((resolve) => setTimeout(resolve))
  expect(net.upload).toHaveBeenCalledTimes(1)
  expect(toast.mock.calls).toEqual([[{ title: '已取消上传', duration: 3000 }]])
})

describe('what went straight to the object store', () => {
  /** Takes every file, and refuses those that are called "bad" when it is asked about them. */
  function serveStore(refusal = refuse(2002, '违规')) {
    serve((_, body) => {
      const { filename } = asRecord(body)
      // A request with a `filename` asks where to upload. The others are checks, and the name
      // reaches them as part of the stored address.
      if (filename) return success({ upload_url: 'https://store.test', object_name: filename })
      return JSON.stringify(body).includes('bad') ? refusal : success()
    })
    vi.mocked(net.upload).mockImplementation(() =>
      Object.assign(Promise.resolve(http(204, '')), { abort() {} }),
    )
  }

  it('is checked, and a refused video is left out', async () => {
    serveStore(http(200, { code: 2002, msg: '该视频违规' }))
    expect(await uploading({}).store([file('bad.mp4')], 'video')).toEqual([])
    expect(toast).toHaveBeenCalledWith({ title: '该视频违规', duration: 3000 })
  })

  it('keeps the images that pass', async () => {
    serveStore()
    const { store, refusal } = uploading({})
    const stored = await store(['a.png', 'bad.png', 'c.png'].map(file), 'image')
    expect(stored.map(({ url }) => url)).toEqual(['https://store.test/a.png', 'https://store.test/c.png'])
    // The refusal served here says 违规, but images get the fixed moderation text; only videos show
    // the service's own message, as in the test above.
    expect(refusal.value).toBe('该图片不符合平台规则，请更换后重试')
  })

  it('is looked at once where its way has a check of its own', async () => {
    serveStore()
    const { store } = uploading({ precheck: 'Pixverse.Upload' })
    expect(await store([file('a.png')], 'image')).toHaveLength(1)
    // With `precheck` set, `store` returns before its own check, so the single check seen here was
    // made on the way up.
    expect(sentMethods()).toEqual(['Asset.getOssUploadSignature', 'Content.CheckImage'])
  })
})
