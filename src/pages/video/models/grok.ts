/*
 * Describes the form of a `grok` video and turns it into an order, with its price, checks and
 * request. The price is that of one copy; the number of copies is handed on separately.
 */
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { submitted } from './texts'
import { takeWork } from './videoForm'

export const maxImages = 7

export const grok = defineStudio({
  form: {
    mode: 'text' as 'text' | 'image',
    images: [] as string[],
    prompt: '',
    aspect_ratio: '9:16',
    seconds: 15,
    count: 1,
  },
  projects: ['grok'],
  takes: { given: takeWork },

  job({ mode, images, prompt, aspect_ratio, seconds, count }, prices) {
    // A length that the table lacks, or prices at 0, costs 12. With a tenant's table of `{ 6: 9
    // }`, 6 seconds cost 9 and 15 seconds cost 12.
    const price = prices.table(['grok', 'duration'], { 6: 8, 10: 12, 15: 18 })[seconds] || 12
    // Pictures may remain in the form after a change to text, and must not be sent then.
    const sent = mode === 'image' ? images.slice(0, maxImages) : []
    return {
      price,
      copies: count,
      checks: [
        !prompt.trim() && '请输入提示词',
        mode === 'image' && !sent.length && '请上传参考图片',
        passesModeration({ prompt }),
        hasPoints,
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: 'grok-video-3',
          prompt,
          images: JSON.stringify(sent),
          aspect_ratio,
          size: '720P',
          seconds,
          points_cost: price,
          is_notice: 0,
        },
        grouped: true,
      },
      loading: '任务创建中...',
      success: { text: submitted },
      works: { nav: 'works' },
      report: { module_code: 'video_create', module_title: '带货视频', module_icon: '🎬', cost: price },
    }
  },
})
