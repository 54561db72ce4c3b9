import { asNumber, asRecord, asText, type Fields } from '@/utils/values'
import { ApiError, isModerationBlock } from './errors'

/** The body of every reply of the service. */
export interface ApiEnvelope {
  /** 200: success. */
  ret: number
  msg?: string
  data?: unknown
}

export interface ApiResult<Data = Fields> {
  /** The payload's own status when it has one, else 200. */
  ret: number
  /** 200, or the payload's own refusal, such as 402: not enough points. */
  code: number
  data: Data | null
  msg: string
}

const cleanMessage = (msg: unknown) => asText(msg).replace(/^非法请求[：:]\s*/, '')

export function toResult<Data = Fields>(body: unknown): ApiResult<Data> {
  const { data, msg } = asRecord(body)
  const payload = asRecord(data)
  const status = 'ret' in payload ? payload : { ret: 200, msg }
  const ret = asNumber(status.ret)
  const code = ret >= 400 ? ret : 200
  // A few methods put their answer beside `data`.
  return { ...asRecord(body), ret, code, data: (data as Data) ?? null, msg: cleanMessage(status.msg) }
}

/** Whether the service itself says no, and not a gateway or half an answer in its place. */
export const isRefusal = (body: unknown) => asNumber(asRecord(body).ret, 200) !== 200

/** The error for a reply that refuses the call. */
export function toError(body: unknown, fallbackMessage: string): ApiError {
  const { ret, msg, data } = asRecord(body)
  const error = new ApiError(cleanMessage(msg) || fallbackMessage, {
    ret: asNumber(ret),
    data: body,
    isAnswerLost: !isRefusal(body),
  })
  if (isModerationBlock(error)) error.__moderationBlocked = true
  if (error.ret === 2410 || asRecord(data).need_bind_phone) error.needBindPhone = true
  return error
}

const loginWords = /登录|登錄|token|认证|認證|auth|unauthorized|login/i

export function detectLoginExpiry(body: unknown): boolean {
  const { ret, msg } = asRecord(body)
  return (ret === 401 || ret === 801) && loginWords.test(asText(msg))
}

export function saysBanned(body: unknown): boolean {
  const { ret, msg, data } = asRecord(body)
  const isBanText = cleanMessage(msg) === '账号已被封禁，如有疑问请联系客服申诉'
  return Number(asRecord(data).ban) === 1 || (Number(ret) === 2403 && isBanText)
}
