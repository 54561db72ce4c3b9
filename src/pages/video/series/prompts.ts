/*
 * Writes the prompts for the pictures of a series and reads a stage back out of a finished prompt.
 * A stage prompt joins the words of the kind, the stage and a random scene; the cover prompt
 * builds on the last stage. `readStage` searches for exact phrases that the builders write, so
 * changing the wording there means changing its patterns too, and prompts already stored keep the
 * old wording.
 */
import type { Industry, SeriesKind } from './kinds'
import { stageExpressions } from './looks'
import type { ProcessStage } from './stages'

/** One series as it was ordered. What the user changes afterwards belongs to the next one. */
export interface Series {
  /**
   * Sent as `group_id` with each picture, which ties them together.
   */
  id: string
  kind: SeriesKind
  industry: Industry
  /** How the woman looks, in words. With a photo, the photo counts. */
  description: string
  /**
   * Empty when there is none; the prompts then describe the woman in words.
   */
  photo: string
  ratio: string
  stages: ProcessStage[]
  /** Points for one picture. */
  unitPrice: number
}

const singlePersonRule =
  '画面中只能有这一位主要女性人物，必须是清晰可辨的单人照；若场景中出现护理人员、医生、护士或路人，一律处理为背景中虚化的侧影或背身，不得出现第二张清晰正脸，绝不允许出现多个长相相同的人、双胞胎效果或同一人物重复出现在同一画面里；不要出现合影、拼图、分屏、多重曝光等任何多人构图。如果场景涉及镜子，镜中只能出现柔和虚化的反光，不得出现另一个清晰完整的自己，画面里清晰的人像始终只有一位。'

/** For a weight of at least so many jin. */
const bodyShapeBands: [number, string][] = [
  [220, '体态明显圆润丰满、身形偏厚重'],
  [180, '体态较为丰满圆润、身形偏丰腴'],
  [140, '体态匀称偏丰满、身形饱满'],
  [110, '体态匀称标准、身形适中'],
  [0, '体态纤细、身形偏瘦'],
]

function weightPart({ weight }: ProcessStage): string {
  // Only a missing weight leaves the part out.
  if (weight === undefined) return ''
  // The bands run from heavy to light and the first that fits wins: 150 fails 220 and 180 and
  // lands at 140. The band at 0 catches the rest, so a weight must be a number that is not
  // negative.
  const [, shape] = bodyShapeBands.find(([least]) => weight >= least)!
  return `该阶段人物的参考体重约为 ${weight} 斤，据此呈现${shape}的整体体态（仅作为形象塑造的体量参照，★ 绝对不要在画面中写出或标出这个体重数字，也不要出现任何其它数字——图上唯一的文字只允许是下方指定的那一行阶段字幕）。`
}

const captionPart = ({ name }: ProcessStage) =>
  `★ 本张图片需要在画面上叠加一行中文阶段字幕，文字内容严格为「${name}」，一字不多、一字不少、不得改动；只占一行，水平固定在画面底部居中；使用现代简洁的中文字体，字号适中、粗细均匀、笔画完整清晰；每个字都必须正确可读，不得出现错别字、缺笔画、乱码或拼音；白色文字配深色半透明底条或轻微阴影以保证对比；整齐居中，像后期添加的字幕，不得遮挡人物。★ 除这行字幕外，画面中不得有任何其他文字、字母、数字、标点、标题、水印或贴纸，也不得出现日期、时间、时间戳、相机水印、拍摄时间、设备信息、logo、品牌标识或可识别的图案。`

/** The prompt of one picture, part by part. Its scene is drawn anew each time. */
export function buildStagePrompt(series: Series, place: number): string[] {
  const { kind, industry, description, photo } = series
  const { subject, staff, framing = '', eyes, progress } = kind.words
  // The place has to be an index into the stages; the cover has its own builder.
  const stage = series.stages[place]!
  const { name, desc, scenes } = stage
  // Two calls for the same place can differ in scene, so their prompts need not be equal.
  const scene = scenes[Math.floor(Math.random() * scenes.length)]
  // Expressions repeat in turn once the places outnumber them. Empty parts, such as a missing
  // weight or framing, are dropped at the end.
  return [
    `${subject(industry.projectName)}，当前阶段：${name}。${desc}。`,
    photo
      ? '保持参考图中同一位女性的脸型、五官结构和发型一致，是同一个人；但表情与神态可以并且应该随本张要求自然变化'
      : `同一位女性，外貌特征为：${description}`,
    '，全程是同一个人、不换脸（仅身份一致，表情不必相同）。',
    weightPart(stage),
    `画面为真实场景照片，拍摄场景：${scene}。人物自然融入场景中，环境与人物的互动真实可信。场景中提到的${staff}/医生/护士/路人等均为背景陪衬，只可出现虚化侧影或背身，不得出现清晰正脸。`,
    framing,
    `本张人物表情（务必严格执行）：${stageExpressions[place % stageExpressions.length]}。本张的嘴型、眼神、眉形、头部角度都必须按上述表情重新表现，不得照搬参考图的原有表情；表情自然生动、真实可信，绝不是同一张面孔复制粘贴的相同神态。★ 人物必须始终双眼睁开、眼睛清晰可见：不要闭眼、不要眯眼、不要垂下眼皮，不要用${eyes.covers}遮挡眼睛，不要画成侧后脑勺或看不到眼睛的角度；即使是${eyes.lying}等场景，也保持双眼睁开并能让观者看到眼神。`,
    singlePersonRule,
    progress,
    captionPart(stage),
  ].filter(Boolean)
}

