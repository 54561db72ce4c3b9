/*
 * Builds the job that turns a room photo or a description into interior designs. The first picture
 * in the form decides the route: with one the job sends Imitate.Generate, without one
 * Video.Create. Price, checks and texts are the same on both routes. toggleStyle stands apart from
 * the job and edits the description that later arrives in it as prompt.
 */
import type { PriceList } from '@/points/points'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'

/** One price for the project counts only where the tenant has none for its base. */
function priceOf(prices: PriceList) {
  // The mere presence of the key decides, whatever its value, so a base entry of 0 still keeps the
  // project's price from being read.
  const hasBase = 'default' in prices.table(['design', 'base'], {})
  return prices.price(hasBase ? ['design', 'base', 'default'] : ['design', 'default'], 15)
}

/** Writes the style into the description, or takes it out again. */
export function toggleStyle(prompt: string, style: string) {
  // A style counts as set as soon as the text contains it anywhere, even inside a longer word.
  if (!prompt.includes(style)) return prompt ? `${prompt}，${style}` : style
  // Taking out a style from the middle leaves two commas, from an end one loose comma: "客厅，北欧，明亮"
  // without "北欧" becomes "客厅，，明亮" and then "客厅，明亮".
  return prompt
    .replace(style, '')
    .replaceAll('，，', '，')
    .replace(/^，|，$/g, '')
}

export const design = defineStudio({
  form: { images: [] as string[], prompt: '', aspect_ratio: '4:3', count: 1 },
  projects: ['design'],

  job({ images: [image_url], prompt, aspect_ratio, count }, prices) {
    // Spaces alone count as blank. A photo makes up for that, and a stock description then goes
    // out in place of the blank one.
    const isBlank = !prompt.trim()
    const project = 'design'
    return {
      price: priceOf(prices),
      copies: count,
      checks: [
        isBlank && !image_url && '请输入描述或上传房间照片',
        passesModeration({ prompt }, 'ImageGenerate/create'),
        hasPoints,
      ],
      request: image_url
        ? {
            method: 'Imitate.Generate',
            body: { image_url, prompt: isBlank ? '室内装修设计' : prompt, aspect_ratio, count: 1, project },
          }
        : {
            method: 'Video.Create',
            body: { model: 'design', prompt, aspect_ratio, type: 'image', project },
            grouped: true,
          },
      loading: '提交中..',
      success: {
        text: '您的设计图生成任务已提交。是否前往作品页查看进度？',
        toast: `已提交${count} 个生成任务`,
        partly: () => '部分任务失败',
      },
      works: { nav: 'image' },
      report: { module_code: 'image_design', module_title: 'AI设计', module_icon: '🎨' },
    }
  },
})
