/*
 * Builds the job that edits a part of one picture, which a mask may mark. Picture and mask are
 * lists in the form, of which the job reads the first entry. The two belong together, so given
 * replaces both at once or neither.
 */
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'

export const inpaint = defineStudio({
  form: { images: [] as string[], mask: [] as string[], prompt: '' },
  projects: ['inpaint'],
  takes: {
    // A picture without mask_url leaves an empty mask list, as the empty text is filtered out. A
    // mask that comes without a picture is ignored.
    given(form, { prompt, images, mask_url }) {
      if (prompt) form.prompt = prompt
      // A mask fits only the picture that it was drawn for.
      if (images.length) Object.assign(form, { images, mask: [asText(mask_url)].filter(Boolean) })
    },
  },

  job({ images: [image], mask: [mask_url], prompt }, prices) {
    // The same amount goes into the job and into points_cost, so it is looked up once.
    const price = prices.price(['inpaint', 'base', 'default'], 10)
    return {
      price,
      checks: [
        !image && '请上传原始图片',
        !prompt.trim() && '请输入编辑描述',
        hasPoints,
        passesModeration({ prompt }),
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: 'inpaint',
          prompt,
          images: JSON.stringify([image]),
          aspect_ratio: '1:1',
          points_cost: price,
          is_notice: 0,
          ...(mask_url && { mask_url }),
        },
      },
      success: { text: '您的编辑任务已提交，预计需要几分钟完成。是否前往作品页查看进度？' },
      works: { nav: 'image' },
      report: { module_code: 'image_inpaint', module_title: '局部重绘', module_icon: '🖌️' },
    }
  },
})
