import { type PriceList, roundPoints } from '@/points/points'
import { askRecord } from '@/service/askService'
import type { Polish } from '@/studio/cards/polish'
import { hasPoints } from '@/studio/checks'
import { emptySpeechForm, type SpeechForm } from '@/studio/speech/speech'
import { defineStudio } from '@/studio/studio'
import { siteConfig } from '@/utils/site'
import { asNumber, asText } from '@/utils/values'
import { unsavedExports } from './unsavedExports'

interface DubbingForm extends SpeechForm {
  /** "clone": with a voice of the user's own. */
  mode: 'tts' | 'clone'
  /** What was written in the mode that is not shown. */
  otherScript: string
}

/** Marks count like any other text, blanks don't. */
export const lengthOf = (script: string) => script.replace(/\s/g, '').length

const perMinute = 240

/** Each minute begun is paid. A tenant makes it free with a negative price; 0 is none. */
export function exportPrice(script: string, prices: PriceList): number {
  const path = ['ai_tts', 'action', 'generate']
  const price = asNumber(prices.value(path)) < 0 ? 0 : prices.price(path, 10)
  return roundPoints(Math.max(1, Math.ceil(lengthOf(script) / perMinute)) * price)
}

const form: DubbingForm = { ...emptySpeechForm, mode: 'tts', otherScript: '' }

export const dubbing = defineStudio({
  form,
  projects: ['ai_tts'],

  job({ script, speech }, prices) {
    return {
      price: exportPrice(script, prices),
      checks: [!speech && '请先试听生成音频', hasPoints],
      request: {
        method: 'DigitalHuman.audioToVideo',
        body: { audio_url: speech?.url, text_length: lengthOf(script) },
      },
      loading: '合成视频中...',
      failed: '导出失败，请重试',
      result({ video_url }) {
        const video = siteConfig.fullUrl(asText(video_url))
        if (!video || !speech) return '没有收到视频，请查看积分明细'
        return { route: '/pages/audio/tts', keep: () => unsavedExports.add({ video, audio: speech.url }) }
      },
      success: { ending: 'page' },
    }
  },
})

export const polishDubbing: Polish = {
  label: '提示词智能优化',
  busy: 'AI 优化中...',
  missing: '请先输入文本',
  done: '优化完成',
  failed: '优化失败，请重试',
  ask: async (text) =>
    asText((await askRecord('AiTts.polishText', { text }, { verb: 'post', timeout: 120_000 })).text),
}
