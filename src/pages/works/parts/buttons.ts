/*
 * Decides what a work's card, its sheet of rows and its preview tell and offer. Each function
 * takes the work alone, asks a chain of questions about it and returns at the first that fits, so
 * the order of the checks is the rule itself. Where blocking matters it is asked first, which
 * keeps a withheld work from being downloaded, shared or made again. The buttons carry only an
 * action name; nothing is carried out here.
 */
import { friendlyWorkError, isBlocked, isUnmappedWorkError } from '@/works/failures'
import { allroundActionLabel, filmState, hasStoryboard, hotcopyStatusText } from '@/works/film'
import {
  downloadUrl,
  hasPendingSubtitles,
  isAllroundPlanning,
  isAllroundWork,
  isDraft,
  isFilm,
  isProductNote,
  isUnfinished,
  type WorkItem,
} from '@/works/records'
import { failureOf, hasFailedFilm, isLeftToService } from '@/works/states'
import { readSeries } from '../kinds/series'

/** What a user can do with a work. */
export type WorkAction =
  | 'open'
  | 'download'
  | 'remake'
  | 'uploadTemplate'
  | 'delete'
  | 'refresh'
  | 'share'
  | 'complain'
  | 'openWorkbench'
  | 'copyError'

export interface WorkButton {
  text: string
  icon: string
  action: WorkAction
}

const button = (text: string, action: WorkAction, icon: string): WorkButton => ({ text, action, icon })

const download = button('下载', 'download', 'ri-download-2-line')
const remake = button('制作同款', 'remake', 'ri-magic-line')
const makeAgain = button('重新生成', 'remake', 'ri-refresh-line')
const share = button('分享', 'share', 'ri-share-forward-line')
const goOn = button('继续创作', 'remake', 'ri-quill-pen-line')
const readStoryboard = button('查看分镜', 'openWorkbench', 'ri-movie-2-line')
const complain = button('问题反馈', 'complain', 'ri-feedback-line')

/** A series of which some pictures have failed: the others are there. */
function partlyFailed({ status, _groupItems: stages }: WorkItem) {
  // A series is read only for a failed work with stages, and it is handed back only with at least
  // one picture, so callers can test the result for truth.
  const series = status === 'failed' && stages ? readSeries(stages) : undefined
  return series?.images.length ? series : undefined
}

/** What went wrong with a work, on its card; `reason` stands in place of a result. */
export function troubleOf(work: WorkItem) {
  if (isBlocked(work)) return { tag: '不符合规范', look: 'ui-tag--warn', reason: '该内容不符合平台规则' }
  // Asked before the status, because a film can fail while its work still has the status
  // "success".
  if (hasFailedFilm(work))
    return { tag: hotcopyStatusText(work), look: 'ui-tag--bad', reason: failureOf(work) }
  if (work.status !== 'failed') return undefined
  const series = partlyFailed(work)
  // With two failed pictures the tag reads "2 张失败". The reason stays empty because the other
  // pictures are a result to show.
  if (series) return { tag: `${series.failed} 张失败`, look: 'ui-tag--bad', reason: '' }
  const tag = work.project_code === 'hotcopy' && !isAllroundWork(work) ? '拆解失败' : '生成失败'
  return { tag, look: 'ui-tag--bad', reason: friendlyWorkError(work.error_msg) }
}

/** The button on a card. */
export function cardButton(work: WorkItem): WorkButton | undefined {
  if (isBlocked(work)) return hasStoryboard(work) ? readStoryboard : complain
  // Must come before the check for a failure, or a series with usable pictures could be offered to
  // be made again instead of opened.
  if (partlyFailed(work)) return button('查看图片', 'open', 'ri-image-line')
  if (failureOf(work)) return makeAgain
  // These works end here either way: without a finished film the card has no button, and the
  // checks below never see them.
  if (work.project_code === 'hotcopy')
    return filmState(work) === 'done' ? { ...download, text: '下载成片' } : undefined
  if (isDraft(work)) return goOn
  if (isUnfinished(work)) return undefined
  if (isAllroundWork(work)) return button(allroundActionLabel(work), 'openWorkbench', 'ri-pencil-line')
  // A file whose subtitles are still pending gets no button on the card, though it could already
  // be loaded.
  return downloadUrl(work) && !hasPendingSubtitles(work) ? download : undefined
}

/** The rows behind a card's three dots. */
export function sheetRows(work: WorkItem): WorkButton[] {
  const remove = { ...button('删除记录', 'delete', 'ri-delete-bin-line'), isBad: true }
  if (isBlocked(work)) return hasStoryboard(work) ? [readStoryboard, remove] : [remove]
  // Either code must be exactly "music". Songs can be neither remade nor uploaded as a template
  // from here.
  if ([work.model_code, work.project_code].includes('music'))
    return downloadUrl(work) ? [{ ...download, text: '下载音频' }, remove] : [remove]
  const upload = button('一键上传至平台（赚积分）', 'uploadTemplate', 'ri-upload-cloud-2-line')
  return downloadUrl(work) ? [remake, upload, remove] : [remake, remove]
}

/** The buttons below an open work; the first one is the main one. */
export function previewButtons(work: WorkItem): WorkButton[] {
  if (isBlocked(work)) return hasStoryboard(work) ? [readStoryboard, complain] : [complain]
  // An allround film comes in here whatever its status, any other film only after success. Another
  // film that failed therefore falls through to the buttons for failed works.
  if (isFilm(work) && (isAllroundWork(work) || work.status === 'success')) {
    const isDone = filmState(work) === 'done'
    const isReady = isAllroundWork(work) || isDone
    // A successful film that is not allround and not done yet gets "去生成成片" alone; once done it
    // gets "进入制作台" and the share button.
    const text = isAllroundPlanning(work) ? '排分镜中' : isReady ? '进入制作台' : '去生成成片'
    const open = button(text, 'openWorkbench', 'ri-movie-2-line')
    return isDone ? [open, share] : [open]
  }
  if (isDraft(work)) return [goOn]
  if (isUnfinished(work)) return [button('刷新状态', 'refresh', 'ri-refresh-line')]
  if (work.status === 'failed') {
    const copy = button('复制错误', 'copyError', 'ri-file-copy-line')
    return isUnmappedWorkError(work.error_msg) ? [makeAgain, complain, copy] : [makeAgain, complain]
  }
  // Without a download the remake button moves to the front and becomes the main one. Product
  // notes take this way even when they have a file.
  if (isProductNote(work) || !downloadUrl(work)) return [remake, share]
  return [download, remake, share]
}

export const restFollows = '其余图片稍后自动补齐'

/** What a card says about a video or a series that goes on by itself; an empty text for other works. */
export function filmNote(work: WorkItem): { text: string; isUrgent: boolean } {
  if (isLeftToService(work)) return { text: restFollows, isUrgent: false }
  if (work.status === 'success' && hasPendingSubtitles(work)) return { text: '字幕合成中', isUrgent: false }
  const text = filmState(work) === 'done' ? '' : hotcopyStatusText(work)
  // Urgency is decided by the shown words themselves, so a new wording in `hotcopyStatusText` has
  // to be repeated here. The empty text of a finished film is never urgent.
  return { text, isUrgent: ['待制作', '有镜头失败', '不符合规范'].includes(text) }
}
