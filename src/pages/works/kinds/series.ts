/*
 * Turns the records of a picture series into what a view of it can show: finished pictures, a
 * queue of the others, the number of failures and the first note found. A blocked stage counts as
 * failed even if its status is success, so a stage is done, failed or, when neither, still
 * waiting.
 */
import { asNumber, asRecord, asText } from '@/utils/values'
import { friendlyWorkError, isBlocked } from '@/works/failures'
import { firstText, paramsOf, requestParam, type WorkItem } from '@/works/records'
import { coverPlace, picturesOf } from '@/works/series'

function stageNameOf(stage: WorkItem, place: number): string {
  // The cover shares the numbering of the stages, from coverPlace upwards, so its number is
  // checked before its prompt is read.
  if (asNumber(requestParam(stage, 'batch_index')) >= coverPlace) return '小红书封面'
  // From "三个月，当前阶段：开始。" this takes "开始", the text up to the next full stop. Without a match the
  // empty array leaves described undefined.
  const [, described] = /当前阶段：([^。]+)/.exec(firstText(paramsOf(stage), 'prompt')) ?? []
  return stage.stage_name || described || `阶段 ${place + 1}`
}

function noteOf(stage: WorkItem) {
  const { title, content, hashtags, cover_url } = asRecord(requestParam(stage, 'meta'))
  const tags = Array.isArray(hashtags) ? hashtags.map(asText).filter(Boolean).join(' ') : ''
  const note = { title: asText(title), content: asText(content), tags, cover: asText(cover_url) }
  // A cover picture alone does not make a note.
  return note.title || note.content || tags ? note : undefined
}

/** How many pictures there are, such as "3/6 张" while others are missing. */
export function countText(stages: WorkItem[]): string {
  const total = picturesOf(stages)
  return total > stages.length ? `${stages.length}/${total} 张` : `${stages.length} 张`
}

const reasonOf = (stage: WorkItem) =>
  stage.status === 'failed'
    ? friendlyWorkError(stage.error_msg)
    : isBlocked(stage)
      ? '该内容不符合平台规则'
      : ''

/** What the stages of a before-and-after series show together. */
export function readSeries(stages: WorkItem[]) {
  const isDone = (stage: WorkItem) =>
    stage.status === 'success' && stage.result_url !== '' && !isBlocked(stage)
  // Overlaps with waiting nowhere: a success that has no result_url and is not blocked is neither
  // done nor failed.
  const hasFailed = (stage: WorkItem) => stage.status === 'failed' || isBlocked(stage)
  return {
    images: stages.filter(isDone).map(({ result_url }) => result_url),
    queue: stages.flatMap((stage, place) =>
      isDone(stage)
        ? []
        : {
            name: stageNameOf(stage, place),
            state: hasFailed(stage) ? '失败' : stage.status === 'pending' ? '排队中' : '生成中',
            reason: reasonOf(stage),
          },
    ),
    failed: stages.filter(hasFailed).length,
    isWaiting: stages.some((stage) => !isDone(stage) && !hasFailed(stage)),
    note: stages.map(noteOf).find(Boolean),
  }
}
