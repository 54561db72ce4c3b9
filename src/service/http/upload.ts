import { dialogs } from '@/shell/dialogs'
import { net } from '@/shell/net'
import { asRecord, asText, type Fields } from '@/utils/values'
import { useSession } from '../session/session'
import { buildHeaders, buildUrl } from './address'
import { ApiError } from './errors'
import { expireLogin } from './loginPrompt'
import { bindPhonePage } from './phoneBinding'
import { type ApiResult, detectLoginExpiry, toError, toResult } from './reply'
import { defaultTimeout } from './request'

export interface UploadOptions {
  /** Handle of a picked file; or give `file`. */
  filePath?: string
  file?: File
  /** Name of the part that carries the file. */
  name?: string
  formData?: Fields
  header?: Record<string, string>
  /** No login for this call. */
  silent?: boolean
  /** Leaves the user here when the service wants a bound phone. */
  silentBindPhoneError?: boolean
  /** No toast when the service refuses the content. */
  silentModerationError?: boolean
  onProgress?: (percent: number) => void
  /** In milliseconds. */
  timeout?: number
  /** Ends the upload. */
  signal?: AbortSignal
}

/** Sends one file. A lost network rejects with the phone's own `ShellFailure`. */
export async function upload<Data = Fields>(
  method: string,
  options: UploadOptions,
): Promise<ApiResult<Data>> {
  const { filePath, file, name = 'file', formData = {}, onProgress, signal } = options
  const sentToken = useSession().getToken()
  const transfer = net.upload({
    url: buildUrl(method),
    header: buildHeaders(options.header),
    timeout: options.timeout ?? defaultTimeout,
    filePath,
    files: file && [{ name, file }],
    name,
    formData,
    onProgress,
  })
  signal?.addEventListener('abort', transfer.abort)
  const reply = await transfer
  const body = parseBody(method, reply.statusCode, asText(reply.data))
  if (detectLoginExpiry(body)) throw expireLogin(sentToken, options.silent)
  if (asRecord(body).ret !== 200) throw refusal(body, options)
  return toResult<Data>(body)
}

function parseBody(method: string, statusCode: number, text: string): unknown {
  try {
    return JSON.parse(text.replace(/^\uFEFF/, ''))
  } catch (error) {
    const start = text.slice(0, 200).replace(/\r?\n/g, '\\n') || '(empty)'
    const details = `${method} HTTP ${statusCode} ${start}`
    console.error('[上传]', details)
    throw new ApiError(`JSON解析失败: ${(error as Error).message} ${details}`, { statusCode })
  }
}

function refusal(body: unknown, { silentBindPhoneError, silentModerationError }: UploadOptions): ApiError {
  const error = toError(body, '上传失败')
  if (error.needBindPhone) {
    error.ret = 2410
    if (!silentBindPhoneError) void bindPhonePage.open()
  }
  if (error.__moderationBlocked && !silentModerationError)
    dialogs.toast({ title: error.message, duration: 3000 })
  return error
}
