/*
 * Has the service judge texts and media before a submit and turns a refusal into an error.
 * `runPreModeration` collects the contents, `check` answers each from the cache or by a request,
 * and `isRefusal` decides which verdicts stop the user. The requests go straight through `net`, so
 * they do not pass the phone gate or the content check of the client. The cache is shared by all
 * callers and is kept short by `remember`.
 */
import { net } from '@/shell/net'
import { asNumber, asRecord, asText, isRecord } from '@/utils/values'
import { buildHeaders, buildUrl, jsonHeader } from './address'
import { type Content, type ContentKind, contentOf } from './content'
import { ModerationError } from './errors'
import { legacyApiNames, stripAppPrefix } from './legacyNames'
import { preModeratedMethods } from './preModeratedMethods'

const checks: Record<ContentKind, { method: string; field: string; timeout: number }> = {
  text: { method: 'Content.CheckText', field: 'text', timeout: 30_000 },
  image: { method: 'Content.CheckImage', field: 'image_url', timeout: 30_000 },
  audio: { method: 'Content.CheckAudio', field: 'audio_url', timeout: 60_000 },
  video: { method: 'Content.CheckVideo', field: 'video_url', timeout: 200_000 },
}

export const moderationMessages: Record<ContentKind, string> = {
  text: '该内容不符合平台规则，请修改提示词后重试',
  image: '该图片不符合平台规则，请更换后重试',
  audio: '该音频不符合平台规则，请更换后重试',
  video: '该视频不符合平台规则，请更换后重试',
}

interface Verdict {
  /** Milliseconds when it arrived. */
  time: number
  /**
   * False does not yet mean refused; `isRefusal` also looks at the code and the message.
   */
  pass: boolean
  code: number
  message: string
}

const reuseFor = 30_000

/** Verdicts by text or address, the oldest first. */
const moderationCache: Record<ContentKind, Map<string, Verdict>> = {
  text: new Map(),
  image: new Map(),
  audio: new Map(),
  video: new Map(),
}

export function isPreModerated(method: string): boolean {
  const name = stripAppPrefix(method)
  return preModeratedMethods.has(name) || preModeratedMethods.has(legacyApiNames[name] ?? name)
}

/**
 * Asks the service about the texts in `data`, or about its media when it has no text. Only a clear refusal rejects,
 * with a `ModerationError`; a check that fails for another reason does not stop the user.
 */
export async function runPreModeration(data: unknown, scene = ''): Promise<void> {
  if (!isRecord(data)) return
  const usedScene = scene || asText(data._scene)
  // The checks run side by side, but the verdicts keep the order of the contents, so the first
  // refused field is reported whichever reply arrives first. A failed check yields undefined
  // instead of rejecting, and so cannot hide another's refusal.
  const verdicts = await Promise.all(contentOf(data).map((content) => check(content, usedScene)))
  const refusal = verdicts.find((verdict) => verdict && isRefusal(verdict))
  if (refusal) throw new ModerationError(refusal.message, refusal.code)
}

async function check({ kind, value }: Content, scene: string): Promise<Verdict | undefined> {
  const known = moderationCache[kind].get(value)
  if (known && Date.now() - known.time < reuseFor) return known

  const { method, field, timeout } = checks[kind]
  try {
    const { data: body } = await net.request({
      url: buildUrl(method, { scene: scene.trim() }),
      method: 'POST',
      header: buildHeaders(jsonHeader),
      data: { [field]: kind === 'text' ? value.slice(0, 2000) : value, scene },
      timeout,
    })
    if (!body) throw new Error('empty reply')
    const verdict = toVerdict(body, moderationMessages[kind])
    // Refusals and unclear answers are remembered as well as passes; an exception leaves nothing
    // behind.
    remember(kind, value, verdict)
    if (!verdict.pass && !isRefusal(verdict))
      console.warn('[审核] 跳过', method, verdict.code, verdict.message)
    return verdict
  } catch (error) {
    console.warn('[审核] 跳过', method, error)
    return undefined
  }
}

/**
 * The inner code and message go before the outer ones: `{ ret: 200, data: { code: 2002, msg: '换一句'
 * } }` gives code 2002 with that message. A 200 at either level passes.
 */
function toVerdict(body: unknown, defaultMessage: string): Verdict {
  const { code, msg, data } = asRecord(body)
  const payload = asRecord(data)
  return {
    time: Date.now(),
    pass: asNumber(code) === 200 || asNumber(payload.code) === 200,
    code: asNumber(payload.code ?? code),
    message: asText(payload.msg) || asText(msg) || defaultMessage,
  }
}

const refusalWords = /违规|不通过|block|不当信息|未通过安全审核|审核服务暂不可用|稍后重试/

/**
 * A code 500 with "稍后重试" refuses by its words, while one with "服务器错误" lets the user go on.
 */
const isRefusal = ({ pass, code, message }: Verdict) =>
  !pass && ([2001, 2002, 2003].includes(code) || refusalWords.test(message))

function remember(kind: ContentKind, value: string, verdict: Verdict) {
  const verdicts = moderationCache[kind]
  // Setting an existing key would keep its old place in the map; deleting it first moves it to the
  // end, and the loop below relies on the oldest standing first.
  verdicts.delete(value)
  verdicts.set(value, verdict)
  for (const [oldest, { time }] of verdicts) {
    // Stops at the first entry that is young enough once at most 500 remain. With 501 young
    // entries just the oldest goes; the new one has age 0 and stays.
    if (verdicts.size <= 500 && verdict.time - time < reuseFor) return
    verdicts.delete(oldest)
  }
}
