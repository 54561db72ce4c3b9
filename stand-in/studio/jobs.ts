import { charge, movePoints } from '../points/ledger'
import { asText, dateText, refuse } from '../service'
import { newId, timeOf, type Account } from '../state'
import type { Drama } from './dramas'
import { filmRecord, type Film } from './film'

/** A paid job. It runs until `readyAt` on the client's clock and then has its result, or its points return. */
export interface Job {
  id: number
  taskId: string
  createdAt: number
  startedAt: number
  readyAt: number
  cost: number
  /** Creation counts, for a job that is not paid with points. */
  productions?: number
  /** Why it ends without a result. */
  failure?: string
  refunded?: boolean
  deleted?: boolean
  /** When its version in high definition is there, if one was ordered. */
  hdReadyAt?: number
  /** When somebody last opened a link to it. */
  sharedAt?: number
  /** What its record tells at any time. */
  record: Record<string, unknown>
  /** What its record tells besides once it has succeeded. */
  result: Record<string, unknown>
  /** What still changes afterwards, by the milliseconds since. */
  later?: (age: number) => Record<string, unknown>
  /** What is made of it on a workbench: the job itself is only the analysis or the storyboard. */
  film?: Film
  /** It has no end until its film is ordered. */
  drama?: Drama
}

/** The service names the models itself for which the app has no words. */
const modelNames: Record<string, string> = {
  ai_photo_train: '数字分身',
  ai_photo_gen: 'AI写真',
  'nano-banana': 'AI生图',
  role: '角色演员',
  short_story: '短故事',
  marketing_master: '营销大师',
  // Stories are ordered by the number of a model.
  '': '视频创作',
}
/** What the ledger calls a job. */
export const ledgerNames = ({ project_code, model_code }: Job['record']) => ({
  project_code: asText(project_code),
  model_code: asText(model_code),
  model_display_name: modelNames[asText(model_code) || asText(project_code)],
})

type NewJob = Pick<
  Job,
  'cost' | 'productions' | 'record' | 'result' | 'failure' | 'later' | 'film' | 'drama'
> & {
  seconds: number
}

export function startJob(account: Account, { seconds, ...job }: NewJob): Job {
  const { productions = 0 } = job
  if (account.productions < productions) throw refuse(400, '创作次数不足')
  charge(account, job.cost, ledgerNames(job.record))
  account.productions -= productions
  const id = newId()
  const startedAt = timeOf(account.client)
  const started = {
    ...job,
    id,
    taskId: `task_${id}`,
    createdAt: Date.now(),
    startedAt,
    readyAt: startedAt + seconds * 1000,
  }
  account.jobs.unshift(started)
  return started
}

/** Gives back what the jobs have cost that have failed by now. */
export function refundFailedJobs(account: Account) {
  const now = timeOf(account.client)
  for (const job of account.jobs) {
    if (!job.failure || job.refunded || now < job.readyAt) continue
    movePoints(account, job.cost, { ...ledgerNames(job.record), change_type: 'refund' })
    account.productions += job.productions ?? 0
    job.refunded = true
  }
}

export function jobRecord({ id, taskId, createdAt, startedAt, readyAt, cost, ...job }: Job, now: number) {
  const progress = Math.floor(((now - startedAt) / (readyAt - startedAt)) * 100)
  const film = job.film && filmRecord(job.film, now, now < readyAt ? progress : 100)
  const common = {
    id,
    task_id: taskId,
    points_cost: cost,
    created_at: dateText(createdAt),
    ...job.record,
    ...film,
  }
  if (now < readyAt) {
    return { ...common, status: progress < 10 ? 'pending' : 'processing', progress }
  }
  if (job.failure) return { ...common, status: 'failed', error_msg: job.failure }
  return { ...common, status: 'success', progress: 100, ...job.result, ...job.later?.(now - readyAt) }
}
