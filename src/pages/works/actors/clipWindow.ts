/** Seconds of a clip, as its user may have left them: an empty text for none. */
export type Seconds = number | ''

export interface ClipWindow {
  start: number
  end: number
}

const longest = 3

/** What an actor is made from lies within its clip and has three seconds at most. */
export function clipWindow(length: number, wanted: { start?: Seconds; end?: Seconds } = {}): ClipWindow {
  const start = Math.max(0, wanted.start || 0)
  const lastStart = Math.max(0, length - longest)
  if (start > lastStart) return { start: lastStart, end: length }
  const end = wanted.end || 0
  const isFine = end > start && end <= start + longest
  return { start, end: Math.min(length, isFine ? end : start + longest) }
}
