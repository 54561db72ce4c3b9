/*
 * Builds what the service is sent for a drama's clips, from the drama and its shots alone; nothing
 * here asks the service or changes the drama. For a single clip, `clipRequest` joins the long text
 * of `buildShotPrompt` with pictures, a first frame and a seed. `batchRequest` sends the plain
 * fields of many shots instead, without that text or a first frame. What a shot takes over from
 * the one before depends on its place in `drama.shots`, which is looked up by identity: pass the
 * drama's own shots, not copies.
 */
import { asNumber, asText } from '@/utils/values'
import { siteConfig } from '@/utils/site'
import type { Drama } from './drama'
import { type Place, type Shot, wasRefused } from './parts'

/** Texts in which "<...>" stands for what the shots say. */
const framings: [word: string, text: string][] = [
  ['特写', '人物头部+肩部占据画面中心70%以上区域。'],
  ['近景', '人物胸部以上，占据画面中央60%区域。'],
  ['全景', '人物全身+周围环境，人物高度占画面50%。'],
]
/**
 * Used when the camera names none of the words above, such as "中景" or an empty text.
 */
const usualFraming = '人物腰部以上，占据画面中央，背景可见但不喧宾夺主。'

/**
 * The number of names decides first; the camera counts only for exactly two.
 */
function composition(names: string[], camera: string): string {
  const [first, second, third] = names
  if (names.length >= 3) {
    // Three have fixed places. More are spread evenly: four stand at 20, 40, 60 and 80%, since the
    // width is divided by one more than their number.
    const places =
      names.length === 3
        ? `${first}在画面左侧1/4处，${second}在画面右侧1/4处，${third}在画面中央偏后。`
        : names
            .map((name, i) => `${name}在画面${Math.round(((i + 1) / (names.length + 1)) * 100)}%水平位置处，`)
            .join('')
    return `多人全景构图，${names.length}个角色同框。${places}所有人面向镜头或彼此互动。`
  }
  // A shot that names nobody gets the text for one person, too.
  if (names.length < 2) return '单人构图，角色居中偏左或偏右（根据视线方向），不要死板地正中央。'
  return camera.includes('全景')
    ? `双人全景同框构图，${first}在画面左侧1/3处，${second}在画面右侧1/3处，两人之间有明显的空间距离（约画面宽度的1/3），面向彼此或并排面向镜头。必须同时展示两人全身及周围环境。`
    : `双人对话构图，${first}在画面左侧1/3处，${second}在画面右侧1/3处，面向彼此。`
}

/** The first place that a description names. */
const placeIn = (description: string) => /在([^，,]+)/.exec(description)?.[1] ?? ''
const postures = ['站着', '坐着', '靠在', '走着', '跑着', '蹲着']
const moves = /走|跑|转身|回头|站起|坐下|推门|开门|进入|离开/

/** How a shot goes on from the one before. */
function continuity({ description }: Shot, before: Shot | undefined): string {
  // The first shot has nothing to go on from, nor has one whose forerunner lacks a description.
  if (!before?.description) return ''
  // "小满在海边，回头" gives "海边". Without a comma the rest of the description counts as the place, and
  // two places are the same only when they match to the letter.
  const [place, placeBefore] = [placeIn(description), placeIn(before.description)]
  // The posture that stands first in the text wins, not the first of the list: "阿铁坐着，小满站着" gives
  // "坐着".
  const posture = postures
    .map((word) => ({ word, at: before.description.indexOf(word) }))
    .filter(({ at }) => at >= 0)
    .sort((one, other) => one.at - other.at)[0]?.word
  let text = ''
  // Two shots that name no place both give an empty text, which must not count as the same place.
  if (place && place === placeBefore) {
    text += `\n【空间连续性-强制】与上一镜同处于「${place}」，背景、光线、空间布局必须与上一镜完全一致。`
    if (posture) text += `上一镜人物为「${posture}」姿势。`
    text += '人物位置与上一镜保持一致，不要随意调换左右站位。'
  } else if (placeBefore)
    text += `\n【场景切换】从「${placeBefore}」转到「${place || '新场景'}」，过渡要自然。`
  // Told whether or not the place has changed, but only if somebody was in that shot.
  if (before.characters.length)
    text += `\n【前置画面】上一镜：${before.characters.join('、')}，${before.description}`
  if (moves.test(description))
    text += '\n【帧间过渡】注意动作的连续性：从上一镜的结束动作自然过渡到本镜的开始动作，避免动作跳跃或瞬移。'
  return text
}

