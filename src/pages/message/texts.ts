/** A time as the service writes it, such as 2026-04-27 09:29:00, without what everybody knows. */
export function formatMessageTime(text: string, now = new Date()): string {
  const date = new Date(text.replace(/-/g, '/'))
  if (Number.isNaN(date.getTime())) return text
  const twoDigits = (number: number) => String(number).padStart(2, '0')
  const day = `${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
  const time = `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
  const year = date.getFullYear() === now.getFullYear() ? '' : `${date.getFullYear()}-`
  return `${year}${day} ${time}`
}

/** The words of a notice, with its paragraphs on lines of their own. */
export const htmlToPlainText = (html: string) =>
  html
    .replace(/<br\s*\/?>|<\/p>/gi, '\n')
    .replace(/<[^>]+>/g, '')
    .replace(/&nbsp;/g, ' ')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
