import { asNumber, asRecord, asText } from '@/utils/values'
import { isBlocked } from '@/works/failures'
import { firstText, paramsOf, requestParam, type WorkItem } from '@/works/records'

const coverPlace = 99

function stageNameOf(stage: WorkItem, place: number): string {
  if (asNumber(requestParam(stage, 'batch_index')) >= coverPlace) return '小红书封面'
  const [, described] = /当前阶段：([^。]+)/.exec(firstText(paramsOf(stage), 'prompt')) ?? []
  return stage.stage_name || described || `阶段 ${place + 1}`
}

function noteOf(stage: WorkItem) {
  const { title, content, hashtags, cover_url } = asRecord(requestParam(stage, 'meta'))
  const tags = Array.isArray(hashtags) ? hashtags.map(asText).filter(Boolean).join(' ') : ''
  const note = { title: asText(title), content: asText(content), tags, cover: asText(cover_url) }
  return note.title || note.content || tags ? note : undefined
}

/** How many pictures there are, such as "3/6 张" while others are missing. The cover comes besides the stages. */
export function countText(stages: WorkItem[]): string {
  const total = asNumber(requestParam(stages[0]!, 'total_count')) + 1
  return total > stages.length ? `${stages.length}/${total} 张` : `${stages.length} 张`
}

/** What the stages of a before-and-after series show together. */
export function readSeries(stages: WorkItem[]) {
  const visible = stages.map((stage, place) => ({ stage, place })).filter(({ stage }) => !isBlocked(stage))
  const isDone = ({ stage }: { stage: WorkItem }) => stage.status === 'success' && stage.result_url !== ''
  return {
    images: visible.filter(isDone).map(({ stage }) => stage.result_url),
    queue: visible
      .filter((entry) => !isDone(entry))
      .map(({ stage, place }) => ({
        name: stageNameOf(stage, place),
        state: stage.status === 'failed' ? '失败' : stage.status === 'pending' ? '排队中' : '生成中',
      })),
    failed: visible.filter(({ stage }) => stage.status === 'failed').length,
    isWaiting: visible.some((entry) => !isDone(entry) && entry.stage.status !== 'failed'),
    note: stages.map(noteOf).find(Boolean),
  }
}
