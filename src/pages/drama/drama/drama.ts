import { jobState } from '@/service/jobState'
import { readSubtitles, type SubtitleStyle, usualSubtitles } from '@/studio/subtitles/subtitles'
import { asNumber, asRecord, asText, type Fields, isRecord, rowsOf } from '@/utils/values'

/** How far the picture of a person or a place is, as it stands where none was ordered. */
const undrawn = {
  imageTaskId: '',
  /** "RUNNING" from the accepted job on, then "SUCCEEDED" or "FAILED". */
  imageTaskStatus: '',
  /** Milliseconds since the epoch; 0 without a job. */
  _submitTime: 0,
}
/** How far a clip is, as it stands where none is being made. */
export const idle = {
  generating: false,
  /** Made by itself, and not in a batch. */
  _localPoll: false,
  /** The task of the drama whose queue makes it, when in a batch. */
  _queue: 0,
  /** Of the job that is making it; empty while the service's queue has not begun. */
  taskId: '',
  _submitTime: 0,
  /** How often the service could not store the finished clip. */
  _transferFails: 0,
}
/**
 * All that is paid for in a drama, job and result, each field as it is before. What is added here is read and saved, goes
 * along when two phones have changed the drama, and tells in the history whether anything would be lost.
 */
export const noPicture = {
  person: { ...undrawn, photo: '', photoAngles: [] as string[] },
  place: { ...undrawn, image: '' },
}
export const noClip = {
  ...idle,
  videoUrl: '',
  _tailFrameUrl: '',
  /** How the last clip was ordered. */
  filmedWith: undefined as Pick<Drama, 'ratio' | 'resolution' | 'videoModel'> | undefined,
}
export const paidFields = Object.keys({ ...noPicture.person, ...noPicture.place, ...noClip })

interface Described extends Fields {
  name: string
  description: string
  /** Why there is no picture. The old one stays until the new one is there. */
  _failReason: string
}
type PersonPicture = typeof noPicture.person
export interface Person extends Described, PersonPicture {
  prompt: string
  role: string
}
type PlacePicture = typeof noPicture.place
export interface Place extends Described, PlacePicture {
  type: string
}
type Drawing = Person | Place

type Clip = typeof noClip
export interface Shot extends Fields, Clip {
  /** Its number for good. Clips find their shot by it. */
  _originalIdx: number
  scene: string
  episode: unknown
  description: string
  dialogue: string
  characters: string[]
  camera: string
  /** Seconds. */
  duration: number
  location: string
  emotion: string
  error: string
}

export interface Episode extends Fields {
  episode: number
  title: string
  hook: string
  content: string
}

/** What the service has written. Its own `characters` and `shots` stay as they came, and tell whether it is the same. */
export interface Script extends Fields {
  title: string
  summary: string
  characters: unknown[]
  shots: unknown[]
  episodes: Episode[]
  locations: Place[]
  props: Fields[]
}

/** All that a drama is made of. */
export interface Drama {
  /** The service's task; 0 before there is one. */
  taskId: number
  step: number
  mode: 'generate' | 'import'
  idea: string
  genre: string
  episodes: number
  durationPerEp: number
  ratio: string
  resolution: string
  fps: number
  videoModel: string
  script: Script | null
  people: Person[]
  shots: Shot[]
  dubbing: { voice: string; speed: number }
  subtitle: SubtitleStyle
}

export const emptyDrama = (): Drama => ({
  taskId: 0,
  step: 0,
  mode: 'generate',
  idea: '',
  genre: '都市',
  episodes: 3,
  durationPerEp: 30,
  ratio: '9:16',
  resolution: '720P',
  fps: 24,
  videoModel: 'vidu-q3-turbo',
  script: null,
  people: [],
  shots: [],
  dubbing: { voice: 'longxiaochun', speed: 1 },
  subtitle: { ...usualSubtitles },
})

export const ratios = [
  { value: '16:9', label: '横屏' },
  { value: '9:16', label: '竖屏' },
  { value: '1:1', label: '方形' },
]
export const labelOf = (rows: { value: string; label: string }[], value: string) =>
  rows.find((row) => row.value === value)?.label ?? value

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const textsIn = (value: unknown) => listOf(value).map(asText).filter(Boolean)

const kinds = {
  string: asText,
  number: asNumber,
  boolean: (value: unknown) => value === true,
  object: textsIn,
  undefined: (value: unknown) => value,
}
/** What a record tells of a paid part, with all fields of `none`. */
function readPaid<Paid extends object>(none: Paid, record: Fields) {
  const read = ([name, usual]: [string, unknown]) => [
    name,
    kinds[typeof usual as keyof typeof kinds](record[name]),
  ]
  return Object.fromEntries(Object.entries(none).map(read)) as Paid
}

