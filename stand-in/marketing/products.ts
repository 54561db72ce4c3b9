/*
 * Starts pictures and notes for products. The picture is left to startPicture, while the note is
 * checked here and its whole result, pictures and texts, is handed to startJob along with the
 * order; the client gets only the id of that job.
 */
import { isMarked, isMarkedAddress, mediaRefusals } from '../content'
import { prices } from '../points/prices'
import { sample } from '../samples'
import { asText, refuse, type ServiceMethods } from '../service'
import { startPicture } from '../studio/images'
import { startJob } from '../studio/jobs'

const platformTags: Record<string, string[]> = {
  xiaohongshu: ['#小红书好物', '#真诚分享'],
  douyin: ['#抖音好物', '#一分钟种草'],
  general: ['#好物推荐', '#日常分享'],
}

/** The texts of a note: first in the style that was asked for, then in a shorter one. */
function writeNote(description: string, platform: string, style: string) {
  // The first clause, cut to 16 characters, serves as the subject: '保温杯，轻便' gives 保温杯. An empty
  // text, or one that begins with a separator, gives the fallback.
  const subject = description.split(/[，。！？,.!?\s]/)[0]!.slice(0, 16) || '这件好物'
  return {
    titles: [`${subject}，用过才知道有多省心`, `被问了很多次的${subject}，今天一次说清楚`],
    copywriting: [
      {
        style,
        content: `${description || '第一眼就被它的质感打动。'}\n\n早上出门前用一次，前后不到两分钟。细节做得很认真，拿在手里刚刚好，放在桌上也好看。\n\n适合想省时间又不想将就的你，先收藏，慢慢比。`,
      },
      { style: '简短版', content: `${subject}，小小一件，每天都用得上。你会选哪一个颜色？` },
    ],
    hashtags: [`#${subject}`, `#${style}`, ...(platformTags[platform] ?? platformTags.general!)],
  }
}

/**
 * Read once when the module loads; without an entry for product_note the import itself throws.
 */
const { generate: notePrice } = prices.product_note!.action!

export const productMethods: ServiceMethods = {
  /** Product, model and background become one picture. */
  'VideoSales.Generate': (call) => {
    const { product_image, model_image, bg_image } = call.body
    const sent = [product_image, model_image, bg_image]
    return startPicture(call, 'video_sales', sent, '/uploads/demo/handhold/result.jpg')
  },

  'Tenant.productNoteGenerate': ({ account, body }) => {
    const [image_url, description, style] = [body.image_url, body.description, body.style].map(asText)
    if (!image_url) return refuse(400, '请先上传商品图片')
    if (isMarkedAddress(image_url)) return refuse(2002, mediaRefusals.image!)
    if (isMarked(description!)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    // Comes after the checks, so a refused note starts no job. The phrase 生成失败 in the description
    // makes the job fail; the texts are written now, not when the 15 seconds are over.
    const { taskId } = startJob(account, {
      cost: notePrice!,
      seconds: 15,
      failure: description!.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
      record: {
        type: 'image',
        title: 'AI笔记',
        project_code: 'product_note',
        model_code: 'product_note',
        request_params: JSON.stringify({ ...body, prompt: description }),
      },
      result: {
        image_url,
        generated_images: [image_url, sample('serum.webp')],
        result: writeNote(description!, asText(body.platform), style!),
      },
    })
    return { ret: 0, msg: '', task_id: taskId }
  },
}
