import { jobState } from '@/service/jobState'
import { asNumber, asText, type Fields, isRecord } from '@/utils/values'
import type { Drama } from './drama'

// The parts of a drama that are paid for: pictures of people and places, and the clips of the shots.

/** Addresses of the clips or pictures that stood here before, which were paid for, too. The next to come back is first. */
const replaced = { earlier: [] as string[] }
/** How far the picture of a person or a place is, as it stands where none was ordered. */
const undrawn = {
  imageTaskId: '',
  /** "RUNNING" from the accepted job on, then "SUCCEEDED" or "FAILED". */
  imageTaskStatus: '',
  /** Milliseconds since the epoch; 0 without a job. */
  _submitTime: 0,
  ...replaced,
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
  ...replaced,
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

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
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
export function readPerson(item: unknown): Person {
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

export const readPlace = (record: Fields): Place => ({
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
/** What stands behind a new result. One that arrives twice replaces nothing. */
export const replacedBy = (url: string, part: Part) => ({
  earlier: [resultOf(part), ...part.earlier].filter((old) => old && old !== url),
})
/** Brings the one before back, and puts the last behind all others. */
export function turnBack(part: Part) {
  const [url = '', ...others] = part.earlier
  const earlier = [...others, resultOf(part)]
  if (isShot(part)) Object.assign(part, { videoUrl: url, _tailFrameUrl: '', earlier })
  else Object.assign(part, { ['photo' in part ? 'photo' : 'image']: url, earlier })
}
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