/** What the screenplay of the scene's episode says of its places, such as "客厅·深夜". */
function environment({ script }: Drama, { scene }: Shot): string {
  // Scenes count from 1, so "第2集" reads `episodes[1]`. Without a digit the index is -1, which
  // finds no episode and ends in an empty text.
  const content = script?.episodes[Number(scene.replace(/\D/g, '')) - 1]?.content ?? ''
  const places = content
    .split('\n')
    .map((line) => /[全景中近特写]\s*[·.]([^·.]+(?:[·.][^·.]+){0,2})$/.exec(line)?.[1]?.trim() ?? '')
  // A line that ends in "全景·客厅·深夜" has given "客厅·深夜", the others nothing. Repeats go, and the
  // first three stay in the order of the screenplay.
  return [...new Set(places.filter(Boolean))].slice(0, 3).join('；')
}

/** The first place of the script that is named in the shot's. */
export const placeOf = ({ script }: Drama, { location }: Shot): Place | undefined =>
  location ? script?.locations.find(({ name }) => name && location.includes(name)) : undefined

/** Pictures of those who are in a shot. */
export const picturesOf = ({ people }: Drama, { characters }: Shot): string[] =>
  characters
    .map((name) => people.find((person) => person.name === name))
    .flatMap((person) => [person?.photo, person?.photo_side_url, person?.photo_side2_url])
    .map(asText)
    .filter(Boolean)

/** An image of a clip's last moment, with which the next one begins. */
export function tailFrameUrl(url: string, seconds: number): string {
  if (!url) return ''
  // Whatever follows "#" is not sent to a server, so the query has to be added to the address
  // before it.
  const [address = ''] = siteConfig.fullUrl(url).split('#', 1)
  // In milliseconds, 200 before the end: 4 seconds give 3800. Clips shorter than a second are
  // asked for 800.
  const at = Math.max(800, 1000 * seconds - 200)
  return `${address}${address.includes('?') ? '&' : '?'}x-oss-process=video/snapshot,t_${at},f_jpg,w_720,m_fast`
}
/**
 * A tail frame that is already stored goes before one derived from the clip. The first shot, or
 * one that isn't in the list, gets an empty text, as does one whose forerunner has neither.
 */
export function firstFrameOf({ shots }: Drama, shot: Shot): string {
  const before = shots[shots.indexOf(shot) - 1]
  return before ? before._tailFrameUrl || tailFrameUrl(before.videoUrl, before.duration) : ''
}

