/*
 * Answers the calls that turn a drama's shots into clips and the clips into a film. A single clip
 * is looked up by its own id among the account's tasks, while a batch goes into the drama's
 * `queue`, from which its progress is read. Both count on `AiDrama.deductPoints` having taken the
 * points: here clips are only attached to that charge, so that `refundClips` can return the cost
 * of those that fail. Composing reuses the drama's own job as the job of the film.
 */
import { isMarked } from '../content'
import { mediaAt } from '../files'
import { asNumber, asText, refuse, refuseInside, type ServiceMethods } from '../service'
import type { Account } from '../state'
import { clipRate, payWithCharge } from './dramaPoints'
import { dramaJob, titleOf } from './dramas'
import { join } from './film'
import { isThrottled, passingAddress, type PlatformTask, startClip, taskState } from './modelPlatform'

type Fields = Record<string, unknown>

function listOf<Item>(text: unknown): Item[] {
  try {
    // Malformed JSON and values that are no list both end as an empty list, which the callers
    // answer with a 400. The items are not checked against `Item`.
    const list: unknown = JSON.parse(asText(text))
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

const refused = (words: string, account: Account) =>
  isMarked(words)
    ? refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    : isThrottled(account, words)
      ? refuse(429, 'Too many requests, please try again later')
      : undefined

/** The shot itself: what follows in a prompt also tells of the one before. */
function wordsOf(prompt: string) {
  // Drops the leading image marks and cuts at the first new line that opens with 【. The place is
  // then read from the whole prompt, as its section was just cut off: `[Image 1] 小满转身` with a
  // later line `【场景背景参考】湖边：` gives `小满转身 湖边`.
  const description = prompt.replace(/^(\[Image \d+\]\s*)+/, '').split(/\n+【/)[0]!
  const [, place = ''] = /【场景背景参考】(.*?)：/.exec(prompt) ?? []
  return `${description} ${place}`.trim()
}

/**
 * `PENDING` has no entry, so `resultOf` falls back to `pending` for it.
 */
const batchStates: Record<string, string> = { RUNNING: 'submitted', SUCCEEDED: 'completed', FAILED: 'failed' }

/** A clip of the service's own queue, which also stores it. */
function resultOf([index, task]: [number, PlatformTask], now: number, site: string) {
  const state = taskState(task, now)
  const isDone = state === 'SUCCEEDED'
  const videoUrl = isDone ? site + task.file : ''
  return {
    index,
    status: batchStates[state] ?? 'pending',
    taskId: state === 'PENDING' ? '' : task.id,
    videoUrl,
    tailFrameUrl: isDone ? `${videoUrl}?x-oss-process=video/snapshot,t_1800,f_jpg,w_720,m_fast` : '',
    error: state === 'FAILED' ? task.failure : '',
  }
}

export const dramaClipMethods: ServiceMethods = {
  'AiDrama.createVideoTask': ({ account, body, now }) => {
    const words = wordsOf(asText(body.prompt))
    if (!words) return refuse(400, '请填写分镜描述')
    const refusal = refused(words, account)
    if (refusal) return refusal
    const task = startClip(account, words, now + 2000)
    const cost = clipRate(body.model, body.resolution) * asNumber(body.duration, 5)
    payWithCharge(account, [{ task, cost }])
    return { task_id: task.id }
  },

  'AiDrama.queryVideoTask': (call) => {
    // Searches only the caller's own account, so the id of another account's task counts as
    // missing.
    const task = call.account.platformTasks.find(({ id }) => id === call.body.task_id)
    if (!task) return refuseInside(404, '任务不存在')
    const state = taskState(task, call.now)
    return {
      status: { SUCCEEDED: 'completed', FAILED: 'failed' }[state as string] ?? 'processing',
      video_url: state === 'SUCCEEDED' ? passingAddress(task, call) : '',
      error: state === 'FAILED' ? task.failure : '',
    }
  },

  /** Makes many clips, each a little after the one before. */
  'AiDrama.startShotsGeneration': (call) => {
    const { account, body, now } = call
    const job = dramaJob(call)
    const shots = listOf<Fields>(body.shots)
    if (!shots.length) return refuse(400, '请选择要生成的分镜')
    for (const { description } of shots) {
      // All descriptions are checked before the first clip starts, so a refusal at the last shot
      // leaves the queue and the charge as they were.
      const refusal = refused(asText(description), account)
      if (refusal) return refusal
    }
    const { model, resolution } = JSON.parse(asText(body.config) || '{}') as Fields
    const clips = shots.map(({ index, description, duration, scenePhotos }, place) => {
      // An empty list of photos also turns into an empty string, and then the description decides
      // the look.
      const look = String(scenePhotos ?? '') || asText(description)
      const task = startClip(account, asText(description), now + 2000 + place * 1000, look)
      // Keyed by the shot's number: ordering a shot again replaces its task and keeps its place in
      // the progress list.
      job.drama.queue.set(asNumber(index), task)
      return { task, cost: clipRate(model, resolution) * asNumber(duration, 5) }
    })
    // With `job`, only a charge of this drama can match; `createVideoTask` passes none and gets
    // the account's newest unused shot charge.
    payWithCharge(account, clips, job)
    return { task_id: job.id, total: shots.length }
  },

  /** Tells of every shot that was ever queued, as it was ordered last. */
  'AiDrama.getShotsProgress': (call) => {
    const shot_results = [...dramaJob(call).drama.queue].map((entry) => resultOf(entry, call.now, call.site))
    const count = (wanted: string) => shot_results.filter(({ status }) => status === wanted).length
    const [total, completed, failed] = [shot_results.length, count('completed'), count('failed')]
    // Of five shots, three completed and one failed is still `running`. Once all have ended, a
    // single completed clip makes the batch `completed`; only five failures make it `failed`.
    const status = !total
      ? 'idle'
      : completed + failed < total
        ? 'running'
        : completed
          ? 'completed'
          : 'failed'
    return { status, completed, failed, total, shot_results }
  },

  /** From now on the drama is a film, however it is saved. One that can't be joined can be continued. */
  'AiDrama.ComposeVideo': async (call) => {
    const { body, now } = call
    const job = dramaJob(call)
    const clips = listOf<string>(body.video_urls).map((url) =>
      URL.canParse(url) ? new URL(url).pathname : url,
    )
    if (!clips.length) return refuse(400, '没有可合成的视频')
    const found = await Promise.all(clips.map((clip) => mediaAt(clip)))
    // One missing clip refuses the whole film, before the job or the film count is touched.
    if (found.includes(undefined)) return refuse(400, '分镜视频已过期，请重新生成')
    const { drama, record } = job
    const { genre, episodes: total_episodes } = drama.order
    // The count is read before it is raised, so this holds for the first order only, and the
    // staged failure below can't strike a second time.
    const isFirst = !drama.films++
    const result_url = join(clips)
    // A finite `readyAt` in place of `Infinity` is what ends the draft: `isDraft` no longer holds,
    // and `latestOf` finds the job again only once its failure is due.
    Object.assign(job, {
      record: { ...record, title: titleOf(drama), genre, total_episodes },
      startedAt: now,
      readyAt: now + 15_000,
      failure: isFirst && asText(body.shots).includes('拼接失败') ? '成片拼接失败，请重新提交' : undefined,
      result: { result_url, cover_url: clips[0]!.replace('.mp4', '.webp') },
    })
    return { composite_task_id: job.id }
  },
}
