/*
 * Answers the calls that take a video or an idea to a finished film. Submitting one charges points
 * and stores a job with a `film`; later calls find that job through `filmJob`, and `shoot` gives
 * it a run. How far a run has come is worked out from its times and the `now` of the call, so no
 * timer moves it on. What a call may do depends on that status: a storyboard can be changed only
 * while no film is under way or finished. Failed shots and films are paid back when `refundFilms`
 * is called.
 */
import { isMarked, isMarkedAddress, mediaRefusals } from '../content'
import { charge, movePoints } from '../points/ledger'
import { prices } from '../points/prices'
import { sampleClip } from '../samples'
import { asNumber, asText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { pause, timeOf, type Account } from '../state'
import { findJob } from '../works/works'
import {
  cancelRun,
  filmAgain,
  filmFields,
  runStatus,
  shotResults,
  startRun,
  takeRefund,
  type Film,
} from './film'
import { analysisOf, planned, planShots } from './filmTexts'
import { jobRecord, ledgerNames, startJob, type Job } from './jobs'

type Fields = Record<string, unknown>
type FilmJob = Job & { film: Film }

/** Drafts and orders carry their lists and records as texts. */
function parsed<Value>(text: unknown, otherwise: Value): Value {
  // Only text that is not valid JSON gives `otherwise`. Valid JSON comes back as it is, and its
  // shape is not checked against `Value`.
  try {
    return JSON.parse(asText(text)) as Value
  } catch {
    return otherwise
  }
}

const rateOf = (job: Job, resolution: unknown) => {
  const { quality } = prices[job.record.model_code === 'hotcopy_work' ? 'hotcopy_work' : 'hotcopy']!
  return quality![asText(resolution)] ?? quality!['720P']!
}

function filmJob(call: SignedInCall): FilmJob {
  const { task_id, source_task_id } = call.body
  const job = findJob({ ...call, body: { task_id: task_id || source_task_id } })
  if (!job.film) throw refuse(404, '任务不存在')
  return job as FilmJob
}

/** Gives back what shots and films have cost that have failed by now. */
export function refundFilms(account: Account) {
  for (const { film, record } of account.jobs) {
    // `takeRefund` notes what it has reported, so repeated calls pay nothing twice: a failed film
    // with 50 paid and 10 returned gives 40 now and 0 the next time.
    const points = film?.run ? takeRefund(film.run, timeOf(account.client)) : 0
    movePoints(account, points, { ...ledgerNames(record), change_type: 'refund' })
  }
}

/** Takes the points for the shots and starts them, also when they were ordered before. */
function shoot({ account, now, body }: SignedInCall, job: FilmJob, shots: Fields[], resolution: unknown) {
  if (!shots.length || shots.length > 60) throw refuse(400, '分镜数量需在 1 到 60 个之间')
  // `startRun` chooses clips and failures by `text`, which is made of summary and dialogue; the
  // prompt plays no part in it.
  const ordered = shots.map((shot, index) => ({
    shot_no: asNumber(shot.shot_no, index + 1),
    seconds: asNumber(shot.seconds, 5),
    text: `${asText(shot.summary)} ${asText(shot.dialogue)}`,
  }))
  // Chained shots start 6 seconds apart, each at the end of the one before, others 3 seconds
  // apart: three shots start at 0, 6 and 12 seconds, or at 0, 3 and 6.
  const run = startRun(ordered, rateOf(job, resolution), now, body.chain_mode === 'tail')
  // The price is known only from the run, which sums its shots and rounds up. The job gets the run
  // after the charge, so if that throws, it keeps the one it had.
  charge(account, run.paid, ledgerNames(job.record))
  job.film.run = run
  return { task_id: job.taskId, points_cost: run.paid }
}

const planningTime = (idea: string) => (idea.includes('慢慢排') ? 300 : 12)

/** An idea that fails is planned well the next time. */
const planFailure = (idea: string) =>
  idea.includes('生成失败') ? '排分镜失败，积分已退回，请重试' : undefined

/**
 * The empty status means that no film was ordered, and 'draft' here that one was cancelled. A run
 * with shots to check stays locked.
 */
const isEditable = ({ film }: FilmJob, now: number) =>
  ['', 'draft', 'failed'].includes(runStatus(film.run, now))

/** A film is made of one task: an analysis or a storyboard first, then its shots, then the whole. */
export const filmMethods: ServiceMethods = {
  'Generate.SubmitHotcopy': ({ account, body }) => {
    const link = asText(body.video_url)
    if (!link) return refuse(400, '请上传视频或粘贴视频链接')
    if (isMarkedAddress(link)) return refuse(2002, mediaRefusals.video!)
    return { task_id: startAnalysis(account, link).taskId }
  },

  'Generate.GetWorkPrice': () => ({
    unit_points: prices.hotcopy_work!.quality,
    plan_points: prices.hotcopy_work!.action!.plan,
  }),

  'Generate.CreateWorkDraft': ({ account, body }) => {
    const idea = asText(body.idea)
    if (!idea) return refuse(400, '请填写创作需求')
    if (isMarked(idea)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    return { task_id: startStoryboard(account, body).taskId }
  },

  'Generate.ReplanWorkDraft': (call) => {
    const { account, now } = call
    const job = filmJob(call)
    const { film, record } = job
    // A slow plan blocks a new one for three minutes at most: with 300 seconds to go from the
    // start, planning anew is possible after 180.
    const isPlanning = now < Math.min(job.readyAt, job.startedAt + 180_000)
    if (!isEditable(job, now) || isPlanning) return refuse(400, '当前状态不能重新排分镜')
    charge(account, job.cost, ledgerNames(record))
    const idea = asText(record.idea)
    film.version = (film.version ?? 0) + 1
    film.shots = planShots(idea, film.planned!, film.version)
    film.run = undefined
    // Sets the job back to its start, so that its progress runs again. Were the old failure kept,
    // the new plan would end as failed too.
    Object.assign(job, { startedAt: now, readyAt: now + 12_000, failure: undefined, refunded: false })
    return {}
  },

  'Generate.SaveWorkDraft': (call) => {
    const job = filmJob(call)
    if (!isEditable(job, call.now) || call.now < job.readyAt) return refuse(400, '作品正在生成，暂时不能修改')
    const { task_id, shots, ...board } = call.body
    job.film.shots = parsed<Fields[]>(shots, [])
    job.film.board = board
    return { task_id }
  },

  'Generate.SubmitWorkDraft': (call) => {
    const job = filmJob(call)
    const { shots, board } = job.film
    return shoot(call, job, shots, board?.resolution)
  },

  'Generate.CreateHotcopyShotFilm': (call) => {
    const job = filmJob(call)
    const shots = parsed<Fields[]>(call.body.shots, [])
    if (shots.some(({ prompt }) => isMarked(asText(prompt))))
      return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    return shoot(call, job, shots, call.body.resolution)
  },

  'Generate.RetryHotcopyShot': (call) => {
    const job = filmJob(call)
    const { run } = job.film
    const shot = run?.shots.find(({ shot_no }) => shot_no === asNumber(call.body.shot_no))
    // `shotResults` gets a copy of the run with just this shot, so its only result is the one
    // wanted. Without a run or a shot the list is empty and `result` undefined.
    const [result] = shotResults(run && shot && { ...run, shots: [shot] }, call.now)
    if (!shot || !result || result.status === 'success' || result.blocked)
      return refuse(400, '该镜头不需要重试')
    // `filmAgain` adds the same cost to `run.paid`. With 40 paid and 10 returned for a failed shot
    // of 10, the film then stands at 50 less 10, so 40 points.
    charge(call.account, shot.cost, ledgerNames(job.record))
    filmAgain(run!, shot, call.now)
    return {}
  },

  'Generate.CancelWorkTask': (call) => {
    const { film, record } = filmJob(call)
    if (!['pending', 'rendering'].includes(runStatus(film.run, call.now)))
      return refuse(400, '当前没有正在生成的成片')
    const reason = { ...ledgerNames(record), change_type: 'refund' } as const
    // Pays for shots that have not ended. One that has failed already is left to `takeRefund`,
    // which in turn passes over the cancelled ones, as their end is now Infinity. While the film
    // is being joined all shots have ended, so this gives 0.
    movePoints(call.account, cancelRun(film.run!, call.now), reason)
    return {}
  },

  /** Shots of a storyboard carry their results, by their numbers. Only the list of works tells what was ordered. */
  'Generate.QueryHotcopyTask': (call) => {
    const job = filmJob(call)
    const { shot_total, shot_done, ...told } = jobRecord(job, call.now) as Fields
    const record = { ...told, title: undefined, request_params: undefined }
    const { shots, board = {}, planned, run } = job.film
    const results = shotResults(run, call.now)
    if (!planned) return { ...record, shot_total, shot_done, shots: results }
    // The result is spread last, so its fields win over saved ones of the same name. A shot
    // without a result stays as it was saved.
    return {
      ...record,
      shots:
        told.status === 'success'
          ? shots.map((shot) => ({
              ...shot,
              ...results.find(({ shot_no }) => shot_no === asNumber(shot.shot_no)),
            }))
          : [],
      film_style: board.style,
      film_hook: board.hook,
      film_structure: board.structure,
      film_tone: board.tone,
      film_resolution: board.resolution,
      film_aspect: board.aspect_ratio,
      film_voice_id: board.voice_id,
      film_first_frame_mode: board.first_frame_mode,
      film_image_roles: parsed(board.image_roles, {}),
      film_facts: parsed(board.facts, {}),
    }
  },

  'Generate.QueryHotcopyFilm': (call) => {
    const { film, taskId } = filmJob(call)
    const { film_points, ...fields } = filmFields(film, call.now)
    const { film_status, film_url } = fields
    return {
      task_id: taskId,
      ...fields,
      status: { '': 'idle', draft: 'idle', success: 'success', failed: 'failed' }[film_status] ?? 'running',
      shots: shotResults(film.run, call.now),
      result_url: film_url,
      points_cost: film_points,
      error_msg: film_status === 'failed' ? film.run!.failure : '',
    }
  },

  'Generate.RewriteShotForAssets': async ({ client, body }) => {
    await pause(client, 1500)
    const facts = Object.values(parsed<Fields>(body.facts, {})).map(asText).filter(Boolean)
    if (!facts.length) return refuse(400, '请先填写素材事实')
    const prompt = asText(body.prompt)
    const missing = facts.filter((fact) => !prompt.includes(fact))
    return { prompt: [prompt, ...missing].join('，') }
  },
}

export function startAnalysis(account: Account, link: string) {
  const { answer, shots, type } = analysisOf(link)
  return startJob(account, {
    cost: prices.hotcopy!.action!.generate!,
    seconds: 20,
    failure: link.includes('已删除') ? '视频不存在或已被删除，积分已退回' : undefined,
    record: {
      type: 'video',
      title: 'AI作品',
      project_code: 'hotcopy',
      model_code: 'hotcopy',
      request_params: JSON.stringify({ video_url: link }),
    },
    result: { ...sampleClip(link), prompt: answer, hotcopy_type: type },
    film: { shots },
  })
}

export function startStoryboard(account: Account, body: Fields) {
  const idea = asText(body.idea)
  // One shot for every 5 seconds, rounded, and at least one: 30 seconds give 6 shots, 12 give 2,
  // and 1 gives 1.
  const count = Math.max(1, Math.round(asNumber(body.duration, 30) / 5))
  return startJob(account, {
    cost: prices.hotcopy_work!.action!.plan!,
    seconds: planningTime(idea),
    failure: planFailure(idea),
    record: {
      type: 'video',
      title: asText(body.title),
      project_code: 'hotcopy',
      model_code: 'hotcopy_work',
      idea,
      request_params: JSON.stringify({ prompt: idea, plan_input: { idea } }),
    },
    result: {},
    film: { planned: count, shots: planShots(idea, count), board: { ...body, ...planned } },
  })
}
