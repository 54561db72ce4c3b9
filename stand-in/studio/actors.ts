/*
 * Keeps a user's actors as jobs of the project "role", with no store of their own. Adding one
 * checks the request and starts a job whose result is the cover; listing and naming actors filter
 * the account's jobs again. One entry point tells by the fields of the body whether to list, add
 * or remove. Removal sets a mark that the filter respects.
 */
import { isMarked } from '../content'
import { sample, samplePicture } from '../samples'
import { asNumber, asText, loginExpired, pageOf, refuse, type Call } from '../service'
import type { Account } from '../state'
import { tenant } from '../tenant'
import { jobRecord, startJob } from './jobs'

const actorJobs = ({ jobs }: Account) =>
  jobs.filter(({ deleted, record }) => !deleted && record.project_code === 'role')

/** Whether a story may name them. */
export const ownsActors = (account: Account, ids: unknown) =>
  (Array.isArray(ids) ? ids : []).every((wanted) =>
    actorJobs(account).some(({ id, failure }) => String(id) === asText(wanted) && !failure),
  )

/**
 * Any other status of a job becomes 0, which stands for an actor still being made.
 */
const states: Record<string, number> = { success: 1, failed: 2 }

/**
 * Without an account the list is empty rather than refused. The total from pageOf is dropped, so
 * the answer is a bare array.
 */
function listActors({ account, body, now }: Call) {
  const actors = account ? actorJobs(account) : []
  return pageOf(actors, body).list.map((job) => ({
    id: job.id,
    name: job.record.title,
    cover: job.result.cover,
    status: states[jobRecord(job, now).status] ?? 0,
  }))
}

function startActor(account: Account, name: string, cover: string, cost: number, failure?: string) {
  return startJob(account, {
    cost,
    seconds: 15,
    failure,
    record: { type: 'ai_tool', title: name, project_code: 'role', model_code: 'role' },
    result: { cover },
  })
}

/** An actor is a picture, a whole clip (30), or three seconds of one (10). */
function addActor({ account, client, body }: Call & { account: Account }) {
  const [url, name, type] = [asText(body.url), asText(body.name), asNumber(body.type)]
  if (!url || !name) return refuse(400, '请上传角色素材并填写名称')
  if (isMarked(url + name)) return refuse(2002, '该内容不符合平台规则，请更换后重试')
  // A missing start or end becomes -1 and so fails the check for clips of type 10. There, 2 to 5
  // passes, while 2 to 5.5 is too long and 2 to 2 is empty.
  const [start, end] = [asNumber(body.start, -1), asNumber(body.end, -1)]
  if (type === 10 && (start < 0 || end <= start || end > start + 3))
    return refuse(400, '请选择三秒以内的视频片段')
  // An address with "noface" in it still starts a job and answers an id; the failure shows later,
  // in the actor's status.
  const failure = url.includes('noface') ? '未识别到角色，消耗已退回' : undefined
  const cover = asText(body.cover) || samplePicture(name)
  // The client's own tenant values are spread last, so they override the shared price.
  const cost = asNumber({ ...tenant, ...client.tenant }.role_point)
  return { id: startActor(account, name, cover, cost, failure).id }
}

function removeActor({ account, body }: Call & { account: Account }) {
  const job = actorJobs(account).find(({ id }) => id === asNumber(body.id))
  if (!job) return refuse(404, '角色不存在')
  job.deleted = true
  return {}
}

/** The method for templates also keeps the actors, and tells by what it gets who is meant. */
export function actorAnswer({ account, ...call }: Call): unknown {
  const { body } = call
  // A url means adding, even when an id comes with it; an id alone means removing.
  const isChange = body.url !== undefined || body.id !== undefined
  // Undefined tells the caller that the request wasn't about actors. Type 1 asks for the list.
  if (!isChange) return asNumber(body.type) === 1 ? listActors({ account, ...call }) : undefined
  if (!account) return loginExpired
  return body.url === undefined ? removeActor({ ...call, account }) : addActor({ ...call, account })
}

/** Two whose names begin alike, one who failed and one who is still being made. */
export function addActors(account: Account) {
  const add = (name: string, picture: string, failure?: string) =>
    startActor(account, name, sample(`${picture}.webp`), 0, failure)
  const old = [
    add('小满', 'girl'),
    add('小满的猫', 'cat-1'),
    add('船长', 'robot', '未识别到角色，消耗已退回'),
  ]
  // A minute is more than the 15 seconds an actor takes, so these three are past their end while
  // the one added below has just started.
  for (const job of old) for (const time of ['startedAt', 'readyAt'] as const) job[time] -= 60_000
  add('阿橘', 'cat-3')
}
