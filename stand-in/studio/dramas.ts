import { isMarked } from '../content'
import {
  asNumber,
  asText,
  dateText,
  refuse,
  refuseInside,
  type ServiceMethods,
  type SignedInCall,
} from '../service'
import { pause, timeOf, type Account } from '../state'
import { planDrama, readScript, type DramaOrder, type DramaScript } from './dramaTexts'
import { startJob, type Job } from './jobs'
import { draw, startClip, type PlatformTask } from './modelPlatform'

type Fields = Record<string, unknown>

/** A script is written after a queue. */
interface Writing {
  orderedAt: number
  startsAt: number
  readyAt: number
  failure?: string
  /** The service gives up a script that gets nowhere. */
  isStuck: boolean
  /** Whether its end was told as news, whether the page knows the outcome, and has saved since. */
  isTold: boolean
  isFetched: boolean
  isSaved: boolean
}

/** What the service keeps of a drama, from its order to the film. */
export interface Drama {
  order: DramaOrder
  /** How often a script was ordered. */
  versions: number
  writing?: Writing
  script?: DramaScript
  /** As its user saved it last. */
  step: number
  status: string
  data?: Fields
  savedAt: number
  /** The clips that the service makes in its own time, by the numbers of their shots. */
  queue: Map<number, PlatformTask>
  /** How often a film was ordered. */
  films: number
}
export type DramaJob = Job & { drama: Drama }

function parsed(text: unknown): Fields {
  try {
    return { ...JSON.parse(asText(text)) }
  } catch {
    return {}
  }
}

const isDrama = (job: Job): job is DramaJob => Boolean(job.drama)
/** Its film is not ordered yet. */
export const isDraft = (job: Job): job is DramaJob => isDrama(job) && job.readyAt === Infinity

/** Also finds a dropped drama: a save brings it back, and its charges can still be returned. */
function dramaOf({ account, body }: SignedInCall) {
  const id = asNumber(body.task_id)
  return account.jobs.filter(isDrama).find((job) => job.id === id)
}

export function dramaJob(call: SignedInCall) {
  const job = dramaOf(call)
  if (!job) throw refuse(404, '任务不存在')
  return job
}

const orderOf = (fields: Fields): DramaOrder => ({
  idea: asText(fields.idea),
  genre: asText(fields.genre) || '都市',
  episodes: asNumber(fields.total_episodes ?? fields.episodes, 3),
  seconds: asNumber(fields.duration_per_episode, 30),
})

/** Nothing lists a drama before its script is ordered or something is saved. */
function startDrama(account: Account, fields: Fields): DramaJob {
  const drama: Drama = {
    order: orderOf(fields),
    versions: 0,
    step: 0,
    status: 'created',
    savedAt: 0,
    queue: new Map(),
    films: 0,
  }
  const job = startJob(account, {
    cost: 0,
    seconds: Infinity,
    record: { type: 'video', project_code: 'drama', model_code: 'drama' },
    result: {},
    drama,
  })
  job.deleted = true
  return job as DramaJob
}

const refusedText = () => refuse(2002, '该内容不符合平台规则，请修改提示词后重试')

/** Where the script stands that was ordered last. */
function stageOf({ writing, status }: Drama, now: number) {
  if (!writing || writing.isSaved) return status
  if (now < writing.startsAt) return 'script_pending'
  if (now < writing.readyAt || writing.isStuck) return 'script_running'
  return writing.failure ? 'script_failed' : 'script_generated'
}

const isWritten = ({ writing }: Drama, now: number) => Boolean(writing) && now >= writing!.readyAt

/** The last script that was written, until the page has saved it or another. */
function scriptOf(drama: Drama, now: number) {
  const { writing, order, versions } = drama
  if (isWritten(drama, now) && !writing!.failure && !writing!.isStuck)
    drama.script ??= planDrama(order, versions - 1)
  const saved = parsed(drama.data?.script_result)
  if (drama.script && !(writing?.isSaved && saved.shots)) return drama.script
  return saved.shots ? saved : undefined
}

/** What the service's lists tell about a drama without a film. */
export const draftRecord = ({ id, createdAt, drama }: DramaJob, now: number) => ({
  id,
  created_at: dateText(createdAt),
  title: titleOf(drama),
  genre: drama.order.genre,
  total_episodes: drama.order.episodes,
  status: stageOf(drama, now),
})
export const titleOf = ({ data, order }: Drama) => asText(data?.title) || order.idea

/** One whose film has failed can be continued. */
const latestOf = ({ jobs }: Account, now: number) =>
  jobs
    .filter(isDrama)
    .filter((job) => !job.deleted && (job.readyAt === Infinity || (job.failure && now >= job.readyAt)))
    .sort((one, other) => other.drama.savedAt - one.drama.savedAt)[0]

