/*
 * Runs series of story videos, whose episodes are jobs that share a shot_id. storyOrder tells from
 * the body whether to merge episodes, sharpen one, write on or begin a new story. A new story gets
 * its price first, then passes the checks of orderStory and becomes one job for each copy. To show
 * an episode, the request stored with the job is parsed again and laid under its present state, so
 * each job with a shot_id must keep a JSON object in request_params.
 */
import { randomBytes } from 'node:crypto'
import { isMarked } from '../content'
import { keepUpload, mediaAt } from '../files'
import { charge } from '../points/ledger'
import { sampleClip } from '../samples'
import { asNumber, asText, dateText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { newId, pause, timeOf, type Account } from '../state'
import { tenant } from '../tenant'
import { findJob, says } from '../works/works'
import { ownsActors } from './actors'
import { joinClips } from './joinClips'
import { jobRecord, startJob, type Job } from './jobs'

type Fields = Record<string, unknown>

/** The models for stories. Each has one price for a copy, whatever its length. */
const models = [
  {
    id: 11,
    status: 1,
    alias: '灵动 2.0',
    name: 'story-2',
    aspect_ratio: ['9:16', '16:9', '1:1'],
    duration_support: ['5', '10', '15'],
    deduct_point: 12,
    deduct_times: 1,
    support_role: 1,
  },
  {
    id: 12,
    status: 1,
    alias: '一镜到底',
    name: 'story-long',
    aspect_ratio: ['16:9', '21:9'],
    duration_support: [25],
    deduct_point: 30,
    deduct_times: 3,
    support_role: 0,
  },
  { id: 13, status: 1, name: '轻快短片', deduct_point: '6.5', deduct_times: 1, support_role: 1 },
  { id: 14, status: 0, alias: '灵动 1.0', name: 'story-1', deduct_point: 5, deduct_times: 1 },
]

/** A price in points and one in creation counts. */
type Price = [points: number, productions: number]

/**
 * The later spread wins, so a setting of the client replaces the one that all clients share.
 */
export const settingsOf = ({ client }: SignedInCall): Fields => ({ ...tenant, ...client.tenant })

/**
 * Keyed by video_type. The name for points comes first and the one for creation counts second, as
 * in Price.
 */
const speeds: Record<string, [string, string]> = {
  10: ['routine_video_point', 'routine_video_productions'],
  20: ['routine_video_point_fast', 'routine_video_productions_fast'],
  30: ['pro_video_point', 'pro_video_productions'],
}

/** The creator's prices are settings of the tenant. */
function creatorPrice(call: SignedInCall): Price {
  const settings = settingsOf(call)
  const [type, model] = [asNumber(call.body.type), `model_billing_${asText(call.body.video_model)}`]
  const isOn = (name: string) => asNumber(settings[name]) === 1
  // Two switches must be on: the general one and that of the model. For a video_model of x these
  // are model_billing_enable and model_billing_x_enable, and the price is then read from
  // model_billing_x_point and model_billing_x_productions.
  const hasOwnPrice = type === 1 && isOn('model_billing_enable') && isOn(`${model}_enable`)
  // An order of type 2 ignores the speed. One of type 1 without a price of its own falls back to
  // it: a video_type of 30 reads pro_video_point and pro_video_productions.
  const names = hasOwnPrice
    ? [`${model}_point`, `${model}_productions`]
    : type === 2
      ? ['ad_video_point', 'ad_video_productions']
      : (speeds[asText(call.body.video_type)] ?? [])
  return [asNumber(settings[names[0]!]), asNumber(settings[names[1]!])]
}

function modelPrice(call: SignedInCall): Price {
  const { model_id, aspectRatio, duration } = call.body
  // Without a model the story costs what a fast creator video does, whatever type the order names.
  // The body is replaced for the price alone; the job still stores the original one.
  if (!asText(model_id)) return creatorPrice({ ...call, body: { type: 1, video_type: 20 } })
  // A model with status 0 stays in the list that the app gets but can't be ordered. Ids are
  // compared as text, so 11 and '11' both match.
  const model = models.find(({ id, status }) => status && String(id) === asText(model_id))
  if (!model) throw refuse(404, '该模型已下线，请重新选择')
  // A model without a list takes any value, as model 13 does. Comparing as text lets the number 25
  // match '25'.
  const takes = (offered: unknown[] | undefined, wanted: unknown) =>
    !offered || offered.some((one) => asText(one) === asText(wanted))
  if (!takes(model.duration_support, duration)) throw refuse(400, '该模型不支持所选时长')
  if (!takes(model.aspect_ratio, aspectRatio)) throw refuse(400, '该模型不支持所选比例')
  return [asNumber(model.deduct_point), model.deduct_times]
}

/** Orders all copies or none. A story begins a series, or goes on with the one it names. */
function orderStory({ account, body }: SignedInCall, [point, productions]: Price, copies = 1) {
  const [prompt, title] = [asText(body.prompt), asText(body.product_name)]
  // Refusals are returned here but thrown in modelPrice, whose result has to be a price.
  if (isMarked(prompt + title)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  if (!prompt) return refuse(400, '请输入视频描述')
  if (!ownsActors(account, body.roleIds)) return refuse(404, '角色不存在或尚未完成，请重新选择')
  const paysPoints = asNumber(body.usage) === 1
  // The whole order is measured before the first job starts, so no copy runs alone: three copies
  // at 12 points need 36, and a balance of 30 starts none.
  if (paysPoints && account.points < point * copies) return refuse(402, '积分不足')
  if (!paysPoints && account.productions < productions * copies) return refuse(400, '创作次数不足')

  // Each job carries the price of one copy, in one currency, with 0 in the other. An order that
  // names no shot_id gets a new one inside this callback, so each copy begins a series of its own.
  const jobs = Array.from({ length: copies }, () =>
    startJob(account, {
      cost: paysPoints ? point : 0,
      productions: paysPoints ? 0 : productions,
      seconds: 20,
      failure: prompt.includes('生成失败') ? '生成失败，消耗已退回，请重试' : undefined,
      record: {
        type: 'video',
        title: title || 'AI作品',
        project_code: asNumber(body.type) === 3 ? 'short_story' : undefined,
        request_params: JSON.stringify(body),
        shot_id: asNumber(body.shot_id) || newId(),
      },
      result: sampleClip(prompt),
    }),
  )
  return { id: jobs[0]!.id, task_id: jobs[0]!.taskId }
}

/** A work as an episode of its series. */
function episode(job: Job, now: number): Fields {
  const record: Fields = says(jobRecord(job, now), 0, 0, 1, 2)
  // The order is spread first, so that the job's own values win over fields of the same name. The
  // shot_id must come from the record, since the order that began a series named none. For
  // complete_at the running time is added to the creation: created at 1000, started at 1500 and
  // ready at 21500 gives 21000.
  const order = JSON.parse(asText(record.request_params)) as Fields
  // 0 means never ordered, 1 under way and 2 done. With hdReadyAt at 120000, a look at 119999
  // gives 1 and one at 120000 gives 2, when the normal address is repeated as the HD one.
  const hd_status = job.hdReadyAt === undefined ? 0 : now < job.hdReadyAt ? 1 : 2
  return {
    ...order,
    id: job.id,
    task_id: job.taskId,
    shot_id: record.shot_id,
    status: record.status,
    error_msg: record.error_msg,
    result_url: record.result_url ?? '',
    hd_status,
    hd_result_url: hd_status === 2 ? record.result_url : '',
    cover: record.cover_url ?? '',
    image: undefined,
    image_urls: order.image ?? [],
    type: order.type ?? 1,
    video_model: order.model_id ?? order.video_model ?? '',
    point: job.cost,
    productions: job.productions ?? 0,
    create_at: record.created_at,
    complete_at: now < job.readyAt ? '' : dateText(job.createdAt + job.readyAt - job.startedAt),
  }
}

/**
 * The id is put into a body of its own, so that merge can look up several with one call. A job
 * without a shot_id is no episode and is refused as if it didn't exist.
 */
function findEpisode(call: SignedInCall, id: unknown) {
  const job = findJob({ ...call, body: { id } })
  if (!job.record.shot_id) throw refuse(404, '作品不存在')
  return job
}

export const episodeWithId = (call: SignedInCall) => episode(findEpisode(call, call.body.id), call.now)

export const episodesOf = ({ account, body, now }: SignedInCall) =>
  account.jobs
    .filter(({ deleted, record }) => !deleted && asText(record.shot_id) === asText(body.shot_id))
    .map((job) => episode(job, now))
    .reverse()

const hdPoints = 5

/** A second order is taken and paid like the first. */
function makeHd(call: SignedInCall) {
  const job = findEpisode(call, call.body.id)
  // The time alone isn't enough, because readyAt passes for a failing job as well.
  if (call.now < job.readyAt || job.failure) return refuse(400, '作品尚未完成，暂时无法高清')
  charge(call.account, hdPoints, { project_code: 'short_story', model_display_name: '视频高清' })
  // Set only after the charge, so a charge that throws leaves the episode as it was. A second
  // order moves the time on, and the episode counts as under way for another 20 seconds.
  job.hdReadyAt = call.now + 20_000
  return { task_id: job.taskId }
}

async function merge(call: SignedInCall, ids: unknown[]) {
  if (!ids.length) return refuse(400, '请选择要合并的作品')
  // All ids are looked up before a clip is read, so one wrong id ends the merge early. The clips
  // keep the order of the ids.
  const addresses = ids.map((id) => findEpisode(call, id).result.result_url as string)
  const clips = (await Promise.all(addresses.map(mediaAt))) as Buffer[]
  const url = `/uploads/${randomBytes(6).toString('hex')}/series.mp4`
  keepUpload(url, await joinClips(clips))
  return { url }
}

async function continueStory(call: SignedInCall) {
  const { account, client, body } = call
  const settings = settingsOf(call)
  // The episode is looked up only when the body brings no text of its own.
  const earlier = asText(body.content) || asText(episodeWithId(call).prompt)
  if (isMarked(earlier)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  await pause(client, 2000)
  const cost = asNumber(settings.refine_point) + asNumber(settings.ai_storyboard_point)
  charge(account, cost, { project_code: 'short_story', model_display_name: 'AI续写' })
  return { prompt: `${earlier}。镜头一转，天色渐暗，远处亮起一盏灯，新的故事从这里开始。` }
}

/** What else is ordered by the method for videos: stories, and what is made of their episodes. */
export function storyOrder(call: SignedInCall): unknown {
  const { id, roleIds, content, quantity } = call.body
  // This test must come first, since a list of ids would also pass the next one.
  if (Array.isArray(id)) return merge(call, id)
  // Only a missing content asks for HD. An empty one still continues the story, from the prompt of
  // the episode.
  if (id !== undefined) return content === undefined ? makeHd(call) : continueStory(call)
  // Without roleIds their own empty value is returned and nothing is ordered, while an empty list
  // still counts as a story. The price is worked out before orderStory runs, so a withdrawn model
  // is reported before a missing prompt.
  return roleIds && orderStory(call, modelPrice(call), asNumber(quantity, 1))
}

export const storyMethods: ServiceMethods = {
  'Video.GetModels': () => models,
  'Generate/generateSora': (call) => orderStory(call, creatorPrice(call)),
}

/** A series of six, with an episode in each state. The last one takes half a minute. */
export function addSeries(account: Account) {
  const shot_id = newId()
  const now = timeOf(account.client)
  const tales = [
    '小猫在湖边醒来',
    '小猫登上一艘帆船',
    '海上起了风浪',
    '生成失败：船帆被吹走了',
    '小猫望见雪山',
    '小猫回到家',
  ]
  tales.forEach((prompt, index) => {
    const job = startJob(account, {
      cost: 0,
      productions: 0,
      seconds: 30,
      failure: prompt.includes('生成失败') ? '生成失败，消耗已退回，请重试' : undefined,
      record: {
        type: 'video',
        title: '小猫历险记',
        project_code: 'short_story',
        request_params: JSON.stringify({
          type: 3,
          prompt,
          product_name: '小猫历险记',
          aspectRatio: '9:16',
          model_id: 11,
          duration: 5,
          usage: index % 2,
          image: index ? [] : ['/uploads/sample/cat-1.webp', '/uploads/sample/lake.webp'],
        }),
        shot_id,
      },
      result: sampleClip(prompt),
    })
    if (index === tales.length - 1) return
    // All three times move by the same amount, which keeps the running time intact. The first
    // episode lands 60 minutes back and the fifth 56, so they stay in order.
    for (const time of ['createdAt', 'startedAt', 'readyAt'] as const) job[time] -= (60 - index) * 60_000
    // The first episode has its HD version already, and the second waits half a minute for it.
    if (index < 2) job.hdReadyAt = index ? now + 30_000 : now
  })
}
