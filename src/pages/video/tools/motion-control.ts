/*
 * Sets up a tool that carries the movements of a clip over to a person in a picture. The form
 * keeps both as lists, of which job reads the first entry alone to put together price, checks and
 * request.
 */
import { type Clip, measureClips } from '@/media/upload/clips'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { endingOf } from '@/utils/mediaUrl'
import { asText } from '@/utils/values'
import { submitted } from '../models/texts'
import { type ClipRate, clipPrice, isClipFile, secondPriceQuote } from './clipWork'

export const rate: ClipRate = { perSecond: 4, most: 30, least: 1 }
export const resolutions = ['360P', '720P']
export const otherFormat = '动作素材请上传 MP4 / MOV 视频'

/**
 * Goes by the ending of the address alone, so a picture whose address has none of these five is
 * turned down in job.
 */
const isPicture = (url: string) => ['jpg', 'jpeg', 'png', 'webp', 'gif'].includes(endingOf(url))

export const motionControl = defineStudio({
  form: { person: [] as string[], clip: [] as Clip[], resolution: '720P' },
  takes: {
    given(form, { face_image, clips }) {
      Object.assign(form, { person: [asText(face_image)].filter(Boolean), clip: clips })
    },
  },
  measure: ({ clip }) => measureClips(clip),
  // Asks about 30 seconds whatever the clip's length, so the quote varies with the resolution
  // alone.
  quote: ({ resolution }) => secondPriceQuote('motion', { seconds: rate.most, resolution }),

  job({ person: [person], clip: [clip], resolution }, _prices, quote) {
    // The seconds go into the request and the rest into the result, both from one call.
    const { seconds, ...price } = clipPrice(rate, clip, quote)
    return {
      ...price,
      checks: [
        !person && '请先上传人物图片',
        person && !isPicture(person) && '人物素材请上传图片',
        !clip && '请先上传动作视频',
        clip && !isClipFile(clip.url) && otherFormat,
        hasPoints,
      ],
      request: {
        method: 'Pixverse.Create',
        body: { scene: 'motion', image_url: person, video_url: clip?.url, resolution, seconds },
        needsId: true,
      },
      success: { text: submitted },
      works: { nav: 'works' },
    }
  },
})
