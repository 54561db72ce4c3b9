/*
 * Checks the two gates a picked video passes before its upload: `refuseVideo`, which answers a
 * reason or false, and `agreesTo`, which puts up to two questions to the user. The dialog is a
 * mock, so each case decides what the user answers.
 */
import { expect, it } from 'vitest'
import { megabyte } from '@/media/upload'
import { modal } from '@/service/http/testing'
import { agreesTo, refuseVideo } from './videoSample'

const video = (given: object) => ({ path: '', name: 'me.mp4', type: 'video/mp4', size: megabyte, ...given })

it.each([
  { given: { duration: 2 }, says: '视频时长过短（2 秒），请上传 2 秒以上的视频' },
  { given: { duration: 2.1 }, says: false },
  { given: { duration: 119.9 }, says: false },
  { given: { duration: 120 }, says: '视频时长 120 秒，请控制在 120 秒以内' },
  { given: { size: 200 * megabyte }, says: false },
  { given: { size: 210 * megabyte }, says: '文件大小 210.0MB，超过最大限制 200MB' },
])('a video of $given is refused: $says', ({ given, says }) => {
  expect(refuseVideo(video(given))).toBe(says)
})

// The shorter side counts: 640x360 is asked about because 360 < 640, though its width is enough.
it.each([
  { given: { width: 640, height: 360 }, asks: ['素材清晰度提示'] },
  { given: { width: 2560, height: 1440 }, asks: [] },
  { given: { size: 150 * megabyte }, asks: ['上传提示'] },
  { given: { width: 360, height: 640, size: 150 * megabyte }, asks: ['素材清晰度提示', '上传提示'] },
])('asks $asks about a video of $given, and takes a no', async ({ given, asks }) => {
  modal.mockResolvedValue({ confirm: true, text: '' })
  expect(await agreesTo(video(given))).toBe(true)
  // Read before the second run, whose questions would be added to the same list of calls.
  expect(modal.mock.calls.map(([{ title }]) => title)).toEqual(asks)
  modal.mockResolvedValue({ confirm: false, text: '' })
  expect(await agreesTo(video(given))).toBe(asks.length === 0)
})
