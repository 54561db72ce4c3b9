import type { Fields } from '@/utils/values'

/** One object of a stream. What its fields mean is up to the caller. */
export type StreamEvent = Fields

const longestLine = 1048576

/** Numbers, texts and broken JSON are no events. */
export function parseEvent(json: string): StreamEvent | undefined {
  try {
    const value: unknown = JSON.parse(json)
    return typeof value === 'object' && value !== null ? (value as StreamEvent) : undefined
  } catch {
    return undefined
  }
}

/** Passes on the event of each complete "data:" line and returns the unfinished last line. */
export function parseStreamLines(text: string, onEvent: (event: StreamEvent) => void): string {
  const lines = text.split('\n')
  const rest = lines.pop() ?? ''
  for (const line of lines) {
    const event = line.startsWith('data:') && parseEvent(line.slice('data:'.length))
    if (event) onEvent(event)
  }
  return rest.length > longestLine ? '' : rest
}
