import { dialogs } from '@/shell/dialogs'
import { neverLeft, ShellFailure } from '@/shell/failure'
import { net, type ShellReply } from '@/shell/net'
import { asNumber, asRecord, asText, type Fields, isRecord } from '@/utils/values'
import { useSession } from '../session/session'
import { buildHeaders, methodOf } from './address'
import { ApiError, hasLoginEnded } from './errors'
import { expireLogin } from './loginPrompt'
import { noticePage } from './noticePage'
import { type ApiResult, detectLoginExpiry, isRefusal, saysBanned, toError, toResult } from './reply'

export interface RequestOptions {
  /** No toast, dialog or login for this call; it still rejects. */
  silent?: boolean
  /** Runs right before the request leaves the phone, after all checks. Throwing stops it. */
  onLeave?: () => void
  header?: Record<string, string>
  /** Milliseconds; 5 minutes when not given. */
  timeout?: number
}

interface ServiceRequest extends RequestOptions {
  url: string
  method: string
  data?: unknown
}

export const defaultTimeout = 300_000
export const banAppealPage = noticePage('pages/user/ban-appeal')

let networkAvailable = false

/** Whether any request of this run has succeeded. */
export const isNetworkAvailable = () => networkAvailable

/** A login tells the service that it comes from the app. */
function withPlatform(url: string, data: unknown): unknown {
  if (!/login|register/i.test(methodOf(url))) return data
  if (data === undefined) return { platform: 'app' }
  const isPlain = isRecord(data) && !(data instanceof FormData)
  return isPlain ? { platform: 'app', ...data } : data
}

/** Sends a request and judges its reply. Whatever goes wrong, the user hears of it here unless `silent`. */
export async function sendRequest<Data = Fields>(request: ServiceRequest): Promise<ApiResult<Data>> {
  const { url, method, data, silent, timeout = defaultTimeout } = request
  const sentToken = useSession().getToken()
  request.onLeave?.()
  try {
    const reply = await net
      .request({ url, method, data: withPlatform(url, data), header: buildHeaders(request.header), timeout })
      .catch((failure: unknown) => {
        throw unreachable(failure, request)
      })
    if (detectLoginExpiry(reply.data)) throw expireLogin(sentToken, silent)
    if (reply.statusCode && reply.statusCode !== 200) throw brokenReply(reply, request)
    if (asRecord(reply.data).ret !== 200) throw refusal(reply.data, request)
    networkAvailable = true
    return toResult<Data>(reply.data)
  } catch (error) {
    logFailure(methodOf(url), error)
    throw error
  }
}

const unreachableTexts: [RegExp, string][] = [
  [/timeout/, '请求超时，请检查网络后重试'],
  [/abort|statusCode:-1/, '网络已断开，请检查网络连接'],
  [/1009|断开/, '似乎已断开与互联网的连接，请检查网络'],
  [/not connected|offline/, '设备未连接网络，请检查网络设置'],
  [/refused/, '服务器拒绝连接，请稍后重试'],
  [/fail/, '网络异常，请检查网络后重试'],
  [/^$/, '网络请求失败，请检查网络连接'],
]

function unreachable(failure: unknown, options: RequestOptions): ApiError {
  const reason = failure instanceof ShellFailure ? failure.errMsg : ''
  const [, message] = unreachableTexts.find(([words]) => words.test(reason))!
  const error = new ApiError(message, { originalError: failure, isAnswerLost: !neverLeft(failure) })
  // Until something has succeeded, the home page explains the missing network.
  if (!options.silent && networkAvailable) dialogs.toast({ title: message, duration: 2500 })
  return error
}

function brokenReply({ statusCode, data }: ShellReply, options: RequestOptions): ApiError {
  const { ret, msg } = asRecord(data)
  const error = new ApiError(`请求失败(HTTP ${statusCode})`, {
    statusCode,
    data,
    ...(isRefusal(data) ? { ret: asNumber(ret) } : { isAnswerLost: true }),
  })
  const busy = statusCode >= 500 ? '服务器繁忙，请稍后重试' : `网络请求失败(HTTP ${statusCode})`
  const content = ret ? asText(msg) || '服务器错误' : busy
  if (!options.silent) void dialogs.modal({ title: '失败', content, showCancel: false })
  return error
}

/** The error for a reply that says no. A banned user can appeal at once. */
export function refusal(body: unknown, options: RequestOptions): ApiError {
  const error = toError(body, '请求失败')
  if (saysBanned(body)) {
    void banAppealPage.open()
    return new ApiError(error.message, { isBanned: true, data: body })
  }
  if (!options.silent) dialogs.toast({ title: error.message, duration: 2500 })
  return error
}

/** Error lines reach the crash log; a lost network or login is no fault of ours. */
function logFailure(method: string, error: unknown) {
  const { message, data, originalError } = error as ApiError
  const log = hasLoginEnded(error) || originalError ? console.log : console.error
  log('[请求]', method, message, originalError ?? JSON.stringify(data)?.slice(0, 200) ?? '')
}