/** What the model is told about a shot. It decides what the clip is worth. */
export function buildShotPrompt(drama: Drama, shot: Shot): string {
  const { description, characters: names, camera, emotion, dialogue } = shot
  const before = drama.shots[drama.shots.indexOf(shot) - 1]
  // Episodes count from 1 here, too. With 0 or less there is none, and the part about the episode
  // is left out.
  const number = Math.trunc(asNumber(shot.episode))
  const episode = number > 0 ? drama.script?.episodes[number - 1] : undefined
  const place = placeOf(drama, shot)
  const surroundings = environment(drama, shot)
  const framing = framings.find(([word]) => camera.includes(word))?.[1] ?? usualFraming

  // The last two depend on the shot and are filtered out before numbering, so the numbers have no
  // gaps. The one about the locked first frame uses the same test that fills `first_frame_url` in
  // `clipRequest`: the text speaks of a frame only when one goes along.
  const demands = [
    '画面必须完整展示至少一个角色的上半身或全身，绝对不能只出现一只手、一张脸、一支笔尖、一份合同等局部物体',
    `本镜头景别为：${camera}。如果是全景/中景，必须同时展示人物和周围环境；如果是近景/特写，必须是人物头部+肩部，不能只拍眼睛或嘴`,
    '角色表情必须自然、真实、情绪饱满，避免僵硬、诡异、空洞、过度微笑或扭曲的脸部表情',
    '角色动作必须清晰连贯：如"手悬在签名栏上方"必须同时能看到人物上半身、表情和手部动作，不能只拍手',
    '视频画面中角色必须占据画面主体，背景不能喧宾夺主',
    names.length >= 2 &&
      camera.includes('全景') &&
      `本镜头为多人全景，所有${names.length}个角色必须同时出现在同一画面中，不能只出现其中一人。角色之间保持合理距离，形成完整的空间关系`,
    firstFrameOf(drama, shot) &&
      '【首尾帧强制】本镜头的第一帧已通过首尾帧控镜锁定为上一镜的最后一帧。场景、人物位置、动作状态必须从该帧无缝延续，不得跳变。上一镜站着的人物本镜不能突然坐着，除非描述明确写了坐下动作。',
  ].filter(Boolean)

  // Parts that don't apply are dropped. Each brings its own line breaks, as they are joined
  // without any.
  return [
    description,
    continuity(shot, before),
    episode && (episode.title || episode.hook) && `\n【本集剧情】「${episode.title}」${episode.hook}`,
    emotion && `\n【情绪基调】${emotion}。角色的面部表情、肢体语言必须体现这一情绪。`,
    `\n\n【空间锚定指令】\n- 景别：${camera}。${framing}\n- 构图：${composition(names, camera)}`,
    '\n- 光线：自然柔和光，主光源从左上或右上45°方向打来，避免面部过曝或死黑阴影。',
    '\n- 禁止：画面中出现扭曲变形的人脸、多余的手指、不自然的肢体比例、漂浮的物体。',
    `\n\n【镜头强制要求】\n${demands.map((demand, index) => `${index + 1}. ${demand}\n`).join('')}`,
    surroundings &&
      `\n【场景环境】\n本集发生的环境设定如下：${surroundings}。每个分镜必须包含这个场景环境的具体元素，不能只有人物动作。\n画面必须展示：人物在哪里、背景有什么陈设/建筑/自然元素、光线氛围如何。\n`,
    // Nobody can change the words of a place. Its picture goes along without them, too.
    place?.image && !wasRefused(shot) && `\n【场景背景参考】${place.name}：${place.description}`,
    dialogue && `\n角色说："${dialogue}"`,
  ]
    .filter(Boolean)
    .join('')
}

/** Seeds of one drama differ by shot, and stay the same when a clip is made again. */
const seedOf = (task_id: number, number = 0) => (task_id > 0 ? (7 * task_id + 13 * number) % 2 ** 31 : 0)

/** The order for one clip. */
export function clipRequest(drama: Drama, shot: Shot) {
  const { resolution, ratio, videoModel, taskId, people } = drama
  // People come before the place. The "[Image n]" tags are numbered in this order, so both must be
  // built from the same list.
  const named = [...picturesOf(drama, shot), placeOf(drama, shot)?.image ?? ''].filter(Boolean)
  const anybody = people.map(({ photo }) => photo).filter(Boolean)
  // When neither the people of the shot nor its place have a picture, the first photo of anybody
  // in the drama goes along.
  const reference_images = named.length ? named : anybody.slice(0, 1)
  const tags = reference_images.map((_, index) => `[Image ${index + 1}] `).join('')
  // The seed of task 10 and shot 3 is 7 × 10 + 13 × 3 = 109; without a task it is 0.
  return {
    prompt: tags + buildShotPrompt(drama, shot),
    reference_images,
    resolution,
    ratio,
    duration: shot.duration,
    model: videoModel,
    previous_video_url: '',
    first_frame_url: firstFrameOf(drama, shot),
    seed: seedOf(taskId, shot._originalIdx),
  }
}

/** The order for many clips at once, which the service then makes in its own time. */
export function batchRequest(drama: Drama, shots: Shot[]) {
  const { taskId, videoModel, ratio, resolution } = drama
  const items = shots.map((shot) => ({
    index: shot._originalIdx,
    description: shot.description,
    dialogue: shot.dialogue,
    characters: shot.characters,
    camera: shot.camera,
    duration: shot.duration,
    emotion: shot.emotion,
    characterPhotos: picturesOf(drama, shot),
    scenePhotos: [placeOf(drama, shot)?.image ?? ''].filter(Boolean),
  }))
  // One seed serves the whole batch: 70 for task 10. Without a task the key is missing altogether,
  // as spreading `false` adds nothing.
  const config = {
    model: videoModel,
    ratio,
    resolution: resolution.toUpperCase(),
    sequentialMode: false,
    ...(taskId > 0 && { seed: seedOf(taskId) }),
  }
  // The lists travel as JSON texts inside the body.
  return { task_id: taskId, shots: JSON.stringify(items), config: JSON.stringify(config) }
}
