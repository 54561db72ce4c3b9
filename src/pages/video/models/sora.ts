/*
 * Orders videos that are priced by their length. The lengths come from the names in the tenant's
 * price table, and the form's length is moved onto one of them. The job then uses that length
 * twice: to look up the price of a copy and to build the model's name, so both must agree on the
 * same seconds.
 */
import type { PriceList } from '@/points/points'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { submitted } from './texts'
import type { Ratio } from './videoForm'

/** The lengths that the tenant has priced, such as "sora-2_10". */
export function lengthsOf(prices: PriceList): number[] {
  const names = Object.keys(prices.table(['sora2', 'combo'], {}))
  // A name that doesn't match yields an empty list, which flatMap drops. The pattern is open at
  // its end, so two names can give the same number, and the set keeps one of them.
  const priced = new Set(names.flatMap((name) => /^sora-2_(\d+)/.exec(name)?.[1] ?? []).map(Number))
  // The default sort compares as text and would put 10 before 5.
  return priced.size ? [...priced].sort((one, other) => one - other) : [4, 5, 10, 15]
}

/** A tenant's "0" is a free copy; the number 0 stands where there is no price. */
function priceOf(seconds: number, prices: PriceList) {
  const path = ['sora2', 'combo', `sora-2_${seconds}`]
  return prices.price(path, 10, typeof prices.value(path) === 'string')
}

/**
 * Part of the model's name: 16:9 at 10 seconds asks for "sora-2-landscape-10s".
 */
const shapes = { '16:9': 'landscape', '9:16': 'portrait', '1:1': 'square' }

export const sora = defineStudio({
  form: {
    mode: 'text' as 'text' | 'image',
    images: [] as string[],
    prompt: '',
    duration: 4,
    aspect_ratio: '16:9' as Ratio,
    count: 1,
  },
  projects: ['sora2'],
  takes: {
    given(form, { prompt, image, image_url }) {
      if (prompt) form.prompt = prompt
      // A template, whose picture has this name, brings only its prompt.
      if (image && !image_url) Object.assign(form, { mode: 'image', images: [image] })
    },
  },
  adapt(form, prices) {
    const lengths = lengthsOf(prices)
    // With only 10 and 15 priced, the initial 4 becomes 10. The index is sound because lengthsOf
    // falls back to four lengths rather than return an empty list.
    if (!lengths.includes(form.duration)) form.duration = lengths[0]!
  },

  job({ mode, images, prompt, duration, aspect_ratio, count }, prices) {
    const price = priceOf(duration, prices)
    // Pictures that are still in the form are not sent in text mode.
    const sent = mode === 'image' ? images.slice(0, 1) : []
    return {
      price,
      copies: count,
      sends: 'oneByOne',
      checks: [
        !prompt.trim() && '请输入提示词',
        mode === 'image' && !sent.length && '请上传参考图片',
        hasPoints,
        passesModeration({ prompt }),
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: `sora-2-${shapes[aspect_ratio]}-${duration}s`,
          project: 'sora2',
          prompt,
          images: JSON.stringify(sent),
          points_cost: price,
          count: 1,
          is_notice: 0,
        },
        grouped: true,
      },
      loading: '任务创建中...',
      success: { text: submitted, partly: (reason) => `部分任务未提交：${reason || '提交失败'}` },
      works: { nav: 'works' },
      report: { module_code: 'video_sora', module_title: '幻影创作', module_icon: '🎥', cost: price },
    }
  },
})
