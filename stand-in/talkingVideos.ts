import { canSpeak } from './avatars'
import { isMarked } from './content'
import { mediaAt } from './files'
import { startJob } from './jobs'
import { prices } from './prices'
import { sample } from './samples'
import { asNumber, asText, refuse, type ServiceMethods, type SignedInCall } from './service'

interface Kind {
  project_code: string
  model_code: string
  /** Where the points for one second stand among the project's prices. */
  price: string
  /** Of a longer sound only the beginning is heard and paid. */
  least?: number
  most?: number
}

/** A portrait of ours has a clip of the same person; any other photo nods. */
const clipOf = (image: string) =>
  image.includes('/sample/presenter-') ? image.replace(/\.\w+$/, '.mp4') : sample('clip-nod.mp4')

/** How far the subtitles are, so many milliseconds after the video itself. */
function subtitlesAfter(age: number) {
  if (age < 4000) return { subtitle_status: 'asr' }
  return { subtitle_status: age < 8000 ? 'compositing' : 'success' }
}

/** Of the sound itself, where it is one of our own; other sounds are as long as the client says. */
async function lengthOf({ audio_url, audio_duration }: Record<string, unknown>) {
  const file = await mediaAt(new URL(asText(audio_url), 'http://localhost').pathname)
  const isWave = file?.toString('latin1', 0, 4) === 'RIFF'
  return isWave ? (file!.length - 44) / file!.readUInt32LE(28) : asNumber(audio_duration) || 10
}

async function start({ account, body }: SignedInCall, kind: Kind): Promise<string> {
  const { project_code, model_code, price, least = 0, most = Infinity } = kind
  const text = asText(body.script_text) || asText(body.text)
  const face = asText(body.video_url) || clipOf(asText(body.image_url))
  if (isMarked(text)) throw refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  if (!asText(body.audio_url) || !(body.video_url || body.image_url)) throw refuse(400, '参数不完整')
  if (!canSpeak(account, asNumber(body.avatar_id))) throw refuse(400, '形象尚未同步完成')
  const length = Math.ceil(await lengthOf(body))
  const hasSubtitles = asNumber(body.subtitle_enabled) === 1
  const { taskId } = startJob(account, {
    cost: Math.ceil(Math.min(most, Math.max(least, length)) * prices[project_code]![price]!.per_second!),
    seconds: 20,
    failure: text.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
    record: {
      type: 'digital_human',
      title: 'AI作品',
      project_code,
      model_code,
      request_params: JSON.stringify(body),
    },
    result: { result_url: face, cover_url: `${face}?x-oss-process=video/snapshot,t_1000,f_jpg,w_400` },
    later: hasSubtitles ? subtitlesAfter : undefined,
  })
  return taskId
}

/** People who speak: from a video, whose lips then move with the sound, or from a photo. */
export const talkingVideoMethods: ServiceMethods = {
  'DigitalHuman.submitVideoRetalk': async (call) => ({
    task_id: await start(call, {
      project_code: 'digital_human',
      model_code: 'aliyun_videoretalk',
      price: 'videoretalk',
    }),
  }),
  'DigitalHuman.submitLivePortrait': async (call) => ({
    task_id: await start(call, {
      project_code: 'liveportrait',
      model_code: 'liveportrait_video',
      price: 'duration',
      least: 2,
      most: 15,
    }),
  }),
  'DigitalHuman.submitProVproMerge': async (call) => ({
    search_id: await start(call, {
      project_code: 'digital_human_pro',
      model_code: 'niwaai_vpro',
      price: 'vpro',
    }),
  }),
  'DigitalHuman.submitProXproImageHuman': async (call) => ({
    search_id: await start(call, {
      project_code: 'digital_human_pro',
      model_code: 'niwaai_xpro',
      price: 'xpro',
    }),
  }),
}
