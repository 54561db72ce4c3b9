/*
 * Turns a request into the number of points that one copy costs. The nested table goes from
 * project to kind of option to option, and priceOf builds its keys from the request and reads it
 * in a fixed order of precedence. Model names may stand in for a missing project. When no table
 * answers, it throws a refusal with code 500 instead of returning a number, so a missing price
 * cannot pass for a free job. The flat prices stand beside this path and priceOf doesn't read
 * them.
 */
import { asText, refuse } from '../service'

/** The tenant's points by project, as `Tenant.GetPublicPointsConfig` hands them out. */
export const prices: Record<string, Record<string, Record<string, number>>> = {
  banana: { model: { banana2: 10, banana: 8 } },
  gpt_image: { model: { 'gpt-image-2': 10 } },
  seedream_image: { model: { 'seedream-5.0-pro': 12.5, 'seedream-5.0-lite': 10, seedream: 8 } },
  medical_process: { model: { 'gpt-image-2': 10 } },
  slim_process: { model: { 'gpt-image-2': 10 } },
  design: { base: { default: 15 } },
  inpaint: { base: { default: 10 } },
  imitate: { base: { default: 10 } },
  handhold: { base: { default: 10 } },
  tryon: { base: { default: 10 } },
  video_sales: { base: { default: 10 } },
  extract_video_text: { action: { default: 2 } },
  remove_watermark: { action: { default: 2 } },
  remove_image_subtitle: { action: { default: 15 } },
  // An analysis or a storyboard, then each second of the film.
  hotcopy: { action: { generate: 5 }, quality: { '480P': 3, '720P': 6, '1080P': 12 } },
  hotcopy_work: { action: { plan: 10 }, quality: { '480P': 3, '720P': 6, '1080P': 12 } },
  copywriting: { action: { generate: 2 } },
  geo: { action: { diagnose: 3, short: 3, medium: 5, long: 8 } },
  marketing_master: { action: { generate: 10 } },
  product_note: { action: { generate: 5 } },
  suno_music: { action: { generate: 50 } },
  ai_tts: { action: { generate: 10 } },
  veo: { quality: { '720p': 8, '1080p': 16, '4k': 18 } },
  remove_subtitle: { quality: { standard: 40, pro: 100 } },
  video_edit: {
    action: { ai_subtitle: 10, ai_enhance: 20, ai_bgm: 8, ai_smart_edit: 30, ai_speed: 3, ai_watermark: 3 },
  },
  grok: { duration: { 6: 8, 10: 12, 15: 18 } },
  wanxiang: {
    mode: { faceswap: 35, img2motion: 35, img2video: 2, text2video: 2, text2image: 1 },
    quality: { '720p': 0, '1080p': 1 },
    duration: { 5: 10, 10: 20, 15: 30 },
  },
  sora2: { combo: { 'sora-2_4': 8, 'sora-2_8': 12.5, 'sora-2_12': 18, 'sora-2-pro_25': 60 } },
  kling: {
    quality: {
      'kling-v2-6_720p': 6,
      'kling-v2-6_1080p': 9,
      'kling-v2-5-turbo': 4,
      'kling-v3_720p': 8,
      'kling-v3_1080p': 12,
    },
    combo: { 'kling-v2-1-master_5s': 50, 'kling-v2-1-master_10s': 95, 'kling-mix_per_second': 4 },
  },
  kling_official: {
    quality: {
      'kling-3.0-turbo_720p': 5,
      'kling-3.0-turbo_1080p': 7.5,
      'kling-3.0_720p': 8,
      'kling-3.0_1080p': 10,
      'kling-3.0_1080p_audio': 14,
      'kling-3.0_4k': 26,
      'kling-3.0_4k_audio': 30,
      'kling-3.0-omni_720p': 9,
      'kling-3.0-omni_1080p': 12,
      'kling-3.0-omni_1080p_audio': 16,
      'kling-3.0-omni_4k': 28,
      'kling-2.6_720p': 6,
      'kling-2.6_1080p': 8,
      'kling-2.6_1080p_audio': 12,
      'kling-2.5-turbo': 4,
    },
  },
  kling_official_image: {
    quality: { 'kling-image-2.1': 4, 'kling-image-3.0_1k': 8, 'kling-image-3.0_2k': 12 },
  },
  jimeng: {
    quality: {
      'seedance-2.0_480p': 4,
      'seedance-2.0_720p': 8,
      'seedance-2.0_1080p': 16,
      'seedance-2.0-fast_480p': 3,
      'seedance-2.0-fast_720p': 6,
      'seedance-2.0-fast_1080p': 12,
      'seedance-2.5_480p': 6,
      'seedance-2.5_720p': 12,
      'seedance-2.5_1080p': 24,
    },
  },
  // Each second of a clip, and each picture of a person or a place.
  ai_drama: {
    video: {
      vidu_q3_pro_540p: 3,
      vidu_q3_pro_720p: 6,
      vidu_q3_pro_1080p: 8,
      vidu_q3_turbo_540p: 2,
      vidu_q3_turbo_720p: 3,
      vidu_q3_turbo_1080p: 4,
      vidu_q2_pro_540p: 3,
      vidu_q2_pro_720p: 3,
      vidu_q2_pro_1080p: 8,
    },
    photo: { per_photo: 10 },
  },
  // Each picture of a story, or each started minute of a narration.
  comic: { step: { script: 0, image: 1, audio: 0, composite: 0 }, minute: { mix: 10 } },
  happyhorse: { duration: { 5: 60, 10: 110, 15: 160 } },
  digital_human: { videoretalk: { per_second: 6 } },
  liveportrait: { duration: { per_second: 6 } },
  digital_human_pro: { vpro: { per_second: 8 }, xpro: { per_second: 6 } },
  animateanyone: { duration: { per_second: 2.2 } },
  'demo-video': { duration: { 5: 60, 10: 120 } },
  certificate_photo: { change_bg: { default: 5 }, generate: { hot: 10 }, crop: { one_inch: 1 } },
}

