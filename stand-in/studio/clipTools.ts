/*
 * Starts jobs that rework one clip or picture: removing or adding subtitles, upscaling,
 * transferring motion and redrawing. No media is processed; known samples have a counterpart that
 * shows the finished work, and other results are a fixed sample or the file itself. Each method
 * checks its input and works out a cost and a result, then a common step starts the job and
 * answers its task id. The video maker's scenes share one table of models, prices and longest
 * durations.
 */
import { isMarked } from '../content'
import { prices } from '../points/prices'
import { sample, sampleClip } from '../samples'
import { asNumber, asText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { startJob } from './jobs'

type Fields = Record<string, unknown>

/** Samples before and after such work. Any other file comes back as it was. */
const cleanTwins: Record<string, string> = {
  'subtitled-sea.mp4': 'clip-sea.mp4',
  'subtitled-girl.webp': 'girl.webp',
  'blurred-cat.mp4': 'clip-cat.mp4',
}
/**
 * The other way round, for the edit that adds subtitles.
 */
const subtitledTwins: Record<string, string> = { 'clip-sea.mp4': 'subtitled-sea.mp4' }

/**
 * Compares only what follows the last slash, so the host and folder don't matter. An address with
 * a query after the file name finds no twin and comes back unchanged.
 */
function twinOf(address: string, twins = cleanTwins) {
  const twin = twins[address.split('/').at(-1)!]
  return { result_url: twin ? sample(twin) : address }
}

interface Tool {
  project: string
  /**
   * The project's name when left out.
   */
  model?: string
  /**
   * Points for the whole job, not for a second or a minute.
   */
  cost: number
  type?: 'image' | 'video'
  result: Fields
}

/**
 * A prompt with "生成失败" in it starts a job that is set to fail, which lets a caller try that case.
 * Pictures take 8 seconds and videos 20.
 */
function startTool({ account, body }: SignedInCall, { project, model = project, ...tool }: Tool) {
  const { cost, type = 'video', result } = tool
  const { taskId } = startJob(account, {
    cost,
    seconds: type === 'image' ? 8 : 20,
    failure: asText(body.prompt).includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
    record: {
      type,
      title: 'AI作品',
      project_code: project,
      model_code: model,
      request_params: JSON.stringify(body),
    },
    result,
  })
  return { task_id: taskId }
}

/** What the video maker does with a clip. */
const scenes: Record<
  string,
  { project: string; model: string; points: Record<string, number>; most: number }
> = {
  upscale: { project: 'pixverse_upscale', model: 'pixverse-upscale', points: { '720P': 2 }, most: 30 },
  motion: {
    project: 'pixverse_motion',
    model: 'pixverse-motioncontrol',
    points: { '360P': 3, '720P': 4 },
    most: 30,
  },
  redraw: {
    project: 'video_redraw',
    model: 'video_redraw',
    points: { '720P': 6, '1080P': 11 },
    most: 15,
  },
}

/** Points for one second; undefined for a scene that makes a new video. */
export const reworkPrice = ({ scene, resolution }: Fields) =>
  scenes[asText(scene)]?.points[asText(resolution) || '720P']

/**
 * The scene must be a key of scenes; for any other, taking the table entry apart throws. Checks
 * come before the job is started, so a refused request costs nothing.
 */
export function reworkClip(call: SignedInCall) {
  const { scene, prompt, image_url, video_url, ref_videos, seconds } = call.body
  const { project, model, most } = scenes[asText(scene)]!
  // The clip is video_url or else the first entry of ref_videos, which arrives as JSON text. Empty
  // text is read as an empty list.
  const clip = asText(video_url) || asText(JSON.parse(asText(ref_videos) || '[]')[0])
  // Motion needs a picture to move, upscaling nothing beyond the clip, and redrawing a prompt.
  const isComplete = scene === 'motion' ? asText(image_url) : scene === 'upscale' || asText(prompt)
  if (!clip || !isComplete) return refuse(400, '参数不完整')
  if (isMarked(asText(prompt))) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  const length = asNumber(seconds)
  // A missing length counts as 0 and is refused. The longest duration itself is allowed: 15
  // seconds pass for redraw, 15.5 don't.
  if (length <= 0 || length > most) return refuse(400, `视频时长不能超过${most}秒`)
  const results: Record<string, Fields> = {
    upscale: twinOf(clip),
    motion: { result_url: sample('clip-nod.mp4') },
    redraw: sampleClip(asText(prompt)),
  }
  // Ten seconds of redraw in 1080P cost 10 * 11 = 110 points.
  const cost = length * (reworkPrice(call.body) ?? 0)
  return startTool(call, { project, model, cost, result: results[asText(scene)]! })
}

/** Tools that change one clip or picture of the user's. */
export const clipToolMethods: ServiceMethods = {
  'Generate.removeSubtitle': (call) => {
    const { videoUrl, quality, duration } = call.body
    // An unknown quality has no price and is refused below. The comparison is with undefined, so a
    // listed price of 0 would still be accepted.
    const price = prices.remove_subtitle!.quality![asText(quality)]
    if (!asText(videoUrl) || price === undefined) return refuse(400, '参数不完整')
    // Charged by started minutes and for at least one: 61 seconds count as two, and a missing
    // duration as one.
    return startTool(call, {
      project: 'remove_subtitle',
      model: `remove_subtitle_${asText(quality)}`,
      cost: price * Math.max(1, Math.ceil(asNumber(duration) / 60)),
      result: twinOf(asText(videoUrl)),
    })
  },

  'Generate.removeImageSubtitle': (call) => {
    const image = asText(call.body.imageUrl)
    if (!image) return refuse(400, '参数不完整')
    // Gives no model, so the project's name is recorded for both.
    return startTool(call, {
      project: 'remove_image_subtitle',
      cost: prices.remove_image_subtitle!.action!.default!,
      type: 'image',
      result: twinOf(image),
    })
  },

  'VideoEdit.CreateTask': (call) => {
    const { task_type, video_url } = call.body
    const [edit, clip] = [asText(task_type), asText(video_url)]
    if (!edit || !clip) return refuse(400, '参数不完整')
    // The name of the edit is at once the recorded model and the key of its price. "ai_subtitle"
    // looks for the subtitled twin, the others for the clean one.
    return startTool(call, {
      project: 'video_edit',
      model: edit,
      cost: prices.video_edit!.action![edit] ?? 0,
      result: twinOf(clip, edit === 'ai_subtitle' ? subtitledTwins : cleanTwins),
    })
  },
}

/** With which the tenant shows what these tools do. */
export const toolExamples = {
  remove_subtitle_videos: {
    with_video: sample('subtitled-sea.mp4'),
    without_video: sample('clip-sea.mp4'),
    with_subtitle: sample('subtitled-sea.webp'),
    without_subtitle: sample('clip-sea.webp'),
  },
  remove_image_subtitle_images: {
    with_subtitle: sample('subtitled-girl.webp'),
    without_subtitle: sample('girl.webp'),
  },
  video_upscale_demo: { before_video: sample('blurred-cat.mp4'), after_video: sample('clip-cat.mp4') },
}
