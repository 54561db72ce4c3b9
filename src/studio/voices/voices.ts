import { noteMade } from '@/media/upload/fileMark'
import { askRecord, askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { siteConfig } from '@/utils/site'
import { asRecord, asText, rowsOf } from '@/utils/values'

/** A voice as the service lists it: public, cloned by the user, or an audio that they have saved. */
export interface VoiceItem {
  id?: number | string
  /** What the service speaks with; a saved audio has none. */
  voice_id?: string
  voice_name?: string
  name?: string
  voice_desc?: string
  remark?: string
  desc?: string
  avatar?: string
  /** Of a public voice, such as "zhenren". */
  category?: string
  /** "upload" for a saved audio. */
  source?: string
  /** Of a saved audio. */
  audio_url?: string
  /** Ready samples. */
  sample_url?: string
  preview_url?: string
}

/** Tells voices apart, also those without a voice id. */
export const voiceKey = ({ voice_id, id }: VoiceItem) => voice_id || `upload_${id}`

/** It speaks no script: it is what was said once. */
export const isSavedAudio = ({ voice_id }: VoiceItem) => !voice_id

/** "晓晓（温柔女声）" is 晓晓, with a soft voice. Both kinds of brackets occur. */
export function voiceName({ voice_name, name, voice_desc, remark, desc }: VoiceItem) {
  // Some voices are called by a number.
  const whole = asText(voice_name || name)
  const bracket = ['（', '('].find((sign) => whole.includes(sign))
  const [main = '', ...rest] = bracket ? whole.split(bracket) : [whole]
  const style = rest.join(bracket).replace(bracket === '（' ? '）' : ')', '')
  return { main: main || whole, note: style || voice_desc || remark || desc || '' }
}

/** Two colours for each voice without a picture, and "dark" where white letters can't be read on them. */
const discs = [
  ['#667eea', '#764ba2'],
  ['#f093fb', '#f5576c'],
  ['#4facfe', '#00f2fe'],
  ['#43e97b', '#38f9d7'],
  ['#fa709a', '#fee140'],
  ['#30cfd0', '#330867'],
  ['#a8edea', '#fed6e3', 'dark'],
  ['#ff9a9e', '#fecfef'],
  ['#ffecd2', '#fcb69f', 'dark'],
  ['#ff6b6b', '#feca57'],
  ['#5ee7df', '#b490ca'],
  ['#c3cfe2', '#f5f7fa', 'dark'],
] as const

/** A voice has the same colours wherever it is shown. */
export function discOf({ voice_id = '' }: VoiceItem) {
  let hash = 0
  for (let at = 0; at < voice_id.length; at++) hash = (31 * hash + voice_id.charCodeAt(at)) | 0
  const [from, to, letters] = discs[Math.abs(hash) % discs.length]!
  return { ground: `linear-gradient(135deg, ${from}, ${to})`, isPale: letters === 'dark' }
}

/** One load brings the whole list. */
export const listSize = 100

export async function loadVoices(type: 'public' | 'my' | 'liveportrait'): Promise<VoiceItem[]> {
  const data = await askService('DigitalHuman.getCosyVoiceList', { page: 1, pageSize: listSize, type })
  const lists = [asRecord(data).list, asRecord(asRecord(data).data).list, data]
  // Only what the user has saved can be used without a voice id.
  const canBeUsed = ({ voice_id, id }: VoiceItem) => voice_id || (type !== 'public' && id)
  return rowsOf<VoiceItem>(lists.find(Array.isArray)).filter(canBeUsed)
}

export interface Pace {
  /** 1 is the usual one. */
  speed: number
  /** Up to 100. */
  volume: number
}

/** Has a text spoken; resolves to the address of the sound. */
export async function synthesize(voice_id: string, text: string, { speed, volume }: Pace): Promise<string> {
  const request = { voice_id, text, speed, volume }
  const options = { verb: 'post', timeout: 120_000 } as const
  const { audio_url } = await askRecord('DigitalHuman.synthesizeCosyVoice', request, options)
  if (!asText(audio_url)) throw new ApiError('未获取到音频')
  const url = siteConfig.fullUrl(asText(audio_url))
  noteMade(url, JSON.stringify(request))
  return url
}
