import { wavOf } from '../../src/shell/sound/wav'

/** Samples a second. */
const rate = 8000
/** Seconds for one character at the usual speed, and for a pause. */
const syllable = 0.25
const pause = 0.5

/** Where the mouth lets a vowel ring, in hertz. */
const vowels = [
  [750, 1200],
  [400, 2000],
  [300, 2400],
  [450, 800],
  [330, 700],
]
const tableSize = 256

/** One swing of the vocal cords, coloured by a vowel. */
function swingOf(pitch: number, [first = 0, second = 0]: number[]) {
  const loudness = (hertz: number) =>
    Math.exp(-(((hertz - first) / 180) ** 2)) + 0.5 * Math.exp(-(((hertz - second) / 250) ** 2)) + 0.05
  const tones = Array.from({ length: Math.floor(3500 / pitch) }, (_, index) => loudness((index + 1) * pitch))
  const table = Array.from({ length: tableSize }, (_, at) =>
    tones.reduce(
      (sum, tone, index) => sum + tone * Math.sin((2 * Math.PI * (index + 1) * at) / tableSize),
      0,
    ),
  )
  const highest = Math.max(...table.map(Math.abs))
  return table.map((value) => value / highest)
}

/** What is heard of a text: its characters, and pauses where it has marks or ends a sentence. */
const soundsOf = (text: string) =>
  text
    .replace(/[[(（]\s*(停顿|pause)\s*[\])）]/gi, '。')
    .replace(/\[([^[\]:]+):[^[\]]+\]/g, '$1')
    .match(/[\p{L}\p{N}]|[，。！？；：,.!?;:]+/gu) ?? []

export interface Speaker {
  /** Hertz. */
  pitch: number
  speed: number
  /** Up to 100. */
  volume: number
}

/** A murmur that lasts as long as a person would need for the text. */
export async function speak(text: string, { pitch, speed, volume }: Speaker): Promise<Buffer> {
  const swings = vowels.map((vowel) => swingOf(pitch, vowel))
  const sounds = soundsOf(text).map((sound) => ({
    isPause: /^[^\p{L}\p{N}]/u.test(sound),
    code: sound.charCodeAt(0),
  }))
  const lengthOf = ({ isPause }: { isPause: boolean }) =>
    Math.round((rate * (isPause ? pause / 2 : syllable)) / speed)
  const length = sounds.reduce((total, sound) => total + lengthOf(sound), 0)
  const samples = new Int16Array(length)
  let start = 0
  let phase = 0
  for (const sound of sounds) {
    const end = start + lengthOf(sound)
    const swing = swings[sound.code % swings.length]!
    // Four tones: high, rising, low, falling.
    const [from, to] = [
      [1.2, 1.2],
      [0.95, 1.25],
      [0.9, 0.85],
      [1.3, 0.9],
    ][sound.code % 4]!
    for (let at = start; at < end && !sound.isPause; at++) {
      const part = (at - start) / (end - start)
      phase += (pitch * (from! + (to! - from!) * part) * tableSize) / rate
      samples[at] = swing[Math.floor(phase) % tableSize]! * Math.sin(Math.PI * part) * volume * 250
    }
    start = end
  }
  return Buffer.from(await wavOf([samples], rate).arrayBuffer())
}
