import type { Given } from '@/studio/studio'
import { choices } from '@/ui/form/choices'
import { asText } from '@/utils/values'

/** What the pages share that draw a picture from its description. */
export const example =
  '用AI生成你想要的图片。描述画面内容、风格、构图…例如：一位模特在纯白背景前微笑展示护肤品，电商摄影风格，高清细节…'
export const polishInstruction =
  '请帮我优化下面的AI图片生成提示词，让它更专业、更适合AI图片生成。只返回优化后的提示词，不要解释：\n\n'
export const ratios = [{ value: 'auto', label: '自动' }, ...choices(['1:1', '3:4', '4:3', '9:16', '16:9'])]

interface Described {
  prompt: string
  images: string[]
}

/** Takes over what there is. The rest of the form stays. */
export function takeOver(form: Described, prompt: unknown, images: unknown[]) {
  const urls = images.map(asText).filter(Boolean)
  if (prompt) form.prompt = asText(prompt)
  if (urls.length) form.images = urls
}

/** A template may have several pictures, too. */
export const takeGiven = (form: Described, { prompt, images, input_images }: Given) =>
  takeOver(form, prompt, images.length || !Array.isArray(input_images) ? images : input_images)
