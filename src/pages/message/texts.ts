import { formatDateTime, timeOf } from '@/utils/time'

/** A time of the service without what everybody knows: the seconds, and this year. */
export function formatMessageTime(text: string, now = Date.now()): string {
  const time = formatDateTime(timeOf(text))
  return time.slice(0, 4) === formatDateTime(now).slice(0, 4) ? time.slice(5) : time || text
}

/** The words of a notice, with its paragraphs on lines of their own. */
export const htmlToPlainText = (html: string) =>
  html
    .replace(/<br\s*\/?>|<\/p>/gi, '\n')
    .replace(/<[^>]+>/g, '')
    .replace(/&nbsp;/g, ' ')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
