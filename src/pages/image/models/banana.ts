/*
 * Defines the studio for pictures from two models. A form filled by hand or by another page
 * becomes one Video.Create request, priced per copy by the chosen model.
 */
import type { PriceList } from '@/points/points'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'
import { takeGiven } from './textToImage'

/**
 * The keys are also the list of known models: both the type and isModel derive from them.
 */
const ownPrices = { banana2: 10, banana: 8 }
type Model = keyof typeof ownPrices
const isModel = (code: unknown): code is Model => Object.hasOwn(ownPrices, asText(code))
/**
 * The tenant's price for the model goes first, the own price is the fallback.
 */
export const priceOf = (model: Model, prices: PriceList) =>
  prices.price(['banana', 'model', model], ownPrices[model])

export const maxImages = 10

export const banana = defineStudio({
  form: {
    prompt: '',
    images: [] as string[],
    aspect_ratio: '1:1',
    model: 'banana2' as Model,
    count: 1,
  },
  projects: ['banana'],
  takes: {
    // An unknown model is ignored, and the one in the form stays.
    given(form, given) {
      takeGiven(form, given)
      if (isModel(given.model)) form.model = given.model
    },
  },

  job({ prompt, images, aspect_ratio, model, count }, prices) {
    // Empty entries go before the cut to ten. Moderation gets the same text as the request, so it
    // checks exactly the pictures that are sent.
    const sent = JSON.stringify(images.filter(Boolean).slice(0, maxImages))
    return {
      price: priceOf(model, prices),
      copies: count,
      checks: [!prompt.trim() && '请先输入提示词', passesModeration({ prompt, images: sent }), hasPoints],
      request: {
        method: 'Video.Create',
        body: { model, prompt, images: sent, aspect_ratio, type: 'image' },
        grouped: true,
      },
      success: {
        text: '您的图片任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        // Without a reason the colon is dropped too.
        partly: (reason) => `部分图片未提交${reason && `：${reason}`}`,
      },
      works: { nav: 'image' },
      report: { module_code: 'image_gen', module_title: 'AI图片生成', module_icon: '🖼️' },
    }
  },
})
