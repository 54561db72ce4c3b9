/*
 * Builds the job that draws pictures from a description and optional reference pictures. The model
 * name serves both as the key of the price and as a field of the request, so the two cannot drift
 * apart. Prompt and pictures from another page come in through the takeGiven that is shared with
 * seedream.
 */
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { takeGiven } from './textToImage'

const model = 'gpt-image-2'
/**
 * Pictures beyond this number are dropped from the request without a message: of 12 the first 10
 * go out.
 */
export const maxImages = 10

export const gptImage = defineStudio({
  form: { prompt: '', images: [] as string[], aspect_ratio: 'auto', count: 1 },
  projects: ['gpt_image'],
  takes: { given: takeGiven },

  job({ prompt, images, aspect_ratio, count }, prices) {
    return {
      price: prices.price(['gpt_image', 'model', model], 10),
      copies: count,
      checks: [
        !prompt.trim() && '请输入图片描述',
        passesModeration({ prompt }, 'ImageGenerate/create'),
        hasPoints,
      ],
      request: {
        method: 'Video.Create',
        body: {
          model,
          prompt,
          images: images.slice(0, maxImages),
          aspect_ratio,
          type: 'image',
          project: 'gpt_image',
        },
        grouped: true,
      },
      success: {
        text: '您的图片任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        partly: () => '',
      },
      works: { nav: 'image' },
      report: { module_code: 'image_gpt', module_title: 'GPT图像', module_icon: '🤖' },
    }
  },
})
