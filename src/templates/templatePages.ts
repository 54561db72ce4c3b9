import { pageStack } from '@/shell/pages'
import { handOffs } from '@/shell/pages/handoffs'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'
import { asText } from '@/utils/values'
import { checkTemplate } from './check'
import type { PromptTemplateItem } from './promptTemplates'

/** The generator pages, and the codes of the templates that were made for them. */
const codesByPage: Record<string, string[]> = {
  '/pages/video/grok': ['grok'],
  '/pages/video/veo': ['veo'],
  '/pages/video/jimeng': ['jimeng', 'jimeng-2.0', 'seedance'],
  '/pages/video/kling': ['kling', 'keling'],
  '/pages/video/kelingMix': ['kling-mix', 'aimodel', 'aimodel-video', 'aimodel-video-3'],
  '/pages/video/sora': ['sora2'],
  '/pages/video/wanxiang': ['wanxiang'],
  '/pages/video/hotcopy': ['hotcopy'],
  '/pages/video/allround': ['allround'],
  '/pages/video/happyhorse': ['happyhorse'],
  '/pages/video/video-sales': ['video_sales', 'video-sales'],
  '/pages/video/product-note': ['product_note', 'product-note'],
  '/pages/image/gpt-image': ['gpt_image', 'gpt-image', 'gpt-image-2'],
  '/pages/image/seedream': ['seedream_image', 'seedream', 'seedream-5.0-pro', 'seedream-5.0-lite'],
  '/pages/image/banana': ['banana'],
  '/pages/image/design': ['design'],
  '/pages/image/inpaint': ['inpaint'],
  '/pages/image/imitate': ['imitate'],
  '/pages/image/handhold': ['handhold'],
  '/pages/image/tryon': ['tryon'],
  '/pages/video/medical-process': ['medical_process'],
  '/pages/video/slim-process': ['slim_process'],
  '/pages/video/upscale': ['pixverse_upscale', 'pixverse-upscale'],
  '/pages/video/motion-control': ['pixverse_motion', 'pixverse-motioncontrol'],
  '/pages/video/reference-video': ['pixverse_r2v', 'pixverse-v6-r2v-omni'],
  '/pages/video/redraw': ['video_redraw'],
  '/pages/video/hailuo': ['hailuo_video', 'hailuo'],
}

const pageOfCode = (code: unknown) =>
  Object.keys(codesByPage).find((page) => codesByPage[page]!.includes(asText(code).toLowerCase()))

/** The page that makes what a template shows. */
export function templatePageFor(template: PromptTemplateItem): string {
  const { category_name, title, project_code, model_code, project, model } = template
  if (category_name?.includes('模特')) return '/pages/video/kelingMix'
  const own = [project_code, model_code, project, model].map(pageOfCode).find(Boolean)
  const isGpt = /GPT|gpt/.test(category_name || title || '')
  return own ?? (isGpt ? '/pages/image/gpt-image' : '/pages/video/grok')
}

/** Whether the template's studio can be opened. Nothing is paid for one that cannot, and the user reads why. */
export function hasMaker(template: PromptTemplateItem): boolean {
  const isBuilt = pageStack.isBuilt(templatePageFor(template))
  if (!isBuilt) uiKit.toast('此模板的创作页正在建设中，敬请期待')
  return isBuilt
}

/** Opens the template's generator page with its prompt. The user must be allowed to use it. */
export function openMaker(template: PromptTemplateItem) {
  const page = templatePageFor(template)
  handOffs.write('$promptTemplate', { prompt: template.prompt ?? '' }, page)
  pageNav.open(page)
}

/** The same, once the user may use the template. */
export function openTemplate(template: PromptTemplateItem) {
  if (hasMaker(template)) void checkTemplate(template, () => openMaker(template))
}
