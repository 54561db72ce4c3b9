import { randomUUID } from 'node:crypto'
import { isMarked } from '../content'
import { mediaAt } from '../files'
import { sample } from '../samples'
import { asText, refuseInside, type Call, type ServiceMethods } from '../service'
import type { Account } from '../state'

/** A picture or a clip that an outside platform makes. */
export interface PlatformTask {
  id: string
  /** What it is to show. */
  words: string
  startsAt: number
  readyAt: number
  file: string
  failure?: string
}

type Pool = [RegExp, string][]

/** What places look like, by their names. Each is also there as a clip. */
const views: Pool = [
  [/霓虹|街|城/, 'neon'],
  [/咖啡|茶/, 'coffee'],
  [/湖|雪/, 'lake'],
  [/海|公路/, 'sea'],
  [/家|客厅|铺|店|室/, 'room'],
  [/山|云/, 'ink'],
  [/月|夜|站/, 'moon'],
]
const others = (names: string): Pool => names.split(' ').map((name) => [/^$/, name])
const inFiles = (pool: Pool, before: string, after: string) =>
  pool.map(([words, name]): [RegExp, string] => [
    new RegExp(`${words.source}|/${name}\\.`),
    sample(before + name + after),
  ])
const places = inFiles([...views, ...others('house planet')], '', '.webp')
const clips = inFiles([...views, [/猫/, 'cat'], ...others('girl music sweet serum')], 'shot-', '.mp4')
const people = inFiles(
  [
    ...others('presenter-room presenter-studio presenter-office presenter-shop presenter-lake girl toy'),
    [/机器|机身/, 'robot'],
    [/熊猫/, 'panda'],
  ],
  '',
  '.webp',
)

/** One that suits the words, and none of those that came last. */
function choose(pool: Pool, words: string, { platformTasks }: Account) {
  const known = platformTasks.filter(({ file }) => pool.some(([, name]) => name === file))
  const last = known.slice(1 - pool.length).map(({ file }) => file)
  const free = pool.filter(([, file]) => !last.includes(file))
  return (free.find(([suits]) => suits.test(words)) ?? free[0]!)[1]
}

interface NewTask {
  words: string
  file: string
  startsAt: number
}

/** Starts a job of the platform. Words that fail do so only the first time. */
function startTask({ platformTasks }: Account, { words, file, startsAt }: NewTask): PlatformTask {
  const isAgain = platformTasks.some((task) => task.words === words)
  const task = {
    id: randomUUID(),
    words,
    file,
    startsAt,
    readyAt: startsAt + (words.includes('慢慢画') ? 180_000 : 8000),
    failure: words.includes('生成失败') && !isAgain ? '模型繁忙，生成超时' : undefined,
  }
  platformTasks.push(task)
  return task
}

/** Too many requests at once: the next one is taken. */
export function isThrottled({ platformTasks }: Account, words: string) {
  if (!words.includes('限流') || platformTasks.some((task) => task.words === words)) return false
  platformTasks.push({ id: randomUUID(), words, file: '', startsAt: 0, readyAt: 0 })
  return true
}

/** Pictures of places name their place. */
export function draw(account: Account, words: string, startsAt: number) {
  const [, place] = /场景背景图：([^。]*)/.exec(words) ?? []
  const file = place ? choose(places, place, account) : choose(people, words, account)
  return startTask(account, { words, file, startsAt })
}

/** `look` tells where it plays, by the name of the place or by its picture. */
export function startClip(account: Account, words: string, startsAt: number, look = words) {
  const task = startTask(account, { words, file: choose(clips, look, account), startsAt })
  if (words.includes('血腥')) task.failure = 'Output data may contain inappropriate content.'
  return task
}

export const taskState = ({ startsAt, readyAt, failure }: PlatformTask, now: number) =>
  now < startsAt ? 'PENDING' : now < readyAt ? 'RUNNING' : failure ? 'FAILED' : 'SUCCEEDED'

/** Where the platform shows a result for ten minutes. */
export const passingAddress = ({ file }: PlatformTask, { site, now }: Call) =>
  `${site}${file}?Expires=${Math.round(now + 600_000)}`

/** Takes a result over from the platform, for good. */
export async function keepResult(address: unknown, { site, now }: Call) {
  const url = URL.canParse(asText(address)) ? new URL(asText(address)) : undefined
  const isThere = url && Number(url.searchParams.get('Expires') ?? Infinity) > now
  if (!isThere || !(await mediaAt(url.pathname))) return refuseInside(400, '文件已过期，转存失败')
  return { oss_url: site + url.pathname }
}

const says = (http_code: number, code: string, message: string) => ({ http_code, data: { code, message } })

function startPicture(account: Account, sent: string, now: number) {
  const { input } = JSON.parse(sent) as { input?: { prompt?: string } }
  const words = asText(input?.prompt)
  if (!words) return says(400, 'InvalidParameter', 'prompt is required')
  if (isMarked(words) || words.includes('血腥'))
    return says(400, 'DataInspectionFailed', 'Input data may contain inappropriate content.')
  if (isThrottled(account, words)) return says(429, 'Throttling.RateQuota', 'Requests rate limit exceeded.')
  const { id } = draw(account, words, now + 2000)
  return {
    http_code: 200,
    data: { request_id: randomUUID(), output: { task_id: id, task_status: 'PENDING' } },
  }
}

export const modelPlatformMethods: ServiceMethods = {
  /** Hands a request on to the platform, and back what that says. */
  'Bailian.Proxy': (call) => {
    const { account, body, now } = call
    const [, wanted] = /^\/api\/v1\/tasks\/([^/]+)$/.exec(asText(body.path)) ?? []
    if (body.method === 'POST' && asText(body.path).endsWith('/image-synthesis'))
      return startPicture(account, asText(body.body), now)
    if (body.method !== 'GET' || !wanted) return says(404, 'InvalidURL', 'url error')

    const task = account.platformTasks.find(({ id }) => id === wanted)
    const task_status = task ? taskState(task, now) : 'UNKNOWN'
    const output: Record<string, unknown> = { task_id: wanted, task_status }
    if (task_status === 'FAILED') output.message = task!.failure
    if (task_status === 'SUCCEEDED') {
      const url = passingAddress(task!, call)
      if (task!.file.endsWith('.mp4')) output.video_url = url
      else output.results = [{ url }]
    }
    return { http_code: 200, data: { request_id: randomUUID(), output } }
  },

  'AiDrama.UploadCharacterPhoto': (call) => keepResult(call.body.photo_url, call),
  'AiDrama.uploadLocationPhoto': (call) => keepResult(call.body.photo_url, call),
  'AiDrama.UploadShotVideo': (call) => keepResult(call.body.video_url, call),
}
