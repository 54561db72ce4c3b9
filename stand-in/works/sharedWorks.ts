import { asText, refuse, type PublicMethods } from '../service'
import { allAccounts, timeOf } from '../state'
import { jobRecord } from '../studio/jobs'
import { note } from './works'

/** Opens a link, which names its work by its own id or by that of its task. Its author has then shared it. */
function sharedRecord(id: unknown) {
  for (const { client, jobs } of allAccounts) {
    const job = jobs.find((one) => !one.deleted && [String(one.id), one.taskId].includes(asText(id)))
    if (!job) continue
    job.sharedAt = timeOf(client)
    return jobRecord(job, job.sharedAt) as Record<string, unknown>
  }
  return undefined
}

/** The works behind shared links. They need no login. */
export const sharedWorkMethods: PublicMethods = {
  'Video.Share': ({ body }) => {
    const record = sharedRecord(body.id)
    return { list: record ? [record] : [] }
  },
  'Tenant.productNoteShare': ({ body }) => {
    const record = sharedRecord(body.id)
    return record ? note(record) : refuse(404, '笔记不存在')
  },
}
