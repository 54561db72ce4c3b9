/*
 * Finds the name under which a work is shown. Two lists, the projects' card names and the models'
 * labels, are merged into one lookup by code. `modelName` tries the special cases first, then the
 * record's own name, then that lookup, and gives an empty text when all fail; `workModelLabel`
 * then falls back to the work's type and last to a fixed text, so a card is never blank.
 */
import { projectNames, projects } from './projects'
import type { GenerationTask } from './records'

/** What the user knows the versions of models by, and their codes. */
const modelLabels: Record<string, string> = {
  'AI 模特': 'aimodel-video aimodel-video-3 kelingMix',
  '即梦 1.5': 'jimeng-seedance-1.5',
  '即梦 2.0': 'jimeng-seedance-2.0 jimeng-2.0',
  '即梦 2.0 极速': 'jimeng-seedance-2.0-fast jimeng-2.0-fast',
  '即梦 2.5': 'jimeng-seedance-2.5 jimeng-2.5',
  '可灵 1.0': 'kling-v1',
  '可灵 1.5': 'kling-v1-5',
  '可灵 1.6': 'kling-v1-6',
  '可灵 2.1 Master': 'kling-v2-1-master',
  '可灵 2.5 Turbo': 'kling-v2-5-turbo',
  '可灵 2.6': 'kling-v2-6',
  '可灵 V3': 'kling-v3',
  视频超清: 'pixverse-upscale',
  动作模仿: 'pixverse-motioncontrol',
  参考生视频: 'pixverse-v6-r2v-omni',
  瞬影成片:
    'aivideo2 aivideo2-fast aivideo2-pro aivideo3 aivideo3-fast aivideo3-pro aivideo3.1 aivideo3.1-fast aivideo3.1-pro',
  幻影创作:
    'sora2-landscape sora2-portrait sora2-landscape-8s sora2-portrait-8s sora2-landscape-10s sora2-portrait-10s sora-2-landscape sora-2-portrait sora-2-landscape-8s sora-2-portrait-8s sora-2-landscape-10s sora-2-portrait-10s sora2-pro-landscape-10s sora2-pro-portrait-10s sora2-pro-landscape-15s sora2-pro-portrait-15s sora2-pro-landscape-25s sora2-pro-portrait-25s',
  '幻影创作 15s': 'sora2-landscape-15s sora2-portrait-15s sora-2-landscape-15s sora-2-portrait-15s',
  万相视频: 'wan2.6-t2v wan2.6-i2v wan2.6-i2v-flash wan2.2-animate-mix wan2.2-animate-move',
  万相图片: 'wan2.7-image-pro',
  生图改图: 'banana2 Banana Banana2 nano-banana nano-banana-2',
  装修设计: 'banana-pro',
  爆款复刻: 'qwen3-vl-flash',
  视频去字幕: 'remove_subtitle_standard',
  '视频去字幕(高级)': 'remove_subtitle_pro',
  happyhorse:
    'happyhorse-1.0-i2v-720p happyhorse-1.0-r2v-720p happyhorse-1.0-t2v-720p happyhorse-1.0-i2v-1080p happyhorse-1.0-r2v-1080p happyhorse-1.0-t2v-1080p',
  照片数字人: 'kling-avatar-high kling-avatar-std',
  文字生图: 'gpt-image gpt-image-2',
}

/** The label of each code. */
export const byCode = (labels: Record<string, string>) =>
  new Map(
    Object.entries(labels).flatMap(([label, codes]) =>
      codes.split(' ').map((code) => [code, label] as const),
    ),
  )

/**
 * Of two pairs with the same code a Map keeps the later, so a model's label would win over a
 * project's card name. Codes must match whole and in the same case, which is why `Banana` and
 * `Banana2` are listed apart. Projects with an empty card name are not in here.
 */
export const modelCodeLabels = new Map([...projectNames('card'), ...byCode(modelLabels)])

const workTypeLabels = new Map([
  ['image', '图片作品'],
  ['video', '视频作品'],
  ['digital_human', '数字人'],
  ['drama', 'AI短剧'],
  ['music', '音乐'],
  ['comic', '漫画推文'],
  ['copywriting', '文案'],
])

/**
 * The table of kinds uses this too, so a change here also changes how works are asked about and
 * deleted.
 */
export const isComic = (work: GenerationTask) => [work.project_code, work.model_code].includes('comic')

export const comicLabel = ({ mode }: GenerationTask) => (mode === 'mix' ? '混剪推文' : '漫画推文')

/** What made the work, as far as its record tells. */
export function modelName(work: GenerationTask): string {
  // This and the next checks come before `model_name`, since a Chinese name in the record would
  // otherwise win.
  if (work.model_code === 'hotcopy_work') return projects.hotcopy_work.card
  // The lookup knows just one name for `comic`; only this step can tell a `mix` apart.
  if (isComic(work)) return comicLabel(work)
  // These are known by their project code, while the lookup at the end goes by `model_code` alone.
  if (work.project_code === 'medical_process' || work.project_code === 'slim_process')
    return projects[work.project_code].card
  // One Chinese character is enough for the name to be shown as it is. A name in Latin letters is
  // passed over: with the code `kling-v3` the work is called `可灵 V3`.
  if (/[\u4e00-\u9fa5]/.test(work.model_name)) return work.model_name.trim()
  return modelCodeLabels.get(work.model_code) ?? ''
}

/** What made the work, in a few characters. */
export const workModelLabel = (work: GenerationTask) =>
  modelName(work) || (workTypeLabels.get(work.type) ?? 'AI作品')
