import { asRecord } from '@/utils/values'

/** Why a call failed. The message can be shown as it is, except "LOGIN_EXPIRED" and "NEED_BIND_PHONE". */
export class ApiError extends Error {
  isLoginExpired?: boolean
  isBanned?: boolean
  /** The service wants a bound phone number first. */
  needBindPhone?: boolean
  /** The content was refused. */
  __moderationBlocked?: boolean
  /** The service's own status number. */
  ret?: number
  /** The whole reply. */
  data?: unknown
  /** HTTP status, when that was the trouble. */
  statusCode?: number
  /** What the phone said, when no reply came. */
  originalError?: unknown
  /** The service has not said no: it may have done what it was asked for. */
  isAnswerLost?: boolean

  constructor(message: string, details: Partial<Omit<ApiError, keyof Error>> = {}) {
    super(message)
    Object.assign(this, details)
  }
}

/** The service has not taken the request: its user must sign in anew first. */
export const hasLoginEnded = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.isLoginExpired === true

export const loginEnded = () => new ApiError('LOGIN_EXPIRED', { isLoginExpired: true })

/** Whether the service has refused for good. A busy one has not: asked again, it may do it. */
export function saysNo(error: unknown): error is ApiError {
  const { ret = 0 } = error instanceof ApiError ? error : {}
  return ret !== 0 && ret !== 429 && ret < 500
}

/** Whether the job may run although it failed: the answer was lost. Sent again, it could be paid twice. */
export const mayHaveRun = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.isAnswerLost === true

/** The check before a submit refused the content; nothing was sent or charged. */
export class ModerationError extends ApiError {
  constructor(
    message: string,
    readonly code = 0,
  ) {
    super(message, { __moderationBlocked: true })
  }
}

const refusalCodes = [2002, 2003, 2004, 2006]
const refusalWords =
  /违规|审核|不通过|未通过|方便处理|聊点别的|换个话题|更换后重试|开小差|暂未就绪|不符合平台规范|不符合平台规则/

/** Whether the service refused the content, and not the request. */
export function isModerationBlock(error: { message: string; code?: unknown; data?: unknown }): boolean {
  const code = asRecord(error.data).code ?? error.code
  return refusalCodes.includes(Number(code)) || refusalWords.test(error.message)
}
