/*
 * Holds the shape of a drama and turns it into the record the service keeps and back. `readScript`
 * and `dramaOf` take loosely formed answers and fill gaps with defaults, and `progressOf` writes
 * the result in the form that `dramaOf` reads again. A new script enters through `takeScript`,
 * which changes the given drama in place. From then on `people` and `shots` of the drama are the
 * working lists, apart from the script's raw `characters` and `shots`, while places and their
 * pictures live in the script itself.
 */
import { readSubtitles, type SubtitleStyle, usualSubtitles } from '@/studio/subtitles/subtitles'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'
import {
  listOf,
  noPicture,
  type Person,
  type Place,
  readPerson,
  readPlace,
  readShot,
  type Shot,
} from './parts'

/**
 * As with the script, fields not named here are kept through reading and saving.
 */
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
  /**
   * From 0 to 3; `dramaOf` forces a saved value into this range.
   */
  step: number
  mode: 'generate' | 'import'
  idea: string
  genre: string
  /**
   * The number wished for. It counts only while the script has no episodes of its own; see
   * `episodeCount`.
   */
  episodes: number
  durationPerEp: number
  ratio: string
  resolution: string
  fps: number
  videoModel: string
  script: Script | null
  people: Person[]
  /**
   * May hold shots of episodes that don't exist; `shotsInScope` leaves them out.
   */
  shots: Shot[]
  dubbing: { voice: string; speed: number }
  subtitle: SubtitleStyle
}

/**
 * Makes new lists and objects on each call, so that dramas don't share them. `dramaOf` also takes
 * its fallbacks from here.
 */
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
/**
 * A value without a row is shown as it is.
 */
export const labelOf = (rows: { value: string; label: string }[], value: string) =>
  rows.find((row) => row.value === value)?.label ?? value

/**
 * The cleaned fields must come after the spread, or the raw ones would win. An episode number that
 * reads as 0 becomes the position from 1: the first entry without a number is episode 1.
 */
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
    // Broken text counts as an empty record, so a damaged script reads as none instead of stopping
    // the whole drama from opening.
    return {}
  }
}

export function readScript(answer: unknown): Script | null {
  const record = recordIn(answer)
  // Null means that there is no script; a record with even one field makes a script, with empty
  // lists for what it lacks.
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
/**
 * Compares the title and the raw shots as JSON text, so the order of fields matters. New pictures
 * of places don't make it another script, and two missing scripts are the same.
 */
export const isSameScript = (one: Script | null, other: Script | null) =>
  JSON.stringify([one?.title, one?.shots]) === JSON.stringify([other?.title, other?.shots])

/** A new script brings its own people and shots. */
export function takeScript(drama: Drama, script: Script) {
  // Both lists are replaced, so photos and clips held only in the old ones are gone from the
  // drama.
  drama.people = script.characters.map(readPerson)
  drama.shots = rowsOf(script.shots).map(readShot)
  // A script without episodes leaves the chosen number as it was.
  if (script.episodes.length) drama.episodes = script.episodes.length
  // With it, the drama takes its own place on the phone.
  drama.script = script
}

/**
 * A count of 0 is passed over at each stage, so the answer is 3 when neither the script nor the
 * drama has one.
 */
export const episodeCount = ({ script, episodes }: Pick<Drama, 'script' | 'episodes'>) =>
  script?.episodes.length || episodes || 3

/** Shots of later episodes than there are do not count. */
export function shotsInScope(drama: Drama): Shot[] {
  const count = episodeCount(drama)
  // With 2 episodes, a shot of episode 2.5 counts as 2 and stays, and one of episode 9 is left
  // out.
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
  // A script without places takes over the saved ones whole, names and descriptions included.
  if (!places.length) return saved.map(readPlace)
  // Only these fields may come from the saved list; the name and description stay those of the
  // script.
  const names = [...Object.keys(noPicture.place), '_failReason']
  return places.map((place, index) => {
    // Places are matched by index, not by name, so both lists must be in the same order. Empty
    // saved values are dropped, or they would wipe out a picture that the script does hold; the
    // others win over the script's.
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
    // Props from the script go first; the separate list only fills in when it has none.
    if (!script.props.length) script.props = rowsOf(data.props)
  }
  // Older records keep the characters beside `data`, not in it.
  const people = listOf(data.characters).length ? data.characters : task.characters
  const dubbing = asRecord(data.dubbing)
  // Most values fall back from `data` to the task or straight to the usual ones, and 0 counts as
  // missing. The idea differs: only null or undefined lets the title take its place. The step is
  // cut to a whole number in range, so 7 becomes 3 and -1 becomes 0.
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
