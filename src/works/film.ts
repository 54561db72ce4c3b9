import { asNumber, asRecord, isRecord } from '@/utils/values'
import { isBlocked, isInReview } from './failures'
import {
  firstText,
  isAllroundPlanning,
  isAllroundWork,
  isFilm,
  isUnfinished,
  paramsOf,
  type WorkItem,
} from './records'
import { seriesPercent } from './series'

/** How far a film is that is made shot by shot: first its analysis or plan, then the shots, then the whole. */
export type FilmState =
  | 'blocked'
  | 'planning'
  | 'analysing'
  | 'unread'
  | 'shooting'
  | 'joining'
  | 'review'
  | 'check'
  | 'failed'
  | 'done'
  | 'waiting'

const afterStart: Record<string, FilmState> = {
  pending: 'shooting',
  rendering: 'joining',
  needs_check: 'check',
  failed: 'failed',
}

export function filmState(work: WorkItem): FilmState {
  if (isInReview(work)) return 'review'
  if (isBlocked(work)) return 'blocked'
  if (isAllroundWork(work)) {
    if (isAllroundPlanning(work)) return 'planning'
  } else {
    if (isUnfinished(work)) return 'analysing'
    if (work.status === 'failed') return 'unread'
  }
  const { film_status, film_url, shots } = work
  // Until it has an address, it is still being joined.
  if (film_status === 'success') return film_url ? 'done' : 'joining'
  // One blocked shot does not block an all-round work: the user replaces it on the workbench.
  const hasBlockedShot = Array.isArray(shots) && shots.some((shot) => isRecord(shot) && shot.blocked)
  if (film_status === 'needs_check' && hasBlockedShot && !isAllroundWork(work)) return 'blocked'
  return afterStart[film_status] ?? 'waiting'
}

/** A film that was ordered once has its storyboard, also when it is withheld. */
export const hasStoryboard = (work: WorkItem) => isFilm(work) && !['', 'draft'].includes(work.film_status)

/** It goes on by itself, so it must be asked about again. */
export const isFilmRunning = (work: WorkItem) =>
  ['planning', 'analysing', 'shooting', 'joining', 'review'].includes(filmState(work))

const count = (value: unknown) => Math.trunc(asNumber(value))

function shootingText({ shot_done, shot_total }: WorkItem) {
  const total = count(shot_total)
  return total > 0 ? `视频生成中 · 第 ${Math.min(count(shot_done) + 1, total)}/${total} 镜` : '视频生成中'
}

function planningText({ plan_done, plan_total }: WorkItem) {
  return count(plan_total) > 0 ? `排分镜中 ${count(plan_done)}/${count(plan_total)}` : '排分镜中'
}

/** How much of a film is done, by its shots. */
export const filmPercent = (done: number, shots: number, isJoining = false) =>
  isJoining ? 96 : Math.min(99, Math.round((100 * done) / Math.max(1, shots)))

/** How many minutes a film still takes that lacks so many shots. */
export const filmMinutes = (missing: number) => Math.max(1, Math.round(1.5 * Math.max(1, missing)))

/**
 * How much of a work is done. A film counts its shots: what it calls progress is that of its analysis or storyboard. A
 * series counts its pictures.
 */
export function percentOf(work: WorkItem): number {
  if (work._groupItems) return seriesPercent(work._groupItems)
  const state = isFilm(work) && filmState(work)
  if (state === 'review') return 0
  if (state === 'joining' || state === 'shooting')
    return filmPercent(count(work.shot_done), count(work.shot_total), state === 'joining')
  return Math.round(asNumber(work.progress))
}

const texts: Record<FilmState, string | ((work: WorkItem) => string)> = {
  blocked: '不符合规范',
  planning: planningText,
  analysing: '拆解中',
  unread: '拆解失败',
  shooting: shootingText,
  joining: '视频生成中 · 正在拼接',
  review: '人工复核中',
  check: '有镜头失败',
  failed: (work) => (isAllroundWork(work) ? '生成失败' : '成片失败'),
  done: '已完成',
  waiting: '待制作',
}

/** The state of a film on its card; an empty text for every other kind of work. */
export function hotcopyStatusText(work: WorkItem): string {
  if (work.project_code !== 'hotcopy') return ''
  const text = texts[filmState(work)]
  return typeof text === 'string' ? text : text(work)
}

const actions: Record<FilmState, string> = {
  blocked: '不符合规范',
  planning: '排分镜中',
  analysing: '去制作',
  unread: '去制作',
  shooting: '视频生成中',
  joining: '正在拼接',
  review: '人工复核中',
  check: '有镜头失败',
  failed: '生成失败',
  done: '看成片',
  waiting: '去制作',
}

/** What the button to the workbench of an all-round work says. */
export const allroundActionLabel = (work: WorkItem) => actions[filmState(work)]

/** What its user had written before an all-round work was planned. */
export function ideaOf(work: WorkItem): string {
  const params = paramsOf(work)
  return firstText(asRecord(params.plan_input), 'idea') || firstText(params, 'prompt') || work.title
}
