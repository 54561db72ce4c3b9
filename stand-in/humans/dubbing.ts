/*
 * Polishes a script with a fixed closing line, and lays a finished speech under the sea clip.
 * Unfit input is refused before any pause or charge.
 */
import { isMarked } from '../content'
import { charge } from '../points/ledger'
import { prices } from '../points/prices'
import { sample } from '../samples'
import { asNumber, asText, refuse, type ServiceMethods } from '../service'
import { pause } from '../state'
import { videoOf, waveAt } from './talkingVideos'

const charactersPerMinute = 240

export const dubbingMethods: ServiceMethods = {
  'AiTts.polishText': async ({ client, body }) => {
    const text = asText(body.text).trim()
    if (!text) return refuse(400, '请输入文本')
    if (isMarked(text)) return refuse(2002, '该内容不符合平台规则，请修改后重试')
    await pause(client, 1200)
    // A closing 。 or ！ goes first, since the added sentence brings its own 。.
    return { text: `${text.replace(/[。！]$/, '')}。心动不如行动，我们等你来！` }
  },

  /** Makes a speech into a video. The answer holds it, and no list. */
  'DigitalHuman.audioToVideo': async ({ account, client, body }) => {
    const length = asNumber(body.text_length)
    const speech = asText(body.audio_url)
    if (!speech || length <= 0) return refuse(400, '请先生成音频')
    // Begun minutes count in full: 240 characters cost one, 241 cost two.
    const points_cost =
      Math.max(1, Math.ceil(length / charactersPerMinute)) * prices.ai_tts!.action!.generate!
    charge(account, points_cost, { project_code: 'ai_tts' })
    await pause(client, 1500)
    // Without a WAV of ours waveAt gives undefined, and videoOf hands the clip back unchanged.
    return { video_url: await videoOf(sample('clip-sea.mp4'), await waveAt(speech)), points_cost }
  },
}
