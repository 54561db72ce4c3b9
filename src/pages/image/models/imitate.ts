/*
 * Builds the job that makes pictures in the manner of a reference picture. Picture and description
 * are both required, and the price is looked up once for the job and for the points_cost in its
 * request.
 */
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'

export const imitate = defineStudio({
  form: { images: [] as string[], prompt: '', aspect_ratio: '3:4', count: 1 },
  projects: ['imitate'],

  job({ images, prompt, aspect_ratio, count }, prices) {
    // Kept in a variable because the body repeats it; two separate lookups could come to differ.
    const price = prices.price(['imitate', 'base', 'default'], 10)
    // Empty entries are skipped, so ['', 'a.png'] gives 'a.png'. An empty list gives undefined,
    // which the first check turns into a message.
    const image_url = images.find(Boolean)
    return {
      price,
      copies: count,
      checks: [
        !image_url && '请上传参考图片',
        !prompt.trim() && '请输入描述',
        passesModeration({ prompt }, 'Imitate.Generate'),
        hasPoints,
      ],
      loading: '提交中..',
      request: {
        method: 'Imitate.Generate',
        verb: 'get',
        // Each copy is a request of its own.
        body: { image_url, prompt, aspect_ratio, count: 1, points_cost: price },
      },
      success: {
        text: '您的仿图任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        partly: () => '',
      },
      works: { nav: 'image' },
      report: { module_code: 'image_imitate', module_title: '风格模仿', module_icon: '🔄' },
    }
  },
})
