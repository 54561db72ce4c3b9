import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'

export interface LyricLine {
  /** Seconds; -1 for a line that nobody has timed. */
  time: number
  text: string
  /** Names a part of the song, such as "[Chorus]". */
  isMarker: boolean
}

const line = (time: number, text: string): LyricLine => ({ time, text, isMarker: /^\[.*\]$/.test(text) })

/** "[01:02.5]" or "[01:02:500]". */
const stamp = /\[(\d{1,2}):(\d{2})(?:[.:](\d{1,3}))?\]/

/** Lines with or without a time. "--Verse 1--" is a marker, too. */
function fromText(lyrics: string): LyricLine[] {
  return lyrics.split(/\r?\n/).flatMap((row) => {
    const [mark, minutes, seconds, fraction = 0] = stamp.exec(row) ?? []
    // A line that is sung twice has two stamps.
    const text = (mark ? row.slice(row.indexOf(mark)) : row).replace(new RegExp(stamp, 'g'), '').trim()
    if (!text) return []
    if (mark) return line(Number(minutes) * 60 + Number(`${seconds}.${fraction}`), text)
    const [, name] = /^--(.+)--$/.exec(text) ?? []
    return name ? { time: -1, text: name.trim(), isMarker: true } : line(-1, text)
  })
}

/** Single words with their times make lines that end with a sentence. */
function fromWords(words: Fields[]): LyricLine[] {
  const lines: LyricLine[] = []
  let isOpen = false
  for (const { word, start_s } of words) {
    const text = asText(word)
    const isMarker = /^\[.*\]$/.test(text.trim())
    if (isOpen && !isMarker) lines.at(-1)!.text += text
    else lines.push(line(asNumber(start_s), isMarker ? text.trim() : text))
    isOpen = !isMarker && !/[。！？.!?\n]$/.test(text)
  }
  return lines.map((one) => ({ ...one, text: one.text.trim() })).filter(({ text }) => text)
}

/** A list of lines or words, or sections that hold such lists; also as JSON text. */
function fromTimeline(value: unknown, length: number): LyricLine[] {
  let timeline = value
  try {
    if (typeof value === 'string') timeline = JSON.parse(value)
  } catch {
    return []
  }
  const { sections } = asRecord(timeline)
  const parts = sections ? rowsOf(sections).map(({ lines }) => lines) : [timeline]
  const rows = parts.flatMap((part) => rowsOf(part))
  if (rows[0] && 'word' in rows[0]) return fromWords(rows)

  const lines = rows.map(({ start, text }) => line(asNumber(start), asText(text).trim()))
  // Some services number the lines where others time them.
  const last = lines.at(-1)?.time ?? 0
  const areNumbered =
    last <= lines.length + 1 && last < length / 5 && lines.every(({ time }) => time % 1 === 0)
  return lines.filter(({ text }) => text).map((one) => (areNumbered ? { ...one, time: -1 } : one))
}

export interface Lyrics {
  lyrics_timeline?: unknown
  lyrics_aligned?: unknown
  lyrics?: unknown
}

/** The song's text, by the best timed source that has any. `length` in seconds. */
export function lyricLines({ lyrics_timeline, lyrics_aligned, lyrics }: Lyrics, length = 120): LyricLine[] {
  for (const timeline of [lyrics_timeline, lyrics_aligned]) {
    const lines = fromTimeline(timeline, length)
    if (lines.length) return lines
  }
  return fromText(asText(lyrics))
}

/** The line being sung; -1 when there is none or the lines are not timed. */
export function currentLine(lines: LyricLine[], seconds: number): number {
  const sung = lines.filter(({ time, isMarker }) => !isMarker && time >= 0 && time <= seconds)
  return lines.indexOf(sung.at(-1)!)
}
