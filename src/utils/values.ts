/** Readers for what the service sends: a missing or odd value becomes a plain empty one. */
export type Fields = Record<string, unknown>

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const asRecord = (value: unknown): Fields => (isRecord(value) ? value : {})

export const asText = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''

/** Numbers often arrive as text; unreadable ones count as `fallback`. */
export function asNumber(value: unknown, fallback = 0): number {
  const number = typeof value === 'string' ? Number.parseFloat(value) : value === true ? 1 : value
  return typeof number === 'number' && Number.isFinite(number) ? number : fallback
}

/** A yes or no of the service, which may send its numbers as text. */
export const isYes = (flag: unknown) => Boolean(flag) && flag !== '0'

/** A list, which the service sends as `list` or by itself. */
export function listOf(data: unknown): unknown[] {
  const { list = data } = asRecord(data)
  return Array.isArray(list) ? list : []
}

/** The rows of such a list. What is no record has nothing to show, and is left out. */
export const rowsOf = <Row = Fields>(data: unknown) => listOf(data).filter(isRecord) as Row[]

/** A copy of plain data that shares nothing with it, also of a form. */
export const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
