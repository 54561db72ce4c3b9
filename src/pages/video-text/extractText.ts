/*
 * Defines the studio that turns a video into text. Either source ends in the same request, made by
 * extract: a link goes in directly, a local clip is stored first and its address used. The answer
 * is read by textIn, and a text that was found goes to the history through keep.
 */
import { type Clip, storeClip } from '@/media/upload/clips'
import { toolPrice } from '@/points/points'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { uiKit } from '@/utils/uiKit'
import { asRecord, asText, type Fields } from '@/utils/values'
import { addToHistory } from './history'

const extract = (videoUrl: string) => ({
  method: 'Generate.extractVideoText',
  body: { videoUrl },
})

/** The service wants to know the kind of this page's files. */
export const storeVideo = (clip: Clip, signal: AbortSignal) =>
  storeClip(clip, { signal, form: { type: 'video' } })

/**
 * A text inside data wins; the one beside it is used only when the first is empty.
 */
export const textIn = (answer: Fields) => asText(asRecord(answer.data).text) || asText(answer.text)

export const extractText = defineStudio({
  form: {
    source: 'link' as 'link' | 'local',
    link: '',
    clips: [] as Clip[],
    /** The last result: a reload must not lose it. */
    text: '',
  },
  projects: ['extract_video_text'],
  takes: {
    query(form, { url }) {
      if (!url) return
      // The source is set along with the link, or a form left on "local" would ignore it.
      Object.assign(form, { source: 'link', link: url })
      uiKit.toast('已自动粘贴内容', 'success')
    },
  },

  // For a clip the request is a function, so the upload starts when it is called and not whenever
  // a job is built. Its clip! relies on the check for a missing clip.
  job({ source, link, clips: [clip] }, prices) {
    const isLink = source === 'link'
    return {
      price: toolPrice(prices, 'extract_video_text'),
      checks: [isLink ? !link.trim() && '请输入视频链接' : !clip && '请先选择本地视频', hasPoints],
      request: isLink ? extract(link) : async (signal) => extract(await storeVideo(clip!, signal)),
      loading: isLink ? '正在解析视频...' : '正在语音识别...',
      failed: '提取失败，请稍后重试',
      result(answer) {
        const text = textIn(answer)
        if (!text) return '未提取到文案'
        return { route: '/pages/video-text/extractHistory', keep: () => addToHistory(text) }
      },
      success: { ending: 'page', toast: '文案提取成功' },
      report: { module_code: 'text_extract', module_title: '文案提取', module_icon: '📋', query_api: '' },
    }
  },
})
