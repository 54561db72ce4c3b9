/*
 * Offers models, scenes and actions for fashion videos and takes orders that combine them with the
 * user's pictures. An order may bring its own model, scene or action in place of those listed. It
 * is checked in full before lengthOf finds the seconds to pay for, which may mean reading a video,
 * and then becomes a job that ends in one of two sample clips.
 */
import { isMarked, isMarkedAddress, mediaRefusals } from '../content'
import { mediaAt, pathOf } from '../files'
import { secondsOf } from '../humans/dances'
import { prices } from '../points/prices'
import { clipNamed, sample } from '../samples'
import { asNumber, asText, refuse, refuseInside, type PublicMethods, type ServiceMethods } from '../service'
import { startJob } from '../studio/jobs'

/**
 * Ids follow the place in the list, from 101 here, 201 for scenes and 301 for actions, so a new
 * entry belongs at the end if the others are to keep theirs.
 */
const models = [
  { name: '小夏', category: '日常', image_url: '/uploads/demo/tryon/model.jpg' },
  { name: '安然', category: '日常', image_url: sample('presenter-daily.webp') },
  { name: '林可', category: '通勤', image_url: sample('presenter-office.webp') },
  { name: '沈一', category: '通勤', image_url: sample('presenter-studio.webp') },
  { name: '阿蔓', category: '度假', image_url: sample('presenter-lake.webp') },
  // Nobody has put her into a category.
  { name: '米娅', image_url: sample('presenter-shop.webp') },
].map((model, index) => ({ id: 101 + index, ...model }))

const scenes = [
  { name: '奶油风客厅', category: '室内', image_url: sample('room.webp') },
  { name: '咖啡桌旁', category: '室内', image_url: sample('coffee.webp') },
  { name: '雪山湖边', category: '户外', image_url: sample('lake.webp') },
  { name: '日落海边', category: '户外', image_url: sample('sea.webp') },
  { name: '霓虹街头', category: '城市', image_url: sample('neon.webp') },
].map((scene, index) => ({ id: 201 + index, ...scene }))

const actions = [
  {
    name: '原地转圈',
    category: '展示',
    image_url: sample('dance-bunny.webp'),
    video_url: sample('dance-bunny.mp4'),
    prompt: '模特原地转一圈，裙摆自然散开，最后面向镜头微笑',
    duration: 6,
  },
  {
    name: '左右摇摆',
    category: '展示',
    image_url: '',
    video_url: sample('dance-panda.mp4'),
    prompt: '模特随节奏左右轻摆，双手自然下垂',
    duration: 5,
  },
  // Nobody has measured it.
  {
    name: '挥手打招呼',
    category: '互动',
    image_url: '',
    video_url: sample('dance-robot.mp4'),
    prompt: '模特抬起右手向镜头挥手',
  },
  { name: '整理衣领', category: '互动', image_url: sample('clip-nod.webp'), prompt: '', duration: 8 },
].map((action, index) => ({ id: 301 + index, ...action }))

/**
 * Each category once, in order of first appearance. An entry without one adds nothing, so 米娅
 * leaves no empty name behind.
 */
const namesOf = (entries: { category?: string }[]) =>
  [...new Set(entries.flatMap(({ category }) => category ?? []))].map((name) => ({ name }))

export const fashionCatalogueMethods: PublicMethods = {
  'Template.list': () => ({
    model: models,
    scene: scenes,
    action: actions,
    categories: { model: namesOf(models), scene: namesOf(scenes), action: [] },
  }),
}

function imagesOf(list: unknown): string[] {
  try {
    // The list arrives as JSON text. Text that doesn't parse, or holds no array, counts as no
    // pictures, which generate refuses with 400.
    const images: unknown = JSON.parse(asText(list))
    return Array.isArray(images) ? images.map(asText).filter(Boolean) : []
  } catch {
    return []
  }
}

/** An action has its own length. Without one, the video is as long as was asked for. */
async function lengthOf({ action_id, action_video_url, duration }: Record<string, unknown>) {
  const action = actions.find(({ id }) => id === asNumber(action_id))
  // A listed action outranks any video sent along. 挥手打招呼 has no duration, so it takes the one
  // asked for, or 5.
  if (action) return action.duration ?? asNumber(duration, 5)
  const video = asText(action_video_url)
  if (!video) return asNumber(duration, 5)
  const file = await mediaAt(pathOf(video))
  // Whole seconds. A file that can't be measured, or is shorter than half a second, rounds to 0
  // and counts as 5.
  return Math.round(secondsOf(file) ?? 0) || 5
}

export const fashionVideoMethods: ServiceMethods = {
  'Template.generate': async ({ account, body }) => {
    const images = imagesOf(body.ref_images)
    const [action, ownModel, ownScene] = [
      body.action_prompt,
      body.custom_model_url,
      body.custom_scene_url,
    ].map(asText)
    const model = models.find(({ id }) => id === asNumber(body.model_id))
    const scene = scenes.find(({ id }) => id === asNumber(body.scene_id))
    if (!images.length || images.length > 9) return refuse(400, '请上传1至9张参考图')
    // The user's own picture can stand in for either one.
    if (!(model || ownModel) || !(scene || ownScene)) return refuse(400, '请选择模特和场景')
    // An action_id alone isn't enough: the prompt or a video has to come with it.
    if (!action && !asText(body.action_video_url)) return refuse(400, '请选择动作')
    if ([...images, ownModel!, ownScene!].some(isMarkedAddress)) return refuse(2002, mediaRefusals.image!)
    if (isMarked(action!)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')

    // Rounded to hundredths, which also clears the tail of binary fractions: 6 seconds at 1.1
    // would be 6.6000000000000005 and become 6.6.
    const cost =
      Math.round((await lengthOf(body)) * prices.kling!.combo!['kling-mix_per_second']! * 100) / 100
    if (account.points < cost) return refuseInside(2002, `本次需要 ${cost} 积分，余额不够`)
    // Only the listed scene 雪山湖边 leads to the lake clip; any other scene, the user's own included,
    // gets the studio. An action text with 生成失败 in it makes the job fail.
    const { taskId } = startJob(account, {
      cost,
      seconds: 25,
      failure: action!.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
      record: {
        type: 'video',
        title: 'AI 模特',
        project_code: 'aimodel',
        model_code: 'aimodel-video',
        request_params: JSON.stringify({ ...body, prompt: action || 'AI 模特' }),
      },
      result: clipNamed(scene?.name === '雪山湖边' ? 'presenter-lake' : 'presenter-studio'),
    })
    return { ret: 0, msg: '', task_id: taskId }
  },
}