/** Projects with one price. */
export const flatPrices = { ai_photo_train: 15, ai_photo_gen: 2 }

/**
 * What one copy costs: the first of these tables of its project that knows the ordered options tells it. The price in
 * the request is only what the client believes.
 */
export function priceOf({ project, model, size, quality, seconds }: Record<string, unknown>): number {
  // The project goes before the model as the key of the price table. Where that key is unknown,
  // the first project whose model table holds the code is taken, in the order written above:
  // 'gpt-image-2' alone is found in gpt_image, before medical_process and slim_process.
  const [owner, code] = [asText(project), asText(model)]
  // Some requests name only their model.
  const tables =
    prices[owner || code] ?? Object.values(prices).find(({ model: models }) => models && code in models)
  // The order is the precedence. Keys joined from model and seconds or model and size come first
  // because they are the most exact; the base price comes last. For sora2, model 'sora-2' with 8
  // seconds makes the key 'sora-2_8' and so 12.5 points.
  const options: [table: string, option: unknown][] = [
    ['combo', `${code}_${asText(seconds)}`],
    ['quality', `${code}_${asText(size)}`],
    ['quality', quality],
    ['quality', size],
    ['duration', seconds],
    ['model', code],
    ['base', 'default'],
  ]
  // A project has only some of these tables, so each step of the lookup may end in undefined.
  // Durations are written as numbers above, but object keys are text, so '6' finds the 8 points of
  // grok.
  const found = options.map(([table, option]) => tables?.[table]?.[asText(option)])
  // Compares with undefined because 0 is a price too: the '720p' quality of wanxiang holds 0 and
  // counts as found.
  const price = found.find((points) => points !== undefined)
  // The message names the project, or else the model, that needs an entry in the table.
  if (price === undefined)
    throw refuse(500, `本地服务没有“${owner || code}”的价格：stand-in/points/prices.ts`)
  // Nothing here multiplies by copies or seconds. 'seedance-2.5' at '480p' gives 6, so whoever
  // charges 12 seconds by the second has to make 72 of it.
  return price
}
