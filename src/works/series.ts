import { apiClient } from '@/service/http'
import { buildHeaders, jsonHeader } from '@/service/http/address'
import { ownNote } from '@/service/session/ownNote'
import { events } from '@/shell/events'
import { net } from '@/shell/net'
import { pause } from '@/utils/pause'
import { asNumber, asRecord, type Fields } from '@/utils/values'
import { normalizeWorkItem } from './readWork'
import { paramsOf, readTask, requestParam, type WorkItem } from './records'

/** How many pictures a series will have in all. The cover comes besides the stages. */
export const picturesOf = (stages: WorkItem[]) =>
  Math.max(stages.length, asNumber(requestParam(stages[0]!, 'total_count')) + 1)

export const seriesPercent = (stages: WorkItem[]) =>
  Math.round((100 * stages.filter(({ status }) => status === 'success').length) / picturesOf(stages))

/** The cover's place among the pictures of a series. */
export const coverPlace = 99

/**
 * What is not marked is made by the service, and paid a second time. So it is told until the service has heard it, in
 * the name of whoever is signed in now, even if they have left by then.
 */
export function markerOf(group_id: unknown, ...places: number[]) {
  const url = apiClient.buildUrl('Video.groupTaskMark')
  const data = { group_id, indexes: places.join() }
  return async () => {
    for (let attempt = 0; attempt < 20; attempt++) {
      if (attempt) await pause(5000)
      const header = buildHeaders(jsonHeader)
      const request = net.request({ url, method: 'POST', header, data, outlivesPage: true })
      const reply = await request.catch(() => undefined)
      if (asRecord(reply?.data).ret === 200) return
    }
  }
}

const ended = ownNote<{ groups: unknown[] }>('ENDED_SERIES', { seconds: 86_400 })
export const hasEndedSeries = (group_id: unknown) => ended.read().groups?.includes(group_id) ?? false

/** What a deleted series still lacks is neither ordered by this phone nor made by the service. */
export function endSeries(group_id: unknown, stages: number) {
  ended.change(({ groups = [] }) => ({ groups: [...groups, group_id].slice(-50) }))
  void markerOf(group_id, ...Array(stages).keys(), coverPlace)()
}

/** The service completes what no phone orders about ten minutes after it has last heard of the series. */
const completedWithin = 20 * 60_000
export const isCompletedLater = (pictures: WorkItem[]) =>
  picturesOf(pictures) > pictures.length &&
  !hasEndedSeries(paramsOf(pictures[0]!).group_id) &&
  Math.max(...pictures.map(({ time }) => time)) > Date.now() - completedWithin

interface Refusal {
  /** The order that the service has refused. */
  order: Fields
  reason: string
}
/** The service keeps no record of what it refuses, and the rest of the series goes on. */
const refusals = ownNote<{ list: Refusal[] }>('REFUSED_PICTURES', { seconds: 30 * 86_400 })

export function noteRefusedPicture(order: Fields, reason: string) {
  refusals.change(({ list = [] }) => ({ list: [...list, { order, reason }].slice(-50) }))
  events.emit('works:added')
}

/** A series with the pictures that were refused; they stand among it as failed, unless they were made after all. */
export function withRefused(stages: WorkItem[]): WorkItem[] {
  const { group_id, project } = paramsOf(stages[0]!)
  const made = stages.map((stage) => paramsOf(stage).batch_index)
  const refused = (refusals.read().list ?? [])
    .filter(({ order }) => group_id && order.group_id === group_id && !made.includes(order.batch_index))
    .map(({ order, reason }) =>
      normalizeWorkItem(
        readTask({
          id: `refused ${group_id} ${order.batch_index}`,
          status: 'failed',
          error_msg: reason,
          project_code: project,
          request_params: order,
        }),
      ),
    )
  return [...stages, ...refused]
}

/** A refused picture is no record of the service's. */
export const isRefusedPicture = ({ id }: WorkItem) => String(id).startsWith('refused ')