/** The stage that such a prompt was built for; nothing for that of a cover. Where it may be taken stands nowhere. */
export function readStage(prompt: string): Omit<ProcessStage, 'scenes'> | undefined {
  // Reads the name from the caption rule, which a cover prompt does not contain. An empty name
  // still counts as found.
  const name = /文字内容严格为「(.*?)」，一字不多/s.exec(prompt)?.[1]
  if (name === undefined) return undefined
  const [, words = ''] = prompt.split(`当前阶段：${name}。`)
  // Cuts at the full stop before either opening that the builder can write, with a photo or
  // without. Full stops inside the description do not end it.
  const [desc = ''] = words.split(/。(?=保持参考图中同一位女性|同一位女性，外貌特征为)/)
  // Matches whole numbers only. '140' gives the text '140' and the number 140; without a match
  // both fields are left out.
  const weightInput = /参考体重约为 (\d+) 斤/.exec(prompt)?.[1]
  return { name, desc, ...(weightInput && { weightInput, weight: Number(weightInput) }) }
}

/**
 * A ratio that is not listed here is called simply '竖版' in the cover prompt.
 */
const orientations: Record<string, string> = {
  '9:16': '9:16 竖版',
  '3:4': '3:4 竖版',
  '1:1': '1:1 方图',
  '4:3': '4:3 横版',
  '16:9': '16:9 横版',
}

export function buildCoverPrompt({ kind, industry, ratio, stages, description, photo }: Series): string[] {
  const { theme, cover } = kind.words
  const { projectName } = industry
  // Needs at least one stage, as the cover shows the result of the last. If its name is empty, the
  // sentence about that result is left out.
  const { name, desc } = stages.at(-1)!
  return [
    `小红书笔记封面图，${orientations[ratio] ?? '竖版'}，主题：${theme(projectName)}效果展示。`,
    photo
      ? '画面主体必须是参考图中同一位女性，脸型、五官结构、发型与过程图一致，是同一个人'
      : `画面主体是同一位女性，外貌特征为：${description}，与过程图保持同一个人`,
    '。',
    name && `「${name}」后的最终效果：${desc}`,
    cover.look(),
    '人物双眼睁开、眼睛清晰可见，不要闭眼、眯眼、垂下眼皮或遮挡眼睛。',
    `构图有层次、有纵深：人物位于画面视觉中心略偏下，上方留出充足干净的空间放置文字；${cover.framing ?? ''}`,
    `背景柔和虚化、有高级感，可以是明亮落地窗的日光、极简白色空间、浅暖色影棚背景、少量绿植点缀、柔软纱帘或雅致花艺之一，${cover.mood}。光线为柔和的自然光或影棚光，高光通透、阴影柔和、肤色真实。`,
    `画面上有三层文案，全部使用中文：（1）主标题：字号最大，位于上方三分之一处，一行醒目的话，围绕「${projectName}」，例如「${projectName}前后对比」，可以带情绪，最多 10 个字；（2）副标题或卖点短句：紧接主标题下方，字号较小，1 到 2 行，例如${cover.subtitles}；（3）小标签：位于底部或下方三分之一处，2 到 4 个，例如${cover.tags(projectName)}。`,
    '排版整齐对齐、留白舒适，文字颜色与画面协调（白色、暖金、浅棕），使用现代简洁的中文字体，标题可以加粗或加细描边，整体像专业设计的热门封面。整体色调温暖高级、明快通透，画面丰富但不杂乱，高清质感。',
    '除这三层文案外不得有任何其他文字；不得出现英文、拼音、乱码或错别字；不得出现日期、时间、时间戳、相机水印、拍摄信息、设备信息、logo、品牌标识或无关贴纸。',
    singlePersonRule,
  ].filter(Boolean)
}
