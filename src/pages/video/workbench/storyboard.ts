import { type JobState, jobState } from '@/service/jobState'
import { joinVersions } from '@/studio/workbench/joinVersions'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'
import { secondsOf } from './options'
import {
  allPictures,
  emptyFacts,
  emptySlots,
  type MaterialFacts,
  readFacts,
  readSlots,
  type ReferenceSlots,
  slotKinds,
} from './references'

/** A shot of a film of one's own. */
export interface StoryShot {
  seconds: number
  prompt: string
  dialogue: string
  emotion: string
  first_frame: string
  camera: string
  lighting: string
  /** The number under which it was filmed last, wherever it stands now; 0 for a new one. */
  filmedAs: number
  /** How its words were rewritten, the last time at the end. Only this phone knows. */
  rewritten?: { from: string; to: string }[]
}

/** All that can be changed on the workbench, and is saved. */
export interface Storyboard {
  shots: StoryShot[]
  tone: string
  style: string
  hook: string
  structure: string
  resolution: string
  ratio: string
  voice: string
  slots: ReferenceSlots
  facts: MaterialFacts
  /** All shots begin with a picture, so that they look alike. */
  isEven: boolean
}

export const emptyBoard = (): Storyboard => ({
  shots: [],
  tone: '',
  style: '',
  hook: '',
  structure: '',
  resolution: '720P',
  ratio: '9:16',
  voice: 'longxiaochun_v2',
  slots: emptySlots(),
  facts: emptyFacts(),
  isEven: false,
})

const readShot = (shot: Fields, index: number): StoryShot => ({
  seconds: secondsOf(shot),
  prompt: asText(shot.prompt) || asText(shot.summary),
  dialogue: asText(shot.dialogue),
  emotion: asText(shot.emotion),
  first_frame: asText(shot.first_frame),
  camera: asText(shot.camera),
  lighting: asText(shot.lighting),
  filmedAs: asNumber(shot.shot_no) || index + 1,
})

/** The board as the service has it. */
export function readBoard(work: Fields): Storyboard {
  const usual = emptyBoard()
  const resolution = asText(work.film_resolution)
  return {
    shots: rowsOf(work.shots).map(readShot),
    tone: asText(work.film_tone),
    style: asText(work.film_style),
    hook: asText(work.film_hook),
    structure: asText(work.film_structure),
    resolution: ['480P', '720P', '1080P'].includes(resolution) ? resolution : usual.resolution,
    ratio: asText(work.film_aspect) || usual.ratio,
    voice: asText(work.film_voice_id) || usual.voice,
    slots: readSlots(work.film_image_roles),
    facts: readFacts(work.film_facts),
    isEven: asNumber(work.film_first_frame_mode) === 1,
  }
}

/** What somebody has written into the shots. */
export const wordsOf = ({ shots }: Storyboard) =>
  JSON.stringify(shots.map(({ prompt, dialogue }) => [prompt.trim(), dialogue.trim()]))

const textsOf = ({ shots }: Storyboard) =>
  shots.map((shot) => JSON.stringify({ ...shot, filmedAs: 0, rewritten: undefined }))

/**
 * Joins what two phones have made of one board. Where both have rewritten the same shot, the user chooses. Shots are known
 * by their places alone: if one phone has added, removed or moved some meanwhile, the choice is between the two lists.
 */
export function joinBoards(bases: Storyboard[], mine: Storyboard, theirs: Storyboard, prefersMine = true) {
  const rest = (board: Storyboard): Storyboard => ({ ...board, shots: [] })
  const rules = { texts: slotKinds }
  const { joined, clashes } = joinVersions(bases.map(rest), rest(mine), rest(theirs), rules, prefersMine)

  const isSame = (one: string[], other: string[]) => one.join() === other.join()
  const [my, their] = [textsOf(mine), textsOf(theirs)]
  const known = bases.map(textsOf)
  const isKnown = (texts: string[], place: number) => known.some((was) => was[place] === texts[place])
  const inPlace = [my, ...known].every(({ length }) => length === their.length)
  const areApart = my.every((text, at) => text === their[at] || isKnown(my, at) || isKnown(their, at))
  const wasMoved = (texts: string[]) =>
    texts.some((text, at) => !isKnown(texts, at) && known.some((was) => was.includes(text)))
  if ([my, ...known].some((texts) => isSame(their, texts))) joined.shots = mine.shots
  else if (inPlace && (areApart || ![my, their].some(wasMoved)))
    joined.shots = my.map((_, at) => {
      const isMine = isKnown(their, at) || (prefersMine && !isKnown(my, at))
      return (isMine ? mine : theirs).shots[at]!
    })
  else if (known.some((was) => isSame(my, was))) joined.shots = theirs.shots
  else return { joined: { ...joined, shots: (prefersMine ? mine : theirs).shots }, clashes: true }
  return { joined, clashes: clashes || !areApart }
}

