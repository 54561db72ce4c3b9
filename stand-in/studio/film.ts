import { randomBytes } from 'node:crypto'
import { basename } from 'node:path'
import { isMarked } from '../content'
import { keepUpload, mediaAt } from '../files'
import { sample } from '../samples'
import { joinClips } from './joinClips'

type Fields = Record<string, unknown>

/** A shot that is filmed: it waits until `startsAt`, and has its clip or a failure at `endsAt`. */
interface FilmedShot {
  shot_no: number
  cost: number
  startsAt: number
  endsAt: number
  clip: string
  failure?: { error_reason: string; error_advice: string; blocked: boolean }
  isRefunded?: boolean
}

export interface FilmRun {
  shots: FilmedShot[]
  /** Where the joined film lies. */
  url: string
  paid: number
  returned: number
  /** Why the joined film is not to be had. */
  failure?: string
  /** Somebody looks at the finished film before it is handed out. */
  isReviewed: boolean
  wasCancelled?: boolean
}

export interface Film {
  /** The shots of the analysis, or the storyboard as it was saved. */
  shots: Fields[]
  /** How many a storyboard will have; undefined for an analysis. */
  planned?: number
  /** How often its storyboard was planned anew. */
  version?: number
  /** What was saved with the storyboard. */
  board?: Fields
  run?: FilmRun
}

const [shotTime, betweenShots, joiningTime, reviewTime] = [6000, 3000, 4000, 15_000]

/** What a shot shows, by its words. A film shows each clip once, as long as there are others. */
const clips: [RegExp, string][] = [
  [/猫/, 'cat'],
  [/咖啡/, 'coffee'],
  [/甜|蛋糕|美食/, 'sweet'],
  [/耳机|音乐/, 'music'],
  [/产品|瓶|罐|细节/, 'serum'],
  [/墨|国风|剑/, 'ink'],
  [/霓虹|街/, 'neon'],
  [/月/, 'moon'],
  [/湖|雪山/, 'lake'],
  [/海|船|日落|落日|太阳/, 'sea'],
  [/客厅|沙发|家/, 'room'],
  [/^/, 'girl'],
]
function clipFor(text: string, taken: string[]) {
  const free = clips.filter(([, name]) => !taken.includes(addressOf(name)))
  const [, name] = free.find(([words]) => words.test(text)) ?? free[0] ?? clips[taken.length % clips.length]!
  return addressOf(name)
}
const addressOf = (name: string) => sample(`shot-${name}.mp4`)

/** Has the clips joined, and answers where the film will lie. Its still is that of its first clip. */
export function join(addresses: string[]) {
  const film = `/uploads/${randomBytes(6).toString('hex')}/${basename(addresses[0]!)}`
  void Promise.all(addresses.map((address) => mediaAt(address)))
    .then((files) => joinClips(files as Buffer[]))
    .then((bytes) => keepUpload(film, bytes))
  return film
}

function failureOf(text: string, cost: number): FilmedShot['failure'] {
  if (isMarked(text))
    return { error_reason: '画面不符合平台规范', error_advice: '请修改这一镜的画面描述', blocked: true }
  if (!/生成失败/.test(text)) return undefined
  const error_reason = `这一镜生成超时，${cost} 积分已退回`
  return { error_reason, error_advice: '画面描述没有问题，直接重试即可', blocked: false }
}

interface OrderedShot {
  shot_no: number
  seconds: number
  text: string
}

/** Films shots one beside the other, or each from the end of the one before. `rate` is the price of a second. */
export function startRun(ordered: OrderedShot[], rate: number, now: number, isChained = false): FilmRun {
  const shots: FilmedShot[] = []
  for (const [index, { shot_no, seconds, text }] of ordered.entries()) {
    const cost = seconds * rate
    const startsAt = now + index * (isChained ? shotTime : betweenShots)
    shots.push({
      shot_no,
      cost,
      startsAt,
      endsAt: startsAt + shotTime,
      clip: clipFor(
        text,
        shots.map(({ clip }) => clip),
      ),
      failure: failureOf(text, cost),
    })
  }
  const texts = ordered.map(({ text }) => text).join()
  return {
    shots,
    url: join(shots.map(({ clip }) => clip)),
    paid: Math.ceil(shots.reduce((points, { cost }) => points + cost, 0)),
    returned: 0,
    failure: texts.includes('拼接失败') ? '成片拼接失败，积分已退回' : undefined,
    isReviewed: texts.includes('复核'),
  }
}

