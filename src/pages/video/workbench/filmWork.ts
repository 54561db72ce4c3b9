import { askRecord } from '@/service/askService'
import type { PaidStep } from '@/studio/workbench/usePaidSteps'
import { siteConfig } from '@/utils/site'
import { asNumber } from '@/utils/values'
import { filmState, isFilmRunning } from '@/works/film'
import { normalizeWorkItem } from '@/works/readWork'
import { filmStatusOf, readTask, type WorkItem } from '@/works/records'
import { filmPrice } from './options'
import { readResults, type ShotResult } from './storyboard'

/** A film as its workbench reads it: the task it is made from, and how far its shots are. */
export interface FilmWork extends WorkItem {
  results: ShotResult[]
  /** Points that the film has cost. */
  points: number
}

export async function askFilm(task_id: string, model_code: 'hotcopy' | 'hotcopy_work'): Promise<FilmWork> {
  const task = readTask(await askRecord('Generate.QueryHotcopyTask', { task_id }))
  const hasFilm = !['', 'draft'].includes(task.film_status)
  // Its `status` is the film's, not the task's.
  const film = readTask(hasFilm ? await askRecord('Generate.QueryHotcopyFilm', { task_id }) : {})
  const status = film.film_status || (film.status !== 'idle' && film.status)
  const work = normalizeWorkItem(Object.assign(task, { task_id, project_code: 'hotcopy', model_code }))
  const read = Object.assign(work, {
    film_status: status ? filmStatusOf(status) : task.film_status,
    film_url: film.result_url || film.film_url || task.film_url,
    audit_status: film.audit_status || task.audit_status,
    output_audit_status: film.output_audit_status || task.output_audit_status,
    is_blocked: film.is_blocked || task.is_blocked,
    blocked: film.blocked || task.blocked,
    results: readResults(film.shots ?? task.shots),
    points: asNumber(film.points_cost) || asNumber(task.film_points),
    filmError: film.error_msg,
  })
  // What is withheld is not to be seen piece by piece either.
  if (['blocked', 'review'].includes(filmState(read))) {
    read.film_url = ''
    for (const result of read.results) result.video_url = ''
  }
  return read
}

/** While a film is made, or lacks a shot, its storyboard stays as it is. */
export const mayEdit = (work?: FilmWork) =>
  work !== undefined && ['waiting', 'failed', 'planning'].includes(filmState(work))

/** It changes by itself, so it must be asked about again. */
export const isRunning = (work: FilmWork) =>
  isFilmRunning(work) ||
  (filmState(work) === 'check' &&
    work.results.some(({ status, isBlocked }) => !isBlocked && status !== 'done' && status !== 'failed'))

/** A refused shot can't be made again, so its film will never be finished. */
export const hasEnded = (work: FilmWork) =>
  ['done', 'review', 'blocked'].includes(filmState(work)) ||
  (filmState(work) === 'check' &&
    !isRunning(work) &&
    !failedShots(work.results).length &&
    work.results.some(({ isBlocked }) => isBlocked))

export interface Step {
  label: string
  /** The line below it. */
  note?: string
  /** Only time helps. */
  isIdle?: boolean
  /** Why nothing can be ordered now. */
  fault?: string
  paid?: PaidStep
}

/** How a film was ordered, wherever that was; without a resolution nobody here knows it. */
export interface Filmed {
  shots: readonly { shot_no?: unknown; seconds?: unknown }[]
  resolution: string | undefined
}

/** A failed shot is made again for its own price; the film then goes on by itself. */
export function retryStep(
  { task_id, results }: FilmWork,
  { shots, resolution }: Filmed,
  rates: Record<string, number>,
  shotNo = firstFailed(results),
): Step {
  if (!failedShots(results).includes(shotNo)) return { label: '重试失败镜头', fault: '没有可重试的镜头' }
  const shot = shots.find(({ shot_no }) => asNumber(shot_no) === shotNo)
  const price = shot && resolution ? filmPrice([shot], resolution, rates) : undefined
  return {
    label: `重试第 ${shotNo} 镜`,
    note: `${price === undefined ? '' : `${price} 积分 · `}补齐后自动合成成片`,
    paid: {
      price,
      request: { method: 'Generate.RetryHotcopyShot', body: { source_task_id: task_id, shot_no: shotNo } },
      failed: '重试失败',
      taken: '已重新提交，补齐后会自动继续合成',
    },
  }
}

export const failedShots = (results: ShotResult[]) =>
  results
    .filter(({ status, isBlocked }) => status === 'failed' && !isBlocked)
    .map(({ shot_no }) => shot_no)
    .sort((one, other) => one - other)
const firstFailed = (results: ShotResult[]) => failedShots(results)[0] ?? 0

export const doneShots = (results: ShotResult[]) =>
  results.filter(({ status, isBlocked }) => status === 'done' && !isBlocked).length
/** The clips that can be played and saved. */
export const clipsOf = (results: ShotResult[]) =>
  results
    .filter(({ status, video_url, isBlocked }) => status === 'done' && video_url && !isBlocked)
    .map(({ video_url }) => siteConfig.fullUrl(video_url))
/** How many of a film's shots are made. */
export const doneText = (results: ShotResult[], shots: readonly unknown[]) =>
  `${doneShots(results)} / ${shots.length} 镜`

/** What stands in the place of a shot's picture. */
export function shotLabel(result: ShotResult | undefined, isFilming: boolean): string {
  if (result?.isBlocked) return '不符合规范'
  const labels: Record<string, string> = { done: '已生成', running: '生成中', failed: '生成失败' }
  return labels[result?.status ?? ''] ?? (isFilming ? '排队中' : '待制作')
}
