/*
 * Lists a few dances and takes orders to make a photo dance, each run as a job whose result is a
 * clip from that list. An order settles on a video, measures it, turns its length into points and
 * starts the job only if the account holds enough. The length the client states counts only where
 * the file can't be measured.
 */
import { mediaAt, pathOf } from '../files'
import { prices } from '../points/prices'
import { sample } from '../samples'
import {
  asNumber,
  asText,
  pageOf,
  refuse,
  refuseInside,
  type PublicMethods,
  type ServiceMethods,
} from '../service'
import { startJob } from '../studio/jobs'

const dance = (name: string) => sample(`dance-${name}.mp4`)

/**
 * The derived cover stands before the spread, so an entry with its own template_cover keeps it.
 * Ids are places counted from 1, so an entry put in the middle shifts those after it.
 */
const templates = [
  { template_name: '兔兔转圈舞', template_url: dance('bunny'), duration: 6 },
  // It is measured by whoever wants to know it.
  { template_name: '机器人电音舞', template_url: dance('robot') },
  { template_name: '熊猫摇摆舞', template_url: dance('panda'), duration: '5' },
  // Its file is gone.
  { template_name: '街角滑步舞', template_url: dance('street'), template_cover: sample('neon.webp') },
].map((template, index) => ({
  template_cover: template.template_url.replace('.mp4', '.webp'),
  ...template,
  id: index + 1,
  template_desc: '',
}))

/** Longer dances are cut. */
const longest = 30

/** The length that an MP4 file tells of itself; undefined for all else. */
export function secondsOf(file: Buffer | undefined): number | undefined {
  const header = file?.indexOf('mvhd') ?? -1
  // These offsets fit version 0 of the box alone; version 1 has wider times.
  if (!file || header < 0 || file[header + 4] !== 0) return undefined
  // Duration over ticks a second: 6000 / 1000 gives 6.
  return file.readUInt32BE(header + 20) / file.readUInt32BE(header + 16)
}

export const danceTemplateMethods: PublicMethods = {
  'AnimateAnyoneTemplate.getPublicList': ({ body }) =>
    pageOf(templates, { ...body, page_size: body.pageSize }),
}

export const danceMethods: ServiceMethods = {
  'DigitalHuman.SubmitAnimateAnyone': async ({ account, body }) => {
    const template = templates.find(({ id }) => id === asNumber(body.template_id))
    const video = template?.template_url ?? asText(body.video_url)
    if (!asText(body.image_url) || !video) return refuse(400, '请上传照片并选择舞蹈')

    const length = secondsOf(await mediaAt(pathOf(video))) ?? asNumber(body.template_duration)
    // Kept to a tenth: 6.04 becomes 6, and 41.2 is cut to 30.
    const real_duration = Math.min(longest, Math.round(length * 10) / 10)
    const points_cost = Math.round(real_duration * prices.animateanyone!.duration!.per_second!)
    if (account.points < points_cost) return refuseInside(402, `积分不足，约需${points_cost}积分`)
    // A video of the user's own sets the price, but the result shown is then the first dance.
    const shown = template ?? templates[0]!
    const { taskId } = startJob(account, {
      cost: points_cost,
      seconds: 20,
      record: {
        type: 'digital_human',
        title: '照片跳舞',
        project_code: 'animateanyone',
        model_code: 'animateanyone_video',
        request_params: JSON.stringify({ prompt: template?.template_name ?? '照片跳舞', ...body }),
      },
      result: { result_url: shown.template_url, cover_url: shown.template_cover },
    })
    return { task_id: taskId, real_duration, points_cost }
  },
}
