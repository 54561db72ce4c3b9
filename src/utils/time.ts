import { asText } from './values'

const zoneOfService = '+08:00'
const form =
  /^(\d{4})\D(\d{1,2})\D(\d{1,2})(?:\D+(\d{1,2}):(\d{1,2})(?::(\d{1,2}(?:\.\d+)?))?\s*(Z|[+-]\d{2}:?\d{2})?|\D?)$/i

/** Milliseconds by which a zone such as "+08:00" is ahead. */
function lead(zone: string): number {
  const [hours = 0, minutes = 0] = zone.match(/\d{2}/g)?.map(Number) ?? []
  return (zone.startsWith('-') ? -1 : 1) * (hours * 60 + minutes) * 60_000
}

/**
 * Milliseconds of a time that the service sends as seconds, milliseconds or a text; 0 where it tells none. A text that
 * names no zone is China's time, where the service runs.
 */
export function timeOf(value: unknown): number {
  const text = asText(value).trim()
  const number = Number(text)
  if (number) return number < 100_000_000_000 ? number * 1000 : number < 100_000_000_000_000 ? number : 0
  const [, year, month, day, hour = 0, minute = 0, second = 0, zone = zoneOfService] = form.exec(text) ?? []
  // Databases write zeros for no time.
  if (!Number(year)) return 0
  const begun = Date.UTC(Number(year), Number(month) - 1, Number(day), Number(hour), Number(minute))
  return begun + Math.round(Number(second) * 1000) - lead(zone)
}

/**
 * A time as the service's clock shows it, such as "2023-11-15 06:13", wherever the phone is. The service's own texts stay
 * as they are.
 */
export function formatDateTime(value: unknown): string {
  const text = asText(value)
  if (!/^[\d.]*$|\dT\d|^0000/.test(text)) return text
  const time = timeOf(text)
  if (!time) return ''
  return new Date(time + lead(zoneOfService)).toISOString().slice(0, 16).replace('T', ' ')
}
