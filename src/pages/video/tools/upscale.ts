/*
 * Sets up a tool that upscales one clip. The form holds nothing but the clip, and job turns it and
 * the quote into price, checks and request.
 */
import { type Clip, measureClips } from '@/media/upload/clips'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { submitted } from '../models/texts'
import { type ClipRate, clipPrice, isClipFile, secondPriceQuote } from './clipWork'

export const rate: ClipRate = { perSecond: 2, most: 30, least: 1 }
export const otherFormat = '请上传 MP4 / MOV 格式的视频'

export const upscale = defineStudio({
  form: { clip: [] as Clip[] },
  measure: ({ clip }) => measureClips(clip),
  // Nothing here depends on the form: the quote is for 30 seconds at 720P, whatever clip is
  // chosen.
  quote: () => secondPriceQuote('upscale', { seconds: rate.most, resolution: '720P' }),

  job({ clip: [clip] }, _prices, quote) {
    // Runs without a clip too, so that the checks can ask for one; hence the clip?.url below.
    const { seconds, ...price } = clipPrice(rate, clip, quote)
    return {
      ...price,
      checks: [!clip && '请先上传视频', clip && !isClipFile(clip.url) && otherFormat, hasPoints],
      request: {
        method: 'Pixverse.Create',
        body: { scene: 'upscale', video_url: clip?.url, seconds },
        needsId: true,
      },
      success: { text: submitted },
      works: { nav: 'works' },
    }
  },
})
