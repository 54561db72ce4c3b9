/*
 * Prices and starts videos made from words, frames or references. Both makers share startVideo,
 * which checks the order and charges the seconds it is handed at the price of secondPrice. The
 * Pixverse methods ask reworkPrice first, and an order that has a price there goes to reworkClip
 * instead.
 */
import { isMarked } from '../content'
import { sampleClip } from '../samples'
import { asNumber, asText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { reworkClip, reworkPrice } from './clipTools'
import { startJob } from './jobs'

type Fields = Record<string, unknown>

/** Points for one second, by resolution. */
const points: Record<string, number> = { '360P': 3, '540P': 4, '720P': 5, '1080P': 8, '768P': 5, '2K': 12 }
/**
 * An unknown resolution costs 5 a second, and sound adds one point to each second. Ten seconds at
 * 1080P with sound cost (8 + 1) × 10 = 90.
 */
const secondPrice = ({ resolution, audio }: Fields) =>
  (points[asText(resolution)] ?? 5) + (asNumber(audio) ? 1 : 0)

const given = (value: unknown) => (Array.isArray(value) ? value : []).filter(asText)

/** What each scene cannot do without. */
function isComplete({ scene, prompt, image_url, first_frame_url, last_frame_url, ...body }: Fields) {
  const start = asText(image_url) || asText(first_frame_url)
  if (scene === 'i2v') return Boolean(start)
  if (scene === 'kf2v') return Boolean(start && asText(last_frame_url))
  const references = [...given(body.images), ...given(body.ref_videos)]
  // Scenes that start from a frame have returned by now, so only the others need a prompt. A scene
  // with an unknown name is never complete.
  return Boolean(asText(prompt)) && (scene === 't2v' || (scene === 'r2v' && references.length > 0))
}

/**
 * The seconds given here are those to be paid, not the 20 that the job runs. For MinimaxVideo, a
 * duration of 6 with 4.6 seconds of reference clips makes 6 + 5 = 11, which costs 55 at 768P
 * without sound.
 */
function startVideo({ account, body }: SignedInCall, project: string, seconds: number) {
  const prompt = asText(body.prompt)
  if (isMarked(prompt)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  if (!isComplete(body)) return refuse(400, '参数不完整')
  const { taskId } = startJob(account, {
    cost: seconds * secondPrice(body),
    seconds: 20,
    failure: prompt.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
    record: {
      type: 'video',
      title: 'AI作品',
      project_code: project,
      model_code: project,
      request_params: JSON.stringify(body),
    },
    result: sampleClip(prompt),
  })
  return { task_id: taskId }
}

/** Both makers price their seconds, and count those of the user's own clips as well. */
export const referenceVideoMethods: ServiceMethods = {
  'Pixverse.GetPointsCost': ({ body }) => ({
    unit_points: String(reworkPrice(body) ?? secondPrice(body)),
  }),
  'Pixverse.Create': (call) =>
    reworkPrice(call.body) === undefined
      ? startVideo(call, 'pixverse_r2v', asNumber(call.body.seconds))
      : reworkClip(call),
  'MinimaxVideo.GetPointsCost': ({ body }) => ({ unit_points: secondPrice(body) }),
  'MinimaxVideo.Create': (call) =>
    startVideo(
      call,
      'hailuo_video',
      asNumber(call.body.duration) + Math.round(asNumber(call.body.ref_video_seconds)),
    ),
}
