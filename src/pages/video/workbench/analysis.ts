import { asNumber, asRecord, asText, rowsOf } from '@/utils/values'
import { secondsOf } from './options'
import { allPictures, type ReferenceSlots, type SlotKind, slotKinds } from './references'

/** A shot of a video that is to be copied. */
export interface AnalysisShot {
  /** Its number at the service. */
  shot_no: number
  start_time: string
  end_time: string
  seconds: number
  /** What is seen. */
  summary: string
  /** What it is made from; most have none of their own. */
  prompt: string
  /** What is said; silent when empty. */
  dialogue: string
  camera: string
  color: string
  /** The pictures that go into it, once the user has chosen; until then its words tell. */
  imageKeys?: SlotKind[]
}

export interface HotcopyAnalysis {
  video_type: string
  overall_style: string
  hook: string
  script: string
  emotion: string
  negative_prompt: string
  shots: AnalysisShot[]
}

/** The model's answer: a record, with its thoughts before it and a fence around it. */
function recordIn(text: string): unknown {
  const plain = text.replace(/<think>[^]*?<\/think>/g, '').replace(/```[a-z]*\s*/gi, '')
  try {
    return JSON.parse(plain.slice(plain.indexOf('{'), plain.lastIndexOf('}') + 1))
  } catch {
    return undefined
  }
}

/** Without shots it is no analysis. */
export function parseHotcopyAnalysis(text: string): HotcopyAnalysis | undefined {
  const answer = asRecord(recordIn(text))
  const shots = rowsOf(answer.shots)
  if (!shots.length) return undefined
  return {
    video_type: asText(answer.video_type),
    overall_style: asText(answer.overall_style),
    hook: asText(answer.hook),
    script: asText(answer.script),
    emotion: asText(answer.emotion),
    negative_prompt: asText(answer.negative_prompt),
    shots: shots.map((shot, index) => ({
      shot_no: asNumber(shot.shot_no) || index + 1,
      start_time: asText(shot.start_time),
      end_time: asText(shot.end_time),
      seconds: secondsOf(shot),
      summary: asText(shot.summary),
      prompt: asText(shot.prompt),
      dialogue: asText(shot.dialogue),
      camera: asText(shot.camera),
      color: asText(shot.color),
    })),
  }
}

const usualFaults = '画面抖动、肢体变形、面部扭曲、多余的肢体、文字乱码'

/** What the shots without a prompt of their own are made from, until the user writes it better. */
export function defaultFilmPrompt({ overall_style, negative_prompt, shots }: HotcopyAnalysis): string {
  if (!shots.length) return ''
  const style = overall_style && `整体风格：${overall_style}。`
  return `${style}${shots[0]!.prompt}。（避免出现：${negative_prompt || usualFaults}）`
}

const words: Record<SlotKind, RegExp> = {
  role: /[人女男她他脸妆穿]|少年|少女|主播|模特|主持|博主/,
  product: /产品|商品|包装|展示|瓶|盒|罐|袋|口红|面膜|护肤|化妆品|手持/,
  scene: /场景|环境|背景|室内|室外|房间|厨房|办公|街|店|桌|墙|窗|天空|海边|森林/,
}

/** The pictures that go into a shot: those the user has chosen, else those its words ask for, else all. */
export function matchShotSlots(
  { imageKeys, summary, prompt }: AnalysisShot,
  slots: ReferenceSlots,
): SlotKind[] {
  const isFilled = (kind: SlotKind) => slots[kind].length > 0
  if (imageKeys) return imageKeys.filter(isFilled)
  const named = slotKinds.filter((kind) => words[kind].test(`${summary} ${prompt}`))
  return (named.length ? named : slotKinds).filter(isFilled)
}

export interface CopyBoard {
  script: string
  emotion: string
  prompt: string
  shots: AnalysisShot[]
  slots: ReferenceSlots
  resolution: string
  aspect: string
  /** Each shot begins with the last frame of the one before. */
  isChained: boolean
  voice: string
  /** How this phone has ordered the film. */
  filmed?: { resolution: string; words: string }
}

/** What somebody has written or added. */
export const wordsOf = ({ shots, script, prompt, slots }: CopyBoard) =>
  JSON.stringify([shots.map(({ summary, dialogue }) => [summary, dialogue]), script, prompt, slots])

/** Whether this phone has ordered the film of this very board, as far as it knows. */
export const isOwnFilm = (board: CopyBoard) => board.filmed?.words === wordsOf(board)

/** The order for a copied film carries all that the user has written: the service keeps none of it. */
export const buildHotcopyFilmRequest = (task_id: string, board: CopyBoard) => ({
  source_task_id: task_id,
  shots: JSON.stringify(
    board.shots.map((shot) => ({
      shot_no: shot.shot_no,
      seconds: secondsOf(shot),
      prompt: shot.prompt || board.prompt.trim(),
      summary: shot.summary,
      dialogue: shot.dialogue,
      camera: shot.camera,
      color: shot.color,
      emotion: board.emotion,
      images: matchShotSlots(shot, board.slots).flatMap((kind) => board.slots[kind]),
    })),
  ),
  images: JSON.stringify(allPictures(board.slots)),
  image_roles: JSON.stringify(board.slots),
  script: board.script,
  resolution: board.resolution,
  aspect_ratio: board.aspect === 'adaptive' ? '9:16' : board.aspect,
  chain_mode: board.isChained ? 'tail' : 'parallel',
  voice_id: board.voice,
})
