import { askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { asNumber, asRecord, asText } from '@/utils/values'
import type { Polish } from '../cards/polish'

const requestFor = (script: string) => `你是一个短视频口播文案专家。请对以下文案进行润色改写，要求：
1. 优化口语化表达，让句子更自然流畅
2. 增强节奏感和感染力，适合真人出镜口播
3. 适当添加语气词和停顿引导
4. 调整语序使表达更抓人，但不能改变核心信息
5. 必须输出与原文有明显区别的润色版本

原文案：
${script.trim()}

请直接输出润色后的完整口播文案（不要包含任何解释或前缀）：`

/** What "Copywriting.Generate" has written. Why there is no text stands beside the place for it. */
export function readCopy(payload: unknown): { text: string; reason: string } {
  const answer = asRecord(payload)
  const { content, msg } = { ...answer, ...asRecord(answer.data) }
  const isRefused = asNumber(answer.code) !== 0
  return { text: isRefused ? '' : asText(content).trim(), reason: asText(msg) }
}

/** Has a script written so that it is easy to speak and to listen to. */
export const polishScript: Polish = {
  label: '提示词智能优化',
  busy: 'AI润色中…',
  missing: '请先输入文案内容',
  done: '润色完成',
  failed: '润色失败，请重试',
  async ask(script) {
    const request = { prompt: requestFor(script), stream: false }
    const options = { verb: 'post', timeout: 120_000 } as const
    const { text, reason } = readCopy(await askService('Copywriting.Generate', request, options))
    if (!text && reason) throw new ApiError(reason)
    return text
  },
}
