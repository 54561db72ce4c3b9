import { askService } from '@/service/askService'
import { readPage } from '@/ui/list/usePagedList'
import { openPage } from '@/utils/page'
import type { Fields } from '@/utils/values'
import { normalizeWorkItem } from '@/works/readWork'
import { firstText, isUnfinished, paramsOf, readTask, type WorkItem } from '@/works/records'
import { stateText, statusText } from '@/works/states'

/** One page of a history, with its records as the works read them. */
async function loadJobs(method: string, params: Fields, read = (record: Fields) => record) {
  return readPage(await askService(method, params), (row) => normalizeWorkItem(readTask(read(row))))
}

export const loadVideos = (page: number, limit: number) => loadJobs('Video.History', { page, limit })

/** The latest ones, among which the user finds what they have just made. */
export const loadLatestVideos = () => loadJobs('Video.History', { type: 'video', per_page: 20 })

export const loadEdits = (page: number, per_page: number) =>
  loadJobs('VideoEdit.History', { page, per_page }, (record) => ({
    ...record,
    project_code: 'video_edit',
    // The works know only that it has not ended.
    status: Number(record.status ?? NaN) === 0 ? 'pending' : record.status,
  }))

export const isPlayable = ({ status, result_url }: WorkItem) => status === 'success' && result_url !== ''
export const play = ({ result_url }: WorkItem) =>
  openPage(`/pages/video/player?url=${encodeURIComponent(result_url)}`)

/** What the user has asked for, or the link that they have sent. */
export const wishOf = (work: WorkItem) =>
  firstText(paramsOf(work), 'prompt', 'video_prompt', 'content', 'video_url')

export const videoLabel = (work: WorkItem) => (isUnfinished(work) ? '生成中' : stateText(work))
export const editLabel = (work: WorkItem) =>
  isUnfinished(work) ? (work.status === 'pending' ? '待处理' : '处理中') : statusText(work.status)

const editNames: Record<string, string> = {
  ai_subtitle: 'AI智能字幕',
  ai_filter: 'AI视频滤镜',
  ai_bgm: 'AI背景音乐',
  ai_smart_edit: 'AI智能剪辑',
}
export const editName = (type: string) => editNames[type] ?? (type || '未知')
