import { usagePrice, type UsageJob } from '@/points/usageCost'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'

/** The image generator with two channels: what it asks for, what a job costs, and what it sends. */
export const sizes = ['1k', '2k', '4k'] as const
export const ratios = ['9:16', '16:9', '3:4', '4:3', '1:1'] as const
export const maxImages = 10

const [normal, pro] = [1, 2] as const
type Channel = typeof normal | typeof pro

const form = {
  image_urls: [] as string[],
  prompt: '',
  type: normal as Channel,
  imageSize: '1k' as (typeof sizes)[number],
  aspectRatio: '9:16' as (typeof ratios)[number],
  /** 1 for points and 0 for creation counts. */
  usage: 0,
}
export type ChannelForm = typeof form

export const isPro = ({ type }: Pick<ChannelForm, 'type'>) => type === pro

/** Takes what another page has left, as far as the form can hold it. Works name one picture, older jobs a list. */
function fill(form: ChannelForm, { prompt, image_urls, image, ...options }: Fields) {
  const pictures = Array.isArray(image_urls) ? image_urls : image ? [image] : undefined
  const type = [normal, pro].find((channel) => channel === asNumber(options.type))
  const imageSize = sizes.find((size) => size === options.imageSize)
  const aspectRatio = ratios.find((ratio) => ratio === options.aspectRatio)
  Object.assign(
    form,
    asText(prompt) && { prompt: asText(prompt) },
    pictures && { image_urls: pictures.map(asText).filter(Boolean).slice(0, maxImages) },
    type && { type },
    imageSize && { imageSize },
    aspectRatio && { aspectRatio },
  )
}

/** An order as it was sent, such as that of a finished picture. */
export function formFrom(order: Fields): ChannelForm {
  const filled = { ...form }
  fill(filled, order)
  return filled
}

/** What the tenant offers. Without any, the normal channel stays. */
export function channelsIn(config: Fields = {}) {
  const isOn = (flag: unknown) => asNumber(flag, 1) !== 0
  const hasPro = isOn(config.pro_enable)
  return [
    ...(isOn(config.normal_enable) || !hasPro ? [{ value: normal, label: '普通通道' }] : []),
    ...(hasPro ? [{ value: pro, label: 'Pro通道' }] : []),
  ]
}

export const usageOf = ({ type }: Pick<ChannelForm, 'type'>, config?: Fields): UsageJob => ({
  type: 'image',
  imageType: type,
  imageConfig: config,
})

export const channels = defineStudio({
  form,
  quote: () => ({ method: 'ImageGenerate/config', body: {}, isPublic: true }),
  settle(form, _prices, config) {
    const offered = channelsIn(config)
    if (!offered.some(({ value }) => value === form.type)) form.type = offered[0]!.value
  },
  takes: {
    given: fill,
    query(form, { data }) {
      try {
        if (data) fill(form, asRecord(JSON.parse(data)))
      } catch (error) {
        console.warn('[生图] 参数无法读取', error)
      }
    },
  },

  job({ prompt, aspectRatio, image_urls, type, imageSize, usage }, _prices, config) {
    return {
      ...usagePrice(usage, usageOf({ type }, config), {}),
      checks: [!prompt.trim() && !image_urls.length && '请添加参考图或输入描述内容', hasPoints],
      request: {
        method: 'ImageGenerate/create',
        body: {
          prompt,
          aspectRatio,
          image_urls: [...image_urls],
          type,
          usage,
          ...(type === pro && { imageSize }),
        },
      },
      loading: '任务创建中...',
      success: {
        toast: '任务创建成功',
        text: '图片任务已提交，预计需要一两分钟完成。是否前往作品页查看进度？',
        clears: [],
        cleared: '',
      },
      works: { nav: 'image' },
    }
  },
})
