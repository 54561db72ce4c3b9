/*
 * Checks which pair of examples loadSubtitleVideos shows for different tenant settings, down to
 * none at all, with a served answer in place of the real one.
 */
import { expect, it } from 'vitest'
import { sentRequests, serve, success } from '@/service/http/testing'
import { loadSubtitleVideos } from './toolExamples'

const pictures = { with_subtitle: 'a.png', without_subtitle: 'b.png' }

it.each([
  {
    has: 'two videos',
    set: { with_video: 'a.mp4', without_video: 'b.MOV?x=1', with_subtitle: 'still.png' },
    shown: ['原视频（含字幕） a.mp4', '处理后（无字幕） b.MOV?x=1'],
  },
  {
    has: 'a picture in place of a video',
    set: { with_video: 'c.png' },
    shown: ['原图（含字幕） c.png', '处理后（无字幕） b.png'],
  },
  { has: 'nothing', set: {}, shown: ['原图（含字幕） a.png', '处理后（无字幕） b.png'] },
])('a tenant that has set $has shows what it can', async ({ set, shown }) => {
  // Up to two settings are asked for in turn, so the address of the latest request decides whether
  // videos or pictures are answered.
  serve(() => {
    const isVideo = sentRequests().at(-1)!.url.includes('remove_subtitle_videos')
    return success({ config_value: JSON.stringify(isVideo ? set : pictures) })
  })
  expect((await loadSubtitleVideos()).map(({ label, src }) => `${label} ${src}`)).toEqual(shown)
})
