import { ownNote } from '@/service/session/ownNote'
import { events } from '@/shell/events'
import { asNumber, type Fields } from '@/utils/values'
import { normalizeWorkItem } from './readWork'
import { paramsOf, readTask, requestParam, type WorkItem } from './records'

/** How many pictures a series will have in all. The cover comes besides the stages. */
export const picturesOf = (stages: WorkItem[]) =>
  Math.max(stages.length, asNumber(requestParam(stages[0]!, 'total_count')) + 1)

export const seriesPercent = (stages: WorkItem[]) =>
  Math.round((100 * stages.filter(({ status }) => status === 'success').length) / picturesOf(stages))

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
