import { ApiError } from '@/service/http'
import { refusal } from '@/service/http/request'
import type { StreamError } from '@/service/sse'
import { parseEvent } from '@/service/sse/events'
import { neverLeft, ShellFailure } from '@/shell/failure'
import { asText, type Fields } from '@/utils/values'

const brokenOff = '回复连接中断，请稍后再试'

/** What the user reads in place of the answer, by the first rule that fits. */
const texts: [(error: ApiError & StreamError) => unknown, string][] = [
  [({ statusCode }) => statusCode === 429, '当前请求较多，请稍后重试'],
  [
    ({ statusCode, message }) => statusCode === 413 || /context.*too.*long/is.test(message),
    '对话内容过长，请新建对话后继续',
  ],
  [({ message }) => message.includes('绑定手机号'), ''],
  [
    ({ ret, needBindPhone, message }) => ret === 2410 || needBindPhone || message.includes('NEED_BIND_PHONE'),
    '请先绑定手机号后再操作',
  ],
  [({ message }) => /moder|违规/i.test(message), '内容包含违规信息，请修改后重试'],
  [({ message }) => message.includes('LOGIN_EXPIRED'), '登录已过期，请重新登录'],
  [({ message }) => message === 'SSE_TIMEOUT', '等待回复超时，请稍后再试'],
  [
    (error) => error instanceof ShellFailure && /offline|not connected/.test(error.errMsg),
    '设备未连接网络，请检查网络设置',
  ],
  [({ statusCode = 0 }) => statusCode >= 500, '服务器繁忙，请稍后重试'],
  [(error) => error instanceof ShellFailure || /^(SSE_|HTTP )/.test(error.message), brokenOff],
]

export function failureText(error: unknown): string {
  if (!(error instanceof Error)) return brokenOff
  const text = texts.find(([fits]) => fits(error))?.[1]
  return text || error.message || '网络异常，请稍后重试'
}

/** Nobody has said no: the question may have been answered, and paid. */
export const isAnswerLost = (error: ApiError | StreamError) =>
  error instanceof ApiError
    ? error.isAnswerLost === true
    : !neverLeft(error) && !String(error.statusCode).startsWith('4')

const providerWords =
  /model_not_found|channel|quota|request id:|api[_ -]key|insufficient[_ -]balance|rate[_ -]limit/i

/** What an event of the kind "error" says. Its text can lie in JSON, or be meant for the service's own people. */
export function errorOf({ code, message, ban }: Fields): ApiError {
  const words = asText(message)
  const text = asText(parseEvent(words)?.message) || words
  const msg = providerWords.test(text) ? 'AI 服务暂时不可用，请稍后重试' : text || '请求失败，请稍后重试'
  return refusal({ ret: code, msg, data: { ban } }, { silent: true })
}
