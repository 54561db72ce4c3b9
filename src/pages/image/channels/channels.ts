import { usageCost } from '@/points/usageCost'
import { asNumber, asText, type Fields } from '@/utils/values'

/** The image generator with two channels: what it asks for, what a job costs, and what it sends. */
export const sizes = ['1k', '2k', '4k'] as const
export const ratios = ['9:16', '16:9', '3:4', '4:3', '1:1'] as const
export const maxImages = 10

const [normal, pro] = [1, 2] as const
type Channel = typeof normal | typeof pro

export const newForm = () => ({
  image_urls: [] as string[],
  prompt: '',
  type: normal as Channel,
  imageSize: '1k' as (typeof sizes)[number],
  aspectRatio: '9:16' as (typeof ratios)[number],
})
export type ChannelForm = ReturnType<typeof newForm>

export const isPro = ({ type }: Pick<ChannelForm, 'type'>) => type === pro

/** Takes what another page has left, as far as the form can hold it. Works name one picture, older jobs a list. */
export function fillForm(form: ChannelForm, { prompt, image_urls, image, ...options }: Fields) {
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

/** What the tenant offers. Without any, the normal channel stays. */
export function channelsIn(config: Fields) {
  const isOn = (flag: unknown) => asNumber(flag, 1) !== 0
  const hasPro = isOn(config.pro_enable)
  return [
    ...(isOn(config.normal_enable) || !hasPro ? [{ value: normal, label: '普通通道' }] : []),
    ...(hasPro ? [{ value: pro, label: 'Pro通道' }] : []),
  ]
}

export const costOf = ({ type }: Pick<ChannelForm, 'type'>, config: Fields) =>
  usageCost({ type: 'image', imageType: type, imageConfig: config }, {})

/** `usage` is 1 for points and 0 for creation counts. */
export const bodyOf = (form: ChannelForm, usage: 0 | 1) => ({
  prompt: form.prompt,
  aspectRatio: form.aspectRatio,
  image_urls: [...form.image_urls],
  type: form.type,
  usage,
  ...(isPro(form) && { imageSize: form.imageSize }),
})

/** The points that a job needs by the words of its refusal; undefined when it was refused for another reason. */
export function missedPoints(reason: string, price: number): number | undefined {
  if (!/积分不足|余额不足/.test(reason)) return undefined
  const [, needed] = /需要[:：\s]*(\d[\d.]*)/.exec(reason) ?? /(\d[\d.]*)\s*积分/.exec(reason) ?? []
  return asNumber(needed) || price
}
