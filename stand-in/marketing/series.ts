import { asNumber, asText, Refusal, refuse, type ServiceMethods } from '../service'
import { timeOf, type Account } from '../state'
import type { Job } from '../studio/jobs'
import { startCopy } from '../studio/video'
import { coverPlace } from './stagePictures'

type Fields = Record<string, unknown>

/** The pictures of a series belong together. The client orders them, and the service what the client has left out. */
export interface GroupTask {
  id: string
  /** What all pictures have in common, with a prompt for each. */
  base: Fields
  /** The pictures that are ordered, as far as the client has told. */
  marked: Set<number>
  reference: string
  isClaimed: boolean
  /** When the client was last heard of, on its clock. */
  heardAt: number
}

/** Longer than a client waits for its first picture. */
const patience = 10 * 60_000

const placesOf = ({ base }: GroupTask) => [...Array(asNumber(base.total_count)).keys(), coverPlace]
const missingOf = (group: GroupTask) => placesOf(group).filter((place) => !group.marked.has(place))
const picturesOf = ({ jobs }: Account, { id }: GroupTask) =>
  jobs.filter(({ record }) => record.group_id === id)
const orderOf = ({ record }: Job) => JSON.parse(asText(record.request_params)) as Fields

/** The works find the note with the first picture. */
function writeNote(account: Account, group: GroupTask, project: string, stages: string) {
  const pictures = picturesOf(account, group)
  const first = pictures.at(-1)
  if (!first) return
  const cover = pictures.find((job) => asNumber(orderOf(job).batch_index) === coverPlace)
  const meta = {
    title: `${project}日记：一步一步来`,
    content: `把每个阶段都画了下来：${stages}。\n\n每个人的情况不同，节奏也不同。画面由 AI 生成，仅作过程示意，具体方案请咨询专业人士。`,
    hashtags: [`#${project}`, '#变美日记', '#过程示意'],
    cover_url: cover?.result.result_url ?? '',
  }
  first.record.request_params = JSON.stringify({ ...orderOf(first), meta })
}

/**
 * Makes the pictures that were not marked as ordered, and charges them. A series whose first picture was never taken ends
 * without a word.
 */
export function completeSeries(account: Account) {
  const now = timeOf(account.client)
  for (const group of account.groupTasks.filter(({ heardAt }) => now - heardAt > patience)) {
    account.groupTasks.splice(account.groupTasks.indexOf(group), 1)
    const first = picturesOf(account, group).at(-1)
    if (!first) continue
    const { meta, images } = orderOf(first)
    const reference = group.reference || (images as string[])[0] || first.result.result_url
    const { prompts, cover_prompt, stage_names, project_name, ...base } = group.base
    try {
      for (const batch_index of missingOf(group)) {
        const prompt = batch_index === coverPlace ? cover_prompt : (prompts as unknown[])[batch_index]
        startCopy(account, { ...base, prompt, images: [reference], batch_index, group_id: group.id })
      }
    } catch (error) {
      // The points don't suffice for more.
      if (!(error instanceof Refusal)) throw error
    }
    if (!meta) writeNote(account, group, asText(project_name), (stage_names as string[]).join('、'))
  }
}

function heardOf({ groupTasks, client }: Account, id: unknown) {
  const group = groupTasks.find((group) => group.id === asText(id))
  if (!group) throw refuse(404, '任务组不存在')
  group.heardAt = timeOf(client)
  return group
}

export const seriesMethods: ServiceMethods = {
  'Video.groupTaskInit': ({ account, body, now }) => {
    const base = JSON.parse(asText(body.base_params)) as Fields
    const [id, reference] = [asText(body.group_id), '']
    account.groupTasks.push({ id, base, reference, marked: new Set(), isClaimed: false, heardAt: now })
    return {}
  },
  'Video.groupTaskMark': ({ account, body }) => {
    const { marked } = heardOf(account, body.group_id)
    for (const place of asText(body.indexes).split(',')) marked.add(asNumber(place))
    return {}
  },
  'Video.groupTaskLock': ({ account, body }) => {
    heardOf(account, body.group_id).reference = asText(body.lock_ref)
    return {}
  },
  /** Lets the first phone that asks order the rest. */
  'Video.groupTaskClaim': ({ account, body }) => {
    const group = heardOf(account, body.group_id)
    const indexes = group.isClaimed ? [] : missingOf(group)
    group.isClaimed = true
    return { data: { indexes } }
  },
  'Video.GenerateGroupNote': ({ account, body }) => {
    const group = heardOf(account, body.group_id)
    writeNote(account, group, asText(body.project_name), asText(body.stages))
    return {}
  },
}
