import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber } from '@/utils/values'

export const lengths = [5, 10]
export const counts = [1, 3]

/** As unlike the image studios as it gets: a quoted price, remembered options, copies in the background. */
export const videoStudio = defineStudio({
  form: { prompt: '', images: [] as string[], mode: 'text', seconds: 5, count: 1 },
  quote: ({ seconds, count }) => ({
    method: 'Video.GetPointsCost',
    verb: 'post',
    body: { model: 'demo-video', seconds, count },
  }),
  remembers: {
    key: 'demo_user_prefs',
    fields: { mode: ['text', 'image'], seconds: lengths, count: counts, prompt: true },
  },
  takes: {
    given(form, { prompt, image }) {
      if (prompt) form.prompt = prompt
      if (image) Object.assign(form, { images: [image], mode: 'image' })
    },
  },

  job({ prompt, images, mode, seconds, count }, _prices, quote) {
    const sent = mode === 'image' ? images.slice(0, 1) : []
    const price = asNumber(quote?.single_cost) || seconds * 12
    return {
      price,
      total: asNumber(quote?.points_cost) || undefined,
      copies: count,
      sends: 'oneByOne',
      checks: [
        !prompt.trim() && '请输入提示词',
        mode === 'image' && !sent.length && '请上传首帧图片',
        hasPoints,
        passesModeration({ prompt }),
      ],
      request: {
        method: 'Video.Create',
        body: { model: 'demo-video', prompt, images: JSON.stringify(sent), seconds, points_cost: price },
        grouped: true,
      },
      loading: '任务创建中...',
      works: { nav: 'works' },
      report: { module_code: 'video_create', module_title: '视频示例', module_icon: '🎬', cost: price },
      offersRetry: true,
    }
  },
})
