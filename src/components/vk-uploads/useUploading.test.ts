/*
 * Tests `useUploading` for an upload that outlasts its limit and for files that a page's own
 * handler stores. `serve` scripts the service's answers, and the assertions read the returned
 * URLs, the composable's refs and the toasts.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import type { PickedFile } from '@/shell/media'
import { net } from '@/shell/net'
import { http, refuse, serve, success, toast } from '@/utils/http/testing'
import type { UploadHandler } from '@/utils/upload'
import { useUploading } from './useUploading'

/**
 * `useUploading` registers an `onUnmounted` hook, which needs a component, so it runs in the setup
 * of a small app. Mounting runs setup synchronously, so `state` is set before the return.
 */
function uploading(handler?: UploadHandler) {
  let state!: ReturnType<typeof useUploading>
  const setup = () => {
    state = useUploading(() => ({ handler, scene: '' }))
    return () => null
  }
  createApp({ setup }).mount(document.createElement('div'))
  return state
}
const file = (path: string): PickedFile => ({ path, name: path, type: '', size: 7, duration: 3 })

afterEach(() => vi.useRealTimers())

it('an image that takes longer than 90 seconds is given up, and what comes later changes nothing', async () => {
  vi.useFakeTimers()
  serve(new Promise(() => {}))
  const { storeImages, percent, isBusy } = uploading()
  const stored = storeImages([file('a.png')])
  // One millisecond short of the 90,000 for images, so the work is still running; the next step
  // fires the limit.
  await vi.advanceTimersByTimeAsync(89_999)
  expect(isBusy.value).toBe(true)
  await vi.advanceTimersByTimeAsync(1)
  expect(await stored).toEqual([])
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '上传失败，请稍后重试' }))
  expect(isBusy.value).toBe(false)

  // Late progress: the upload is already marked as over, so 55 is dropped and `percent` keeps its
  // starting 0.
  vi.mocked(net.upload).mock.calls[0]![0].onProgress!(55)
  expect(percent.value).toBe(0)
})

describe('what a page has stored its own way', () => {
  const handler = vi.fn(async (path: string) => `https://cdn.test/${path}`)

  it('is checked, and a refused video is left out', async () => {
    serve(http(200, { code: 2002, msg: '该视频违规' }))
    expect(await uploading(handler).storeVideo(file('a.mp4'))).toEqual([])
    expect(handler).toHaveBeenCalledWith('a.mp4', 'video', { duration: 3, size: 7 })
    expect(toast).toHaveBeenCalledWith({ title: '该视频违规', duration: 3000 })
  })

  it('keeps the images that pass', async () => {
    // Only the request that mentions "bad" is refused. Verdicts are matched to URLs by index, so
    // the first and third stay, in order.
    serve((_, body) => (JSON.stringify(body).includes('bad') ? refuse(2002, '违规') : success()))
    const { storeImages, refusal } = uploading(handler)
    const files = ['a.png', 'bad.png', 'c.png'].map(file)
    expect(await storeImages(files)).toEqual(['https://cdn.test/a.png', 'https://cdn.test/c.png'])
    expect(refusal.value).toBe('该图片不符合平台规则，请更换后重试')
  })
})
