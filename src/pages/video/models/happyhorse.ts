/*
 * Describes the form of a `happyhorse` video made from words, a first frame or a reference, and
 * turns it into an order. `quote` says how to ask the service for the cost of the current options;
 * `job` receives the answer and falls back on a built-in table without it. `adapt` fits the chosen
 * length to what the tenant offers.
 */
import type { PriceList } from '@/points/points'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber } from '@/utils/values'
import { submitted } from './texts'
import { takeWork } from './videoForm'

/**
 * The keys are the modes themselves: the remembered modes and the model in both requests come from
 * here.
 */
const models = { text: 'happyhorse-1.1-t2v', image: 'happyhorse-1.1-i2v', ref: 'happyhorse-1.1-r2v' }
export type Mode = keyof typeof models

export const ratios = ['16:9', '9:16']
export const sizes = ['720p', '1080p']
export const counts = [1, 3]

/** Points for one copy by its seconds, for as long as the service has not named a price. */
const ownPrices: Record<number, number> = { 5: 65, 10: 100, 15: 150 }

/** The tenant's price table tells only which lengths are on offer. */
export function lengthsOf(prices: PriceList): number[] {
  // Keys are read by their leading number, so "10s" gives 10, while "all" gives NaN and is
  // dropped.
  const offered = Object.keys(prices.table(['happyhorse', 'duration'], {}))
    .map((key) => Number.parseInt(key, 10))
    .filter((seconds) => seconds > 0)
  // "5" and "5s" become a single 5. The ascending order matters, as `adapt` takes the first entry
  // for the shortest.
  return offered.length ? [...new Set(offered)].sort((a, b) => a - b) : [5, 10, 15]
}

export const happyhorse = defineStudio({
  form: {
    mode: 'text' as Mode,
    prompt: '',
    images: [] as string[],
    aspect_ratio: '16:9',
    size: '720p',
    seconds: 5,
    count: 1,
  },
  projects: ['happyhorse'],
  takes: { given: takeWork },
  // Asks with the real count, unlike the order, whose body holds a count of 1.
  quote: ({ mode, aspect_ratio, size, seconds, count }) => ({
    method: 'Video.GetPointsCost',
    verb: 'post',
    body: { model: models[mode], aspect_ratio, size, seconds, count },
  }),
  remembers: {
    key: 'happyhorse_user_prefs',
    fields: {
      mode: Object.keys(models) as Mode[],
      size: sizes,
      // The tenant's list comes later.
      seconds: true,
      aspect_ratio: ratios,
      count: counts,
      prompt: true,
    },
  },
  // A remembered length is accepted unchecked, so it may be one that this tenant does not offer.
  adapt(form, prices) {
    const lengths = lengthsOf(prices)
    if (!lengths.includes(form.seconds)) form.seconds = lengths[0]!
  },

  // Only the first picture is used, however many the form holds.
  job({ mode, prompt, images: [image], aspect_ratio, size, seconds, count }, _prices, quote) {
    // A quoted 0 counts as no price. Without a quote, 10 seconds cost 100, and a length missing
    // from the table, such as 8, costs 65.
    const price = asNumber(quote?.single_cost) || (ownPrices[seconds] ?? 65)
    const isText = mode === 'text'
    return {
      price,
      total: asNumber(quote?.points_cost) || undefined,
      copies: count,
      checks: [
        !prompt.trim() && '请输入提示词',
        !isText && !image && (mode === 'ref' ? '请上传参考素材' : '请上传参考图片'),
        hasPoints,
        passesModeration({ prompt }),
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: models[mode],
          prompt,
          project: 'happyhorse',
          images: JSON.stringify(isText || !image ? [] : [image]),
          aspect_ratio,
          size,
          seconds,
          enhance_prompt: true,
          points_cost: price,
          count: 1,
        },
        grouped: true,
      },
      loading: '任务创建中...',
      success: { text: submitted },
      works: { nav: 'works' },
      report: { module_code: 'happyhorse', module_title: '欢乐马视频', module_icon: '🐴', cost: price },
    }
  },
})
