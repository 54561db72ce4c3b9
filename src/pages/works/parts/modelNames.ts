import { byCode, modelCodeLabels, workModelLabel } from '@/works/labels'
import { projectNames } from '@/works/projects'
import type { GenerationTask } from '@/works/records'

/** On the page of an own work. */
const ownWorkNames = new Map([
  ...projectNames('own'),
  ...byCode({
    带货视频: 'grok-video-3',
    Veo视频: 'veo-3.1',
    '即梦 2.0': 'jimeng-2.0 jimeng-seedance-2.0',
    '即梦 2.0 极速': 'jimeng-2.0-fast jimeng-seedance-2.0-fast',
    '即梦 2.5': 'jimeng-2.5 jimeng-seedance-2.5',
    '即梦 1.5': 'jimeng-seedance-1.5',
    '可灵 2.1 Master': 'kling-v2-1-master',
    '可灵 2.5 Turbo': 'kling-v2-5-turbo',
    '可灵 2.6': 'kling-v2-6',
    '可灵 V3': 'kling-v3',
    '可灵 1.0': 'kling-v1',
    '可灵 1.5': 'kling-v1-5',
    '可灵 1.6': 'kling-v1-6',
    GPT图片: 'gpt-image-2',
    证件照换背景: 'certificate_photo_change_bg',
  }),
])

/** On the page of a shared work: what the user knows a model by everywhere, but for these. */
const sharedWorkNames = new Map([
  ...modelCodeLabels,
  ...byCode({
    带货视频: 'grok-video-3 grok-video grok',
    可灵Kling: 'kling-mix',
    Veo视频: 'veo3.1-fast veo3.1 veo3.1-pro veo3-fast veo3 veo3-pro veo2-fast veo2 veo2-pro',
    'Sora2 15s': 'sora2-landscape-15s sora2-portrait-15s sora-2-landscape-15s sora-2-portrait-15s',
    Sora2:
      'sora2 sora2-landscape sora2-portrait sora2-landscape-8s sora2-portrait-8s sora2-landscape-10s sora2-portrait-10s sora-2-landscape sora-2-portrait sora-2-landscape-8s sora-2-portrait-8s sora-2-landscape-10s sora-2-portrait-10s sora2-pro-landscape-10s sora2-pro-portrait-10s sora2-pro-landscape-15s sora2-pro-portrait-15s sora2-pro-landscape-25s sora2-pro-portrait-25s',
    happyhorse: 'happyhorse-1.0-t2v',
    GPT图片: 'gpt_image gpt-image gpt-image-2',
    音乐生成: 'music_gen',
    AI音乐: 'suno_music',
    视频生成: 'video_gen',
    图片生成: 'image_gen',
    文本生成: 'text_gen',
    AI对话: 'chat_gpt',
    视频数字人: 'video_digital_human',
  }),
])

/** The name of an own work's model; an empty text when it has none. */
export function ownWorkModel({ model_name, model_code }: GenerationTask): string {
  const name = model_name.trim() || ownWorkNames.get(model_code)
  return name && name !== model_code ? name : ''
}

/** The name of a shared work's model. Newer versions go by the name of their family, others by what they make. */
export function sharedWorkModel(work: GenerationTask): string {
  const { model_name, model_code } = work
  if (/[\u4e00-\u9fa5]/.test(model_name)) return model_name.trim()
  const [family = ''] = model_code.split('-', 1)
  return sharedWorkNames.get(model_code) ?? sharedWorkNames.get(family) ?? workModelLabel(work)
}