const readDescribed = (record: Fields) => ({
  name: asText(record.name),
  description: asText(record.description),
  imageTaskId: asText(record.imageTaskId).split(',')[0]!.trim(),
  _failReason: asText(record._failReason),
})

/** Some dramas were saved with bare names. */
function readPerson(item: unknown): Person {
  const record = isRecord(item) ? item : { name: asText(item) }
  const picture = readPaid(noPicture.person, record)
  // Its picture was lost: it can be made again.
  const isLost = !picture.photo && jobState(picture.imageTaskStatus) === 'done'
  return {
    ...record,
    ...picture,
    ...readDescribed(record),
    ...(isLost && { imageTaskId: '', imageTaskStatus: '' }),
    prompt: asText(record.prompt),
    role: asText(record.role) || '主角',
  }
}

const readPlace = (record: Fields): Place => ({
  ...record,
  ...readPaid(noPicture.place, record),
  ...readDescribed(record),
  type: asText(record.type) || '内景',
})

const nameOf = (person: unknown) =>
  isRecord(person) ? asText(person.character) || asText(person.name) : asText(person)

export const readShot = (record: Fields, index: number): Shot => ({
  ...record,
  ...readPaid(noClip, record),
  _originalIdx: asNumber(record._originalIdx, index),
  scene: asText(record.scene),
  episode: record.episode ?? 1,
  description: asText(record.description),
  dialogue: asText(record.dialogue),
  characters: listOf(record.characters).map(nameOf).filter(Boolean),
  camera: asText(record.camera) || '中景',
  duration: asNumber(record.duration) || 5,
  location: asText(record.location),
  emotion: asText(record.emotion),
  error: asText(record.error),
})

const readEpisode = (record: Fields, index: number): Episode => ({
  ...record,
  episode: asNumber(record.episode) || index + 1,
  title: asText(record.title),
  hook: asText(record.hook),
  content: asText(record.content),
})

/** The service sends a record as itself or as its text. */
function recordIn(value: unknown): Fields {
  if (typeof value !== 'string') return asRecord(value)
  try {
    return asRecord(JSON.parse(value))
  } catch {
    return {}
  }
}

export function readScript(answer: unknown): Script | null {
  const record = recordIn(answer)
  if (!Object.keys(record).length) return null
  return {
    ...record,
    title: asText(record.title),
    summary: asText(record.summary),
    characters: listOf(record.characters),
    shots: listOf(record.shots),
    episodes: rowsOf(record.episodes).map(readEpisode),
    locations: rowsOf(record.locations).map(readPlace),
    props: rowsOf(record.props),
  }
}
export const isSameScript = (one: Script | null, other: Script | null) =>
  JSON.stringify([one?.title, one?.shots]) === JSON.stringify([other?.title, other?.shots])

/** A new script brings its own people and shots. */
export function takeScript(drama: Drama, script: Script) {
  drama.people = script.characters.map(readPerson)
  drama.shots = rowsOf(script.shots).map(readShot)
  if (script.episodes.length) drama.episodes = script.episodes.length
  // With it, the drama takes its own place on the phone.
  drama.script = script
}

export const episodeCount = ({ script, episodes }: Pick<Drama, 'script' | 'episodes'>) =>
  script?.episodes.length || episodes || 3

/** Shots of later episodes than there are do not count. */
export function shotsInScope(drama: Drama): Shot[] {
  const count = episodeCount(drama)
  return drama.shots.filter(({ episode }) => Math.trunc(asNumber(episode)) <= count)
}

/** What the service keeps of a drama. */
export const progressOf = (drama: Drama) => ({
  title: drama.script?.title || drama.idea.slice(0, 50) || '未命名短剧',
  genre: drama.genre,
  total_episodes: episodeCount(drama),
  duration_per_episode: drama.durationPerEp,
  ratio: drama.ratio,
  video_model: drama.videoModel,
  resolution: drama.resolution,
  fps: drama.fps,
  idea: drama.idea,
  mode: drama.mode,
  script_result: drama.script ? JSON.stringify(drama.script) : '',
  locations: drama.script?.locations ?? [],
  props: drama.script?.props ?? [],
  characters: drama.people,
  shots: drama.shots,
  dubbing: drama.dubbing,
  subtitle: drama.subtitle,
})