export const dramaMethods: ServiceMethods = {
  'AiDrama.create': ({ account, body }) => {
    if (!asText(body.idea)) return refuse(400, '请输入创意构思')
    if (isMarked(asText(body.idea))) return refusedText()
    return { task_id: startDrama(account, body).id }
  },

  'AiDrama.updateInfo': (call) => {
    const { drama } = dramaJob(call)
    const { direction, ...data } = parsed(call.body.data)
    if (isMarked(asText(direction))) return refusedText()
    const { idea, genre, episodes, seconds } = drama.order
    drama.order = orderOf({
      idea: direction ?? idea,
      genre,
      total_episodes: episodes,
      duration_per_episode: seconds,
      ...data,
    })
    return {}
  },

  'AiDrama.generateScript': (call) => {
    const { now } = call
    const job = dramaJob(call)
    const { drama } = job
    if (drama.writing && !isWritten(drama, now)) return { task_id: job.id }
    const { idea } = drama.order
    const isFirst = !drama.versions++
    const startsAt = now + (idea.includes('慢慢排') ? 300_000 : 4000)
    drama.script = undefined
    drama.savedAt = now
    drama.writing = {
      orderedAt: now,
      startsAt,
      readyAt: startsAt + 12_000,
      failure: isFirst && idea.includes('生成失败') ? '剧情过于简略，无法展开' : undefined,
      isStuck: isFirst && idea.includes('写不动'),
      isTold: false,
      isFetched: false,
      isSaved: false,
    }
    job.deleted = false
    return { task_id: job.id }
  },

  'AiDrama.queryScriptStatus': (call) => {
    const drama = dramaOf(call)?.drama
    if (!drama || (!drama.writing && !drama.data)) return { status: 'not_found' }
    const { writing } = drama
    const { now } = call
    if (!writing || writing.isSaved) return { status: 'script_generated', current_step: drama.status }
    const answer = {
      current_step: stageOf(drama, now),
      elapsed: Math.floor((Math.min(now, writing.readyAt) - writing.orderedAt) / 1000),
      stuck: false,
    }
    if (now < writing.startsAt) return { ...answer, status: 'pending' }
    if (now < writing.readyAt) return { ...answer, status: 'script_generating' }
    if (writing.isStuck)
      return { ...answer, status: 'script_generating', stuck: true, msg: '生成超时，请点击重新生成' }
    if (!writing.failure) return { ...answer, status: 'script_generated' }
    writing.isTold = writing.isFetched = true
    return { ...answer, status: 'failed', error_msg: writing.failure }
  },

  'AiDrama.getGeneratedScript': (call) => {
    const { drama } = dramaJob(call)
    const script = scriptOf(drama, call.now)
    if (!script) return refuseInside(400, '剧本尚未生成')
    if (drama.writing && isWritten(drama, call.now)) drama.writing.isTold = drama.writing.isFetched = true
    return { script }
  },

  'AiDrama.parseScript': async ({ client, body }) => {
    const text = asText(body.script_text)
    if (isMarked(text)) return refusedText()
    await pause(client, 6000)
    if (text.length < 20 || text.includes('解析失败'))
      return refuseInside(400, '没有识别到角色和对白，请检查剧本格式')
    return { script: readScript(text, asText(body.genre)) }
  },

  /** Without a task, it begins one. The data come back as they were sent. */
  'AiDrama.SaveProgress': (call) => {
    const { account, body, now } = call
    const data = parsed(body.data)
    const job = asNumber(body.task_id) ? dramaJob(call) : startDrama(account, data)
    const { drama } = job
    Object.assign(drama, { data, step: asNumber(body.step), status: asText(body.status), savedAt: now })
    drama.order = orderOf({ idea: drama.order.idea, ...data })
    if (isWritten(drama, now)) drama.writing!.isSaved = drama.writing!.isFetched
    if (isDraft(job)) job.deleted = false
    return { task_id: job.id }
  },

  /** Tells once how a script has ended. */
  'AiDrama.GetLatestTask': ({ account, now }) => {
    const job = latestOf(account, now)
    if (!job) return { has_task: false }
    const { drama, id } = job
    const { writing, order, data } = drama
    const isNews = isWritten(drama, now) && !writing!.isTold && !writing!.isStuck
    if (isNews) writing!.isTold = true
    return {
      has_task: true,
      task_id: id,
      current_step: stageOf(drama, now),
      failed_notice: isNews && Boolean(writing!.failure),
      generated_notice: isNews && !writing!.failure,
      step: drama.step,
      title: titleOf(drama),
      genre: order.genre,
      total_episodes: order.episodes,
      duration_per_episode: order.seconds,
      error_msg: (isWritten(drama, now) && writing!.failure) || '',
      characters: data?.characters ?? [],
      data: data ?? null,
    }
  },

  'AiDrama.AbandonTask': (call) => {
    dramaJob(call).deleted = true
    return {}
  },
}

/** A drama half done: its people and places have pictures, the first shots clips, and one has failed. */
export function addDrama(account: Account) {
  const idea = '阿铁只记得一片湖，插画师小满在雨夜的霓虹街捡到了这台旧机器人'
  const form = { idea, genre: '科幻', total_episodes: 3, duration_per_episode: 30 }
  const job = startDrama(account, form)
  const { drama } = job
  const script = planDrama(drama.order, 0)
  const locations = script.locations.map((place) => ({
    ...place,
    image: draw(account, `场景背景图：${place.name}。`, 0).file,
    imageTaskStatus: 'SUCCEEDED',
  }))
  drama.data = {
    ...form,
    title: script.title,
    ratio: '9:16',
    video_model: 'vidu-q3-turbo',
    resolution: '720P',
    fps: 24,
    script_result: JSON.stringify({ ...script, locations }),
    locations,
    props: script.props,
    characters: script.characters.map((person) => ({
      ...person,
      photo: draw(account, `角色名：${person.name}，${person.prompt}`, 0).file,
      imageTaskStatus: 'SUCCEEDED',
    })),
    shots: script.shots.map((shot, _originalIdx) => ({
      ...shot,
      _originalIdx,
      videoUrl: _originalIdx < 3 ? startClip(account, `${shot.location} ${_originalIdx}`, 0).file : '',
      filmedWith:
        _originalIdx < 3 ? { ratio: '9:16', resolution: '720P', videoModel: 'vidu-q3-turbo' } : undefined,
      error: _originalIdx === 3 ? '任务失败: 模型繁忙，生成超时' : '',
    })),
  }
  Object.assign(drama, { versions: 1, step: 2, status: 'shots_generated', savedAt: timeOf(account.client) })
  job.deleted = false
}
