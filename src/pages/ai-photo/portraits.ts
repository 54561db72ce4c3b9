/*
 * Turns what is chosen on the portrait page into one order, with its price, checks, request and
 * what follows success. The open sheet decides first which of two orders it is: a portrait in a
 * chosen style, or the training of a face model from photos. Anything that is not a complete
 * portrait order ends in the training branch, whose check holds it back unless that sheet is open.
 */
import type { PriceList } from '@/points/points'
import { passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import type { PortraitTemplate } from './usePortraits'

export const leastPhotos = 10
export const mostPhotos = 20

/** These methods say by it that the points are short. */
const shortCode = 2002

/**
 * Falls back to 2 where the price list has none.
 */
export const portraitPrice = (prices: PriceList) => prices.price(['ai_photo_gen', 'points_cost'], 2)

export const portraits = defineStudio({
  form: {
    /** What lies open above the page. A tap there orders a face model ("train") or a portrait. */
    sheet: '' as '' | 'train' | 'training' | 'portrait',
    photos: [] as string[],
    template: null as PortraitTemplate | null,
    modelId: '',
  },
  projects: 'all',

  job({ sheet, photos, template, modelId }, prices) {
    // Both orders spread this, then replace success as a whole, which is why its ending is spread
    // in again.
    const ends = { works: { nav: 'image' }, success: { ending: 'page' as const } }
    // Photos that are still chosen play no part here. Without a template the order falls through
    // to training and is refused, as the sheet is not "train".
    if (sheet === 'portrait' && template) {
      const image_url = template.cover || template.image_url
      return {
        ...ends,
        price: portraitPrice(prices),
        checks: [passesModeration({ image_url, _skip_media_precheck: false }, 'AiPhoto.Generate')],
        request: {
          method: 'AiPhoto.Generate',
          body: { template_id: template.id, model_id: modelId },
          shortCode,
        },
        success: { ...ends.success, toast: '生成已提交' },
      }
    }
    return {
      ...ends,
      price: prices.price(['ai_photo_train', 'points_cost'], 15),
      checks: [(sheet !== 'train' || photos.length < leastPhotos) && `请先上传至少 ${leastPhotos} 张照片`],
      request: {
        method: 'AiPhoto.TrainModel',
        body: { photos: JSON.stringify(photos) },
        shortCode,
      },
      success: { ...ends.success, toast: '训练已提交' },
    }
  },
})