/** The state of their pictures, where the script itself does not hold it. */
function withPictures(places: Place[], saved: Fields[]): Place[] {
  if (!places.length) return saved.map(readPlace)
  const names = [...Object.keys(noPicture.place), '_failReason']
  return places.map((place, index) => {
    const known = Object.entries(asRecord(saved[index])).filter(
      ([name, value]) => value && names.includes(name),
    )
    return readPlace({ ...place, ...Object.fromEntries(known) })
  })
}

/** A drama as the service has it, in any of the forms in which it was saved. */
export function dramaOf(task: Fields): Drama {
  const data = recordIn(task.data)
  const usual = emptyDrama()
  const script = readScript(data.script_result)
  if (script) {
    script.locations = withPictures(script.locations, rowsOf(data.locations))
    if (!script.props.length) script.props = rowsOf(data.props)
  }
  const people = listOf(data.characters).length ? data.characters : task.characters
  const dubbing = asRecord(data.dubbing)
  return {
    taskId: asNumber(task.task_id),
    step: Math.min(3, Math.max(0, Math.trunc(asNumber(task.step)))),
    mode: data.mode === 'import' ? 'import' : 'generate',
    idea: asText(data.idea ?? task.title),
    genre: asText(data.genre) || asText(task.genre) || usual.genre,
    episodes: asNumber(data.total_episodes) || asNumber(task.total_episodes) || usual.episodes,
    durationPerEp:
      asNumber(data.duration_per_episode) || asNumber(task.duration_per_episode) || usual.durationPerEp,
    ratio: asText(data.ratio) || usual.ratio,
    resolution: asText(data.resolution) || usual.resolution,
    fps: asNumber(data.fps) || usual.fps,
    videoModel: asText(data.video_model) || usual.videoModel,
    script,
    people: listOf(people).map(readPerson),
    shots: rowsOf(data.shots).map(readShot),
    dubbing: {
      voice: asText(dubbing.voice) || usual.dubbing.voice,
      speed: asNumber(dubbing.speed) || usual.dubbing.speed,
    },
    subtitle: readSubtitles(data.subtitle),
  }
}

/** A picture is being made. */
export const isDrawn = ({ imageTaskId, imageTaskStatus }: Drawing) =>
  imageTaskId !== '' && jobState(imageTaskStatus) === 'running'
/** All that has a picture. */
export const drawingsOf = ({ people, script }: Pick<Drama, 'people' | 'script'>): Drawing[] => [
  ...people,
  ...(script?.locations ?? []),
]
export const pictureOf = (item: Drawing) => asText(item.photo) || asText(item.image)
/** Paid and not made. Making it again is free. */
export const hasFailed = (item: Drawing) => jobState(item.imageTaskStatus) === 'failed'

/** Its clip was made and paid for, but the service could not store it. Trying again is free. */
export const isUnstored = ({ generating, _transferFails }: Shot) =>
  !generating && _transferFails === storeAttempts
export const storeAttempts = 4

export type Part = Drawing | Shot
const isShot = (part: Part): part is Shot => '_originalIdx' in part
/** Something is being made for it. */
export const isInWork = (part: Part) => (isShot(part) ? part.generating : isDrawn(part))
/** Its clip or picture. */
export const resultOf = (part: Part) => (isShot(part) ? part.videoUrl : pictureOf(part))
/**
 * Finds a part again, since the record may be read anew at any time. Two people or places may bear one name: only where
 * they stand tells which one it is.
 */
export const keyOf = (drama: Drama, part: Part): string =>
  isShot(part) ? String(part._originalIdx) : `${drawingsOf(drama).indexOf(part)}/${part.name}`
export const partAt = (drama: Drama, key: string): Part | undefined =>
  [...drama.shots, ...drawingsOf(drama)].find((part) => keyOf(drama, part) === key)

/** Its last clip was refused as content. */
export const wasRefused = ({ error }: Pick<Shot, 'error'>) =>
  /green.?net|inappropriate|审核|不符合平台规|check.?failed/i.test(error)

/** What was written in place of a shot's description since its clip was ordered; an empty text when nothing was. */
export function newDescription({ _editDesc, description }: Shot): string {
  const written = asText(_editDesc).trim()
  return written === description ? '' : written
}
/** What its next clip is made with. */
export const wordsOf = (shot: Shot) => newDescription(shot) || shot.description

/** What changes in a part of the drama as soon as the service has accepted its job. */
export interface Job {
  /** By `keyOf`. */
  key: string
  news: Fields
}
export const writeJobs = (drama: Drama, jobs: Job[]) =>
  jobs.forEach(({ key, news }) => Object.assign(partAt(drama, key) ?? {}, news))
