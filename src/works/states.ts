import { asNumber } from '@/utils/values'
import { friendlyWorkError } from './failures'
import { filmState, hotcopyStatusText, isFilmRunning, percentOf } from './film'
import { isComic } from './labels'
import {
  hasPendingSubtitles,
  isDraft,
  isFilm,
  isMusicWork,
  isProductNote,
  isUnfinished,
  type WorkItem,
} from './records'

/** Films go on after their work counts as finished, and so do subtitles. */
export const needsPolling = (work: WorkItem) =>
  isUnfinished(work) ||
  (work.status === 'success' && hasPendingSubtitles(work)) ||
  (isFilm(work) && isFilmRunning(work))

/** A series whose phone has gone: the service makes the missing pictures some time later. */
export const isLeftToService = (work: WorkItem) =>
  isUnfinished(work) && work._groupItems !== undefined && !work._groupItems.some(isUnfinished)

/** A film that its user may go on with on another phone, without a word to this one. */
export const mayHaveGoneOn = (work: WorkItem) =>
  isFilm(work) && ['waiting', 'check', 'failed'].includes(filmState(work))

/** Stands before the question whether such a work shall be deleted. */
export const unfinishedLoss = '作品还在生成中，积分不会退回。'
/** What else is lost with a work that is deleted. The clips of a film without an end were paid for. */
export function lossOf(work: WorkItem): string {
  if (needsPolling(work)) return unfinishedLoss
  const clips = isFilm(work) && ['waiting', 'check'].includes(filmState(work)) ? asNumber(work.shot_done) : 0
  return clips ? `已生成的 ${clips} 个镜头会一起删除，积分不会退回，想留下请先到制作台下载。` : ''
}

/** What the user reads in place of a work that is still being made; an empty text once it has ended. */
export function waitingText(work: WorkItem): string {
  if (isDraft(work)) return '这部短剧还没完成，可以接着上次的进度继续创作'
  if (work.status === 'success' && hasPendingSubtitles(work)) return '字幕合成中，请稍后刷新...'
  if (!isUnfinished(work)) return ''
  const isQueued = isComic(work) && work.status === 'pending'
  const state = isProductNote(work) ? '笔记生成中' : isQueued ? '排队中' : '生成中'
  const progress = percentOf(work)
  return `${state}${progress ? ` (${progress}%)` : ''}${isMusicWork(work) ? '...' : '，请稍后刷新...'}`
}

/** Why a work has failed, as far as anybody may know. */
export const plainFailure = (work: WorkItem) =>
  isComic(work) || isMusicWork(work) ? '生成失败，请稍后再试' : '当前模型资源紧张，生成失败，请稍后再试'

/** The storyboard of such a film is there, and all points of the film are back. */
export const hasFailedFilm = (work: WorkItem) => isFilm(work) && filmState(work) === 'failed'

/** Why it has failed, for its owner; an empty text when it has not. */
export function failureOf(work: WorkItem): string {
  if (hasFailedFilm(work)) return '成片生成失败，积分已退回'
  return work.status === 'failed' ? friendlyWorkError(work.error_msg) || plainFailure(work) : ''
}

const statusTexts: Record<WorkItem['status'], string> = {
  draft: '未完成',
  success: '已完成',
  failed: '失败',
  processing: '生成中',
  pending: '排队中',
}
export const statusText = (status: WorkItem['status']) => statusTexts[status]
/** The same of a work, which may be a film. */
export const stateText = (work: WorkItem) => hotcopyStatusText(work) || statusText(work.status)
