/*
 * Lists voices, clones and deletes them, saves audios and speaks texts. The public voices are a
 * fixed list, while a user's own stand in account.voices, newest first, together with their saved
 * audios. To speak, pitchOf turns a voice_id into a pitch, speak makes a WAV of it, and the file
 * is kept under a new path. A cloned voice can be used at once but appears in the lists only when
 * its listedAt has come.
 */
import { randomBytes } from 'node:crypto'
import { isMarkedAddress, mediaRefusals } from '../content'
import { keepUpload } from '../files'
import { sample } from '../samples'
import {
  asNumber,
  asText,
  loginExpired,
  pageOf,
  type PublicMethods,
  refuse,
  type ServiceMethods,
} from '../service'
import { type Account, newId, pause, timeOf } from '../state'
import { speak } from './speech'

/** A voice that a user has cloned, or an audio that they have saved. */
export interface OwnVoice {
  id: number
  voice_name: string
  /** Empty for a saved audio. */
  voice_id: string
  /**
   * saveLivePortraitAudio sets it; a voice from addVoice has none.
   */
  audio_url?: string
  source?: string
  /** On the client's clock: the lists hold it from then on. */
  listedAt: number
}

/** By category: the name with its style, and the pitch in hertz. */
const publicVoices = Object.entries({
  zhenren: {
    '小雅（温柔女声）': 215,
    '阿哲（磁性男声）': 112,
    '周姐（爽朗带货）': 205,
    '老顾（纪录片旁白）': 98,
    '苏晚（深夜电台，轻声慢语）': 190,
    '陈老师（亲切讲解）': 125,
    '小满（元气少女）': 240,
  },
  tweet: {
    '大鹏（激情解说）': 130,
    '阿娇（情感故事）': 210,
    '说书人（悬疑推文）': 105,
    '七七（甜宠推文）': 235,
  },
  cartoon: { '豆豆（奶声童音）': 320, '胖虎（憨厚大叔）': 92, '小精灵（俏皮活泼）': 300 },
  english: { 'Emma(英文旁白)': 200, 'Jack(美式男声)': 115, 'Lily(英式女声)': 220 },
  other: { '粤语阿妹（粤语女声）': 215, '川妹子（四川话）': 225, '东北老铁（东北话）': 120 },
})
  .flatMap(([category, voices]) =>
    Object.entries(voices).map(([voice_name, pitch]) => ({ category, voice_name, pitch })),
  )
  .map((voice, index) => ({
    id: index + 1,
    voice_id: `voice_${voice.category}_${index + 1}`,
    ...voice,
  }))

/** Those of the demonstration. */
export const ownVoices: OwnVoice[] = [
  { id: 901, voice_name: '林小满的声音', voice_id: 'own_901', listedAt: 0 },
  { id: 902, voice_name: '我的播报腔（沉稳）', voice_id: 'own_902', listedAt: 0 },
  {
    id: 903,
    voice_name: '开场白录音',
    voice_id: '',
    audio_url: sample('song-morning.mp3'),
    source: 'upload',
    listedAt: 0,
  },
]

/** What the maker of the voices says about samples that it can't use. */
const sampleRefusals = Object.entries({
  静音: 'AudiosilentError: silent audio',
  太短: 'AudioShortError: the audio is too short',
  损坏: 'Audio.DecoderError: no valid audio stream',
})

/** A voice of the user's own, which the lists hold a little later. */
export function addVoice(account: Account, voice_name: string): OwnVoice {
  const id = newId()
  // The 7000 milliseconds hold the voice back from getCosyVoiceList, not from pitchOf, so the
  // voice_id that cloning returns works straight away.
  const voice = { id, voice_name, voice_id: `own_${id}`, listedAt: timeOf(account.client) + 7000 }
  account.voices.unshift(voice)
  return voice
}

/** Anyone may hear it in a public voice. */
const sampleText = '你好，这是一段试听音频'

/**
 * Public voices come first. An own voice draws its pitch from its id, between 110 and 220 hertz:
 * 901 % 12 is 1, which gives 120. Saved audios are passed over even if no voice is named, and an
 * unknown voice gives undefined.
 */
const pitchOf = (account: Account | undefined, wanted: string) =>
  publicVoices.find(({ voice_id }) => voice_id === wanted)?.pitch ??
  account?.voices
    .filter(({ voice_id }) => voice_id && voice_id === wanted)
    .map(({ id }) => 110 + (id % 12) * 10)[0]

export const hasVoice = (account: Account, wanted: string) => pitchOf(account, wanted) !== undefined

export const publicVoiceMethods: PublicMethods = {
  'DigitalHuman.getCosyVoiceList': ({ account, body, now }) => {
    // This answer comes before the check for an account, so visitors can browse the public voices.
    if (body.type === 'public') return pageOf(publicVoices, { ...body, page_size: body.pageSize })
    if (!account) return loginExpired
    // Saved audios have no voice_id and show up only in the list for liveportrait.
    const listed = account.voices.filter(
      ({ listedAt, voice_id }) => listedAt <= now && (voice_id || body.type === 'liveportrait'),
    )
    return pageOf(listed, { ...body, page_size: body.pageSize })
  },

  'DigitalHuman.synthesizeCosyVoice': async ({ account, client, body, site }) => {
    const text = asText(body.text)
    // Without an account, only this exact sentence is spoken.
    if (!account && text !== sampleText) return loginExpired
    const pitch = pitchOf(account, asText(body.voice_id))
    if (!text) return refuse(400, '合成文本不能为空')
    if (!pitch) return refuse(400, '音色不存在或已删除')
    await pause(client, 800)
    const path = `/uploads/speech/${randomBytes(6).toString('hex')}.wav`
    const speaker = { pitch, speed: asNumber(body.speed, 1), volume: asNumber(body.volume, 50) }
    keepUpload(path, await speak(text, speaker))
    // The address is a full one; waveAt later takes just the path from it.
    return { data: { audio_url: site + path } }
  },
}

export const voiceMethods: ServiceMethods = {
  'DigitalHuman.cloneCosyVoice': async ({ account, client, body }) => {
    const name = asText(body.voice_name)
    const url = asText(body.audio_url)
    if (!url || !name) return refuse(400, '请上传声音样本并填写音色名称')
    if (isMarkedAddress(url)) return refuse(2002, mediaRefusals.audio!)
    await pause(client, 1500)
    // The name decides, not the sound: a voice called 静音测试 is refused as silent audio. This comes
    // after the pause, as a success would.
    const refusal = sampleRefusals.find(([word]) => name.includes(word))
    return refusal ? refuse(500, refusal[1]) : { voice_id: addVoice(account, name).voice_id }
  },

  'DigitalHuman.deleteCosyVoice': ({ account, body }) => {
    const place = account.voices.findIndex(({ id }) => String(id) === asText(body.id))
    // Must come before the splice, which would take -1 as the last entry and remove that.
    if (place < 0) return refuse(404, '音色不存在或已删除')
    account.voices.splice(place, 1)
    return {}
  },

  'DigitalHuman.saveLivePortraitAudio': ({ account, body, now }) => {
    const audio_url = asText(body.audio_url)
    if (!audio_url) return refuse(400, '请上传音频')
    const saved = {
      id: newId(),
      voice_name: asText(body.voice_name),
      voice_id: '',
      audio_url,
      source: 'upload',
    }
    // Listed from this moment on, as the list accepts a listedAt equal to now.
    account.voices.unshift({ ...saved, listedAt: now })
    return {}
  },
}
