/*
 * Sets up a tool that makes a new video from a clip and a description, in one of three modes. The
 * form goes two ways: quote asks the service for a price by length and resolution, and job
 * combines its answer with the price table here into price, checks and request. Of the modes, only
 * replace changes what job demands and sends.
 */
import { type Clip, measureClips } from '@/media/upload/clips'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { clipPrice, secondPriceQuote, wholeSeconds } from './clipWork'

/** How the clip is changed. */
export const modes = {
  redraw: {
    label: '视频重绘',
    note: '把原片当参考重新生成一条，角色与动作节奏跟随原片',
    example: '例：把画面改成日系动漫风格，保留人物外观与动作节奏',
  },
  replace: {
    label: '换角色',
    note: '上传目标角色图，与原片一起作为参考重新出片',
    example: '例：把人物换成参考图中的角色，保持原有动作与服装层次',
  },
  style: {
    label: '风格转换',
    note: '内容与构图跟随原片，只改整体画风，可做 A/B',
    example: '例：转成赛博朋克霓虹夜景风格，保留原片构图',
  },
}
export type Mode = keyof typeof modes

/** Points for one second, until the service has named its price. */
const secondPrices = { '720P': 6, '1080P': 11 }
type Resolution = keyof typeof secondPrices
export const resolutions = Object.keys(secondPrices) as Resolution[]

/** Seconds of the longest clip that can be redrawn. */
export const longest = 15
/** Of a clip whose length is not known yet. */
const leastShown = 3

const redrawForm = {
  mode: 'redraw' as Mode,
  character: [] as string[],
  clip: [] as Clip[],
  prompt: '',
  resolution: '720P' as Resolution,
}

export const redraw = defineStudio({
  form: redrawForm,
  remembers: {
    key: 'video_redraw_prefs',
    fields: { mode: Object.keys(modes) as Mode[], resolution: resolutions, prompt: true },
  },
  takes: {
    // Without a clip the form stays wholly as it was, pictures included.
    given(form, { prompt, images, clips }) {
      // Words belong to their clip.
      if (!clips.length) return
      Object.assign(form, { prompt, clip: clips })
      // Pictures that come along mean a new character, so the mode follows them; without any, the
      // mode and the pictures already in the form stay.
      if (images.length) Object.assign(form, { mode: 'replace', character: images })
    },
  },
  measure: ({ clip }) => measureClips(clip),
  // The length asked about stays between what is known and the limit: 8 whole seconds ask for 8,
  // 40 for 15, and 0, an unknown length, for 3.
  quote: ({ clip: [clip], resolution }) =>
    secondPriceQuote('redraw', {
      seconds: Math.min(longest, wholeSeconds(clip) || leastShown),
      resolution,
      has_ref_video: 1,
    }),

  job({ mode, character, clip: [clip], prompt, resolution }, _prices, quote) {
    const rate = { perSecond: secondPrices[resolution], most: longest, least: leastShown }
    const { seconds, ...price } = clipPrice(rate, clip, quote)
    // An unknown length counts as 0 and so passes the check against the limit; the toast then
    // tells the user that the longest length was ordered.
    const length = wholeSeconds(clip)
    // Pictures may still be in the form after a change of mode, so they are both demanded and sent
    // in this mode alone; the others send an empty list.
    const isReplacing = mode === 'replace'
    return {
      ...price,
      checks: [
        !clip && '请先上传原片',
        length > longest && `原片 ${length} 秒超出 ${longest} 秒上限，请先裁剪后再生成`,
        isReplacing && !character.length && '换角色需要上传角色图片',
        !prompt.trim() && '请填写改造描述',
        hasPoints,
      ],
      request: {
        method: 'Pixverse.Create',
        body: {
          scene: 'redraw',
          prompt: prompt.trim(),
          images: JSON.stringify(isReplacing ? character : []),
          ref_videos: JSON.stringify(clip ? [clip.url] : []),
          resolution,
          aspect_ratio: 'auto',
          duration: 0,
          seconds,
          audio: 0,
        },
      },
      loading: '任务创建中...',
      failed: '提交失败，请稍后重试',
      success: {
        text: '您的视频重绘任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        toast:
          clip && !clip.seconds
            ? `原片时长未识别，已按 ${longest} 秒上限提交；若失败请裁剪后重试`
            : undefined,
        clears: ['prompt'],
        cleared: '已清空描述，可继续生成',
      },
      works: { nav: 'works' },
    }
  },
})