/** Makes a failed shot again. This time it succeeds. */
export function filmAgain(run: FilmRun, shot: FilmedShot, now: number) {
  run.paid += shot.cost
  Object.assign(shot, {
    startsAt: now,
    endsAt: now + shotTime,
    failure: undefined,
    isRefunded: false,
  } satisfies Partial<FilmedShot>)
}

const joinedAt = ({ shots }: FilmRun) => Math.max(...shots.map(({ endsAt }) => endsAt)) + joiningTime

export function runStatus(run: FilmRun | undefined, now: number) {
  if (!run) return ''
  const { shots, failure, wasCancelled } = run
  if (wasCancelled) return 'draft'
  if (shots.some(({ endsAt }) => now < endsAt)) return 'pending'
  if (shots.some((shot) => shot.failure)) return 'needs_check'
  if (now < joinedAt(run)) return 'rendering'
  return failure ? 'failed' : 'success'
}

/** What has come back by `now`, and not been told yet: shots without a clip, or the rest of a failed film. */
export function takeRefund(run: FilmRun, now: number) {
  let points = 0
  for (const shot of run.shots) {
    if (!shot.failure || shot.isRefunded || now < shot.endsAt) continue
    shot.isRefunded = true
    points += shot.cost
  }
  if (runStatus(run, now) === 'failed') points = run.paid - run.returned
  run.returned += points
  return points
}

/** Keeps the clips that are there, and answers the points for all others. */
export function cancelRun(run: FilmRun, now: number) {
  let points = 0
  for (const shot of run.shots) {
    if (now >= shot.endsAt) continue
    points += shot.cost
    shot.startsAt = shot.endsAt = Infinity
  }
  run.wasCancelled = true
  run.returned += points
  return points
}

export function shotResults(run: FilmRun | undefined, now: number) {
  return (run?.shots ?? []).map(({ shot_no, startsAt, endsAt, clip, failure }) => {
    const result = {
      shot_no,
      status: 'pending',
      video_url: '',
      error_reason: '',
      error_advice: '',
      blocked: false,
    }
    if (now < startsAt) return result
    if (now < endsAt) return { ...result, status: 'running' }
    return failure
      ? { ...result, status: 'failed', ...failure }
      : { ...result, status: 'success', video_url: clip }
  })
}

/** What both the works and the workbench learn about the film itself. */
export function filmFields({ run, planned }: Film, now: number) {
  const film_status = runStatus(run, now) || (planned ? 'draft' : '')
  const isHeld = film_status === 'success' && run!.isReviewed && now < joinedAt(run!) + reviewTime
  const isBlocked =
    isHeld || (film_status === 'needs_check' && run!.shots.some(({ failure }) => failure?.blocked))
  return {
    film_status,
    film_url: film_status === 'success' && !isHeld ? run!.url : '',
    film_points: run ? run.paid - (film_status === 'failed' ? 0 : run.returned) : 0,
    blocked: isBlocked,
    ...(isHeld && { audit_status: 'manual_block' }),
  }
}

/** What a work tells besides. `progress` is that of its analysis or storyboard. */
export function filmRecord(film: Film, now: number, progress: number) {
  const { shots, planned, run } = film
  const isReady = progress === 100
  return {
    ...filmFields(film, now),
    shot_total: isReady ? shots.length : 0,
    shot_done: shotResults(run, now).filter(({ status }) => status === 'success').length,
    ...(planned && { plan_total: planned, plan_done: Math.floor((planned * progress) / 100) }),
  }
}
