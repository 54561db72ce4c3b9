/*
 * Joins the phone gate, the content check and the transport into one client object. `get` and
 * `post` pass through `requirePhone` first, then through the content check where the method calls
 * for one, and only then reach `sendRequest`; a throw at either step keeps the request from going
 * out. The gate has to stay first, since the content check itself sends requests.
 */
import type { Fields } from '@/utils/values'
import { buildUrl, jsonHeader } from './address'
import { legacyApiNames, stripAppPrefix } from './legacyNames'
import { raiseLoginPopup, resetLoginLock } from './loginPrompt'
import { isPreModerated, runPreModeration } from './moderation'
import {
  askEmailLogin,
  bindPhonePage,
  needBindPhone,
  needsPhoneBinding,
  refreshEmailLoginStatus,
  requirePhone,
  usesEmailLogin,
} from './phoneBinding'
import { banAppealPage, isNetworkAvailable, type RequestOptions, sendRequest } from './request'
import { upload } from './upload'

export { isAudioUrl, isSocialShareLink } from './content'
export { ApiError, hasLoginEnded, loginEnded, mayHaveRun, ModerationError, saysNo } from './errors'
export type { ApiEnvelope, ApiResult } from './reply'
export type { RequestOptions } from './request'
export type { UploadOptions } from './upload'

/** The one road to the service. Methods are named "Service.Method". */
export const apiClient = {
  buildUrl,
  raiseLoginPopup,
  resetLoginLock,
  resetBindPhoneLock: bindPhonePage.reset,
  resetBanAppealLock: banAppealPage.reset,
  usesEmailLogin,
  askEmailLogin,
  refreshEmailLoginStatus,
  openBindPhonePage: bindPhonePage.open,
  needBindPhone,
  needsPhoneBinding,
  preModerationCheck: runPreModeration,
  isNetworkAvailable,

  async get<Data = Fields>(method: string, params: object = {}, options: RequestOptions = {}) {
    requirePhone(method)
    // The one GET whose parameters are checked like the body of a submit.
    if (method === 'Imitate.Generate') await runPreModeration(params, method)
    return sendRequest<Data>({ ...options, url: buildUrl(method, params), method: 'GET' })
  },

  async post<Data = Fields>(method: string, body: object = {}, options: RequestOptions = {}) {
    requirePhone(method)
    const name = stripAppPrefix(method)
    // The scene is the current name: `Generate/generateVideoPrompt` is checked as
    // `Generate.GenerateVideoPrompt`.
    if (isPreModerated(method)) await runPreModeration(body, legacyApiNames[name] ?? name)
    // The caller's headers come last and can replace the JSON content type.
    const header = { ...jsonHeader, ...options.header }
    return sendRequest<Data>({ ...options, header, url: buildUrl(method), method: 'POST', data: body })
  },

  /** Any other HTTP method; goes out unchecked. */
  async custom<Data = Fields>(
    method: string,
    httpMethod: string,
    params: object = {},
    options: RequestOptions = {},
  ) {
    // Only GET carries the parameters in the address; other methods send them as the body.
    const request =
      httpMethod === 'GET' ? { url: buildUrl(method, params) } : { url: buildUrl(method), data: params }
    return sendRequest<Data>({ ...options, ...request, method: httpMethod })
  },

  upload,
}
