import { isYes } from '@/utils/values'
import { type GenerationTask, isFilm } from './records'

const blockedTexts = /不符合平台规则|内容违规|已被屏蔽/
const unsafeContent =
  /prompt_unsafe|content_filter|content_policy|content moderation|safety check|green net|inappropriate|flagged|blocked|rejected|violation|prohibited|output data may contain/i

const lacksSomething = ({ status, film_status }: GenerationTask) =>
  status === 'failed' || ['failed', 'needs_check'].includes(film_status)

/**
 * Somebody looks at a film before it is handed out. Of all other works these words say that they are withheld, and so
 * does `blocked` of a film that lacks a shot: that one was refused.
 */
export const isInReview = (work: GenerationTask) =>
  isFilm(work) &&
  !isYes(work.is_blocked) &&
  work.output_audit_status !== 'block' &&
  (work.audit_status === 'manual_block' || (isYes(work.blocked) && !lacksSomething(work)))

/** The service itself withholds the work. */
export const isBlockedByService = (work: GenerationTask) =>
  !isInReview(work) &&
  (work.is_blocked === 1 ||
    work.is_blocked === true ||
    isYes(work.blocked) ||
    work.audit_status === 'manual_block' ||
    work.output_audit_status === 'block')

/** The content broke the rules. Such a work can only be deleted or complained about. */
export function isBlocked(work: GenerationTask): boolean {
  if (isInReview(work)) return false
  if (isBlockedByService(work) || work.is_blocked === '1') return true
  if (work.block_label === '内容违规' || work.block_msg) return true
  const reason = work.status === 'failed' ? work.error_msg : ''
  return blockedTexts.test(reason) || unsafeContent.test(reason) || /unsafe/i.test(reason)
}

const both = (one: string, other: string) => `(?=.*${one})(?=.*${other})`

/** What the makers of the models say, and what the user reads instead. The first match counts. */
const messages: [RegExp, string][] = (
  [
    [[unsafeContent.source, 'unsafe content'], '提示词包含不合规内容，请修改后重试'],
    [
      [
        'quota exceeded|insufficient quota|out of quota|quota limit',
        both('credit', 'insufficient'),
        both('balance', 'insufficient'),
      ],
      '额度不足，请联系客服',
    ],
    [['timeout|timed out|deadline exceeded'], '请求超时，请稍后重试'],
    [
      ['overloaded|upstream_saturated|rate_limit|too many requests', both('concurrent', 'limit')],
      '服务繁忙，请稍后重试',
    ],
    [
      [
        'internal server error|service unavailable|server error|bad gateway|gateway timeout',
        '50[0234] | 50[0234]',
      ],
      '服务异常，请稍后重试',
    ],
    [
      [
        'unauthorized|invalid api key|permission denied|access denied|forbidden',
        both('authentication', 'failed'),
      ],
      '服务认证失败，请联系客服',
    ],
    [['resource exhausted|resource depleted|out of memory'], '服务资源紧张，请稍后重试'],
    [
      ['model not found|model unavailable|model error', both('model', 'not available')],
      '当前模型暂不可用，请稍后重试',
    ],
    [
      [
        'connection refused|connection error|network error|econnrefused|enotfound',
        both('dns', 'fail'),
        both('connect', 'fail'),
      ],
      '网络连接失败，请检查网络后重试',
    ],
    [
      ['invalid request|invalid parameter|bad request', both('unsupported', 'format')],
      '请求参数有误，请重试',
    ],
    [
      [
        'task failed|generation failed|processing failed|create failed|submit failed|error_code|error code',
        both('failed', 'generate'),
        both('failed', 'create'),
      ],
      '生成失败，请稍后重试',
    ],
  ] as const
).map(([words, message]) => [new RegExp(words.join('|'), 'is'), message])

const messageFor = (reason: string) => messages.find(([words]) => words.test(reason))?.[1]

/** Why a work failed, in words for its user. A reason that nobody foresaw is shown as it is. */
export const friendlyWorkError = (reason: string) => messageFor(reason) ?? reason

export const isUnmappedWorkError = (reason: string) => reason !== '' && !messageFor(reason)

/** The same on one line: of an unforeseen English report only its end says what went wrong. */
export function lastWords(reason: string): string {
  const text = friendlyWorkError(reason)
  const lines = text.split(/\r?\n/).filter((line) => line.trim())
  return /[\u4e00-\u9fa5]/.test(text) ? text : (lines.at(-1) ?? text)
}
