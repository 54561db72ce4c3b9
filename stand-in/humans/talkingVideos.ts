import { randomBytes } from 'node:crypto'
import { basename } from 'node:path'
import { isMarked } from '../content'
import { keepUpload, mediaAt } from '../files'
import { prices } from '../points/prices'
import { sample } from '../samples'
import { asNumber, asText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { startJob } from '../studio/jobs'
import { canSpeak } from './avatars'
import { talkingClip } from './talkingClip'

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

const fileAt = (address: string) => mediaAt(decodeURIComponent(new URL(address, 'http://localhost').pathname))

/** The sound there, if it is a speech of ours. */
export async function waveAt(address: string) {
  const sound = await fileAt(address)
  return sound?.toString('latin1', 0, 4) === 'RIFF' ? sound : undefined
}

/** The face speaks with the sound, where both are our own; other faces stay as they are. */
export async function videoOf(face: string, wave: Buffer | undefined) {
  const clip = face.startsWith(sample('')) ? await fileAt(face) : undefined
  if (!clip || !wave) return face
  const path = `/uploads/${randomBytes(6).toString('hex')}/${basename(face)}`
  keepUpload(path, talkingClip(clip, wave))
  return path
}

async function start({ account, body }: SignedInCall, kind: Kind): Promise<string> {
  const { project_code, model_code, price, least = 0, most = Infinity } = kind
  const text = asText(body.script_text) || asText(body.text)
  const face = asText(body.video_url) || clipOf(asText(body.image_url))
  if (isMarked(text)) throw refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  if (!asText(body.audio_url) || !(body.video_url || body.image_url)) throw refuse(400, '参数不完整')
  if (!canSpeak(account, asNumber(body.avatar_id))) throw refuse(400, '形象尚未同步完成')
  const wave = await waveAt(asText(body.audio_url))
  // Other sounds are as long as the client says.
  const seconds = wave ? (wave.length - 44) / wave.readUInt32LE(28) : asNumber(body.audio_duration) || 10
  const length = Math.ceil(seconds)
  const hasSubtitles = asNumber(body.subtitle_enabled) === 1
  const result_url = await videoOf(face, wave)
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
    result: { result_url, cover_url: `${result_url}?x-oss-process=video/snapshot,t_1000,f_jpg,w_400` },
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