const sentShots = (shots: StoryShot[]) =>
  JSON.stringify(
    shots.map(({ seconds, prompt, dialogue, emotion, first_frame, camera, lighting }, index) => ({
      shot_no: index + 1,
      seconds,
      prompt: prompt.trim(),
      summary: prompt.trim(),
      dialogue: dialogue.trim(),
      emotion: emotion.trim(),
      first_frame,
      camera,
      lighting,
    })),
  )

/** Both requests have this in common. */
const common = (board: Storyboard) => ({
  shots: sentShots(board.shots),
  tone: board.tone,
  style: board.style,
  hook: board.hook,
  structure: board.structure,
  resolution: board.resolution,
  aspect_ratio: board.ratio,
  use_keyframe: 0,
  chain_mode: 'parallel',
  voice_id: board.voice,
  image_roles: JSON.stringify(board.slots),
  bgm_url: '',
  facts: JSON.stringify(readFacts(board.facts)),
  subject_ids: JSON.stringify({ role: 0, product: 0, scene: 0 }),
  first_frame_mode: Number(board.isEven),
})

/** What saves the board. */
export const buildWorkDraft = (task_id: string, board: Storyboard) => ({
  task_id,
  title: '',
  ...common(board),
})

/** What asks for a new storyboard. */
export function buildCreateDraftRequest(
  idea: string,
  duration: number,
  { slots, facts }: Pick<Storyboard, 'slots' | 'facts'>,
) {
  return {
    ...common({ ...emptyBoard(), slots, facts }),
    images: JSON.stringify(allPictures(slots)),
    title: idea.trim().slice(0, 40) || '未命名创作',
    idea,
    duration,
  }
}

/** So many shots will a film of this length probably have. */
export const shotCountForDuration = (seconds: number) => Math.max(1, Math.round(seconds / 5))

const marks = /[\s，。、；：！？…—·“”‘’（）《》〈〉【】〔〕,.!?;:'"()[\]{}/\\-]/g
/** The characters that are spoken. */
export const dialogueLength = (text: string) => text.replace(marks, '').length
/** As many as can be said in a shot. */
export const dialogueCap = (seconds: number) => Math.round(Math.max(4, 4 * (seconds || 5)))

/** What stands on the shots against filming them. Each is paid for, so it must say what is to be seen. */
export function faultOf({ shots }: Storyboard): string {
  if (!shots.length) return '还没有分镜，请先排分镜'
  if (shots.length > 60) return '分镜数量不能超过 60 个'
  const blank = shots.findIndex(({ prompt }) => !prompt.trim())
  return blank < 0 ? '' : `第 ${blank + 1} 个镜头还没有画面描述`
}

/** How one shot was filmed. */
export interface ShotResult {
  shot_no: number
  /** An empty text: its turn has not come. */
  status: '' | JobState
  video_url: string
  error_reason: string
  error_advice: string
  isBlocked: boolean
}
export const readResults = (shots: unknown): ShotResult[] =>
  rowsOf(shots).map((row, index) => ({
    shot_no: asNumber(row.shot_no) || index + 1,
    status: !row.status || row.status === 'pending' ? '' : jobState(row.status),
    video_url: asText(row.video_url),
    error_reason: asText(row.error_reason),
    error_advice: asText(row.error_advice),
    isBlocked: Boolean(asRecord(row).blocked),
  }))
