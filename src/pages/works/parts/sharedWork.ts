import { askRecord, askService } from '@/service/askService'
import { hasLoginEnded } from '@/service/http'
import { wasRemoved } from '@/service/tasks'
import { asRecord, asText, type Fields, rowsOf } from '@/utils/values'
import { isComic } from '@/works/labels'
import { normalizeWorkItem, toProductNoteWork } from '@/works/readWork'
import { isMusicWork, isProductNote, readTask, type WorkItem } from '@/works/records'

/** There is no such work, or no longer. */
export class WorkGone extends Error {}

const readShared = (record: Fields): WorkItem => normalizeWorkItem(readTask({ ...record }))

/** Reads the work behind a link. It needs no login, and an old one must not stand in the way. */
export async function loadSharedWork(id: string, type: string): Promise<WorkItem> {
  const load = () => (type === 'product_note' ? loadNote(id) : loadRecord(id, type))
  return load().catch((error) => {
    if (hasLoginEnded(error)) return load()
    throw error
  })
}

/** The service refuses a link to a note that is gone. */
function tellIfGone(error: unknown): never {
  throw wasRemoved(error) ? new WorkGone(error.message) : error
}

async function loadNote(id: string) {
  const data = await askService('Tenant.productNoteShare', { id }).catch(tellIfGone)
  if (!data) throw new WorkGone('笔记不存在或已被删除')
  const record = asRecord(data)
  const task = readTask({ ...record, id })
  task.image_url = asText(record.product_image) || task.image_url
  task.created_at ||= asText(record.updated_at)
  toProductNoteWork(task)
  return readShared(task)
}

async function loadRecord(id: string, type: string) {
  const { list } = await askRecord('Video.Share', { id, ...(type && { type }) })
  const [task] = rowsOf(list)
  if (!task) throw new WorkGone('作品不存在')
  return readShared({ ...task, result: task.note_result ?? task.result })
}

/** What a link to the same work says. */
export function sharedQuery(work: WorkItem, type: string): string {
  const kinds: [name: string, is: boolean][] = [
    ['comic', ['comic', 'mix'].includes(type) || isComic(work)],
    ['drama', type === 'drama' || [work.model_code, work.project_code].includes('drama')],
    ['music', type === 'music' || work.type === 'music' || isMusicWork(work)],
    ['product_note', isProductNote(work)],
  ]
  const [kind] = kinds.find(([, is]) => is) ?? []
  return `id=${encodeURIComponent(work.id)}${kind ? `&type=${kind}` : ''}`
}
