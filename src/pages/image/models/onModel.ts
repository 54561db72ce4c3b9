/*
 * Makes two studios, handhold and tryon, out of one builder that is told their differences by a
 * Kind. Another page's values enter the form through given, and the job then reads the first photo
 * of each list. Both photos are required, while the description may stay empty. One price lookup
 * supplies the job, the points_cost of the request and the cost of the report.
 */
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio, type Job } from '@/studio/studio'
import { asText } from '@/utils/values'

interface Kind {
  /**
   * Also the first step of the path to the price, so it has to match the tenant's price table.
   */
  project: string
  /**
   * Names the request and is handed to the moderation check as well.
   */
  method: string
  /** What the service calls the photo that comes beside the model's. */
  item: 'product_image' | 'clothes_image'
  /** Said when that photo is missing. */
  missing: string
  /**
   * The whole sentence shown once the task is submitted.
   */
  success: string
  /**
   * Given without the cost, which the job adds because it depends on the tenant's prices.
   */
  report: NonNullable<Job['report']>
}

/** Makes one picture of a photo of a model and one of what the model shall hold or wear. */
const onModel = ({ project, method, item, missing, success, report }: Kind) =>
  defineStudio({
    form: { prompt: '', model_image: [] as string[], item_image: [] as string[], aspect_ratio: '3:4' },
    projects: [project],
    takes: {
      given(form, given) {
        // A work can carry its result as image and the original item in its own field, so that
        // field goes first. An empty one falls through to image.
        const image = asText(given[item]) || given.image
        if (given.prompt) form.prompt = given.prompt
        if (image) form.item_image = [image]
        // Read from its own field alone: the general image may show the item, and would otherwise
        // end up as the model.
        const model = asText(given.model_image)
        if (model) form.model_image = [model]
      },
    },

    // Further entries in either list are ignored, and an empty list gives undefined, which the
    // checks catch.
    job({ prompt, model_image: [model_image], item_image: [item_image], aspect_ratio }, prices) {
      const price = prices.price([project, 'base', 'default'], 10)
      return {
        price,
        checks: [
          !model_image && '请上传模特图片',
          !item_image && missing,
          hasPoints,
          passesModeration({ prompt }, method),
        ],
        request: {
          method,
          body: { model_image, [item]: item_image, prompt, aspect_ratio, points_cost: price },
        },
        success: { text: success },
        works: { nav: 'image' },
        report: { ...report, cost: price },
      }
    },
  })

export const handhold = onModel({
  project: 'handhold',
  method: 'Handhold.Generate',
  item: 'product_image',
  missing: '请上传产品图片',
  success: '您的手持产品任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
  report: { module_code: 'image_handhold', module_title: '手持产品图', module_icon: '🤲' },
})

export const tryon = onModel({
  project: 'tryon',
  method: 'Tryon.Generate',
  item: 'clothes_image',
  missing: '请上传服装图片',
  success: '您的换装任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
  report: { module_code: 'image_tryon', module_title: '虚拟试穿', module_icon: '👗' },
})
