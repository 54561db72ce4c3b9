/*
 * Pins down how message times are shortened and how markup becomes plain lines.
 */
import { expect, it } from 'vitest'
import { timeOf } from '@/utils/time'
import { formatMessageTime, htmlToPlainText } from './texts'

// The third row is the first one's moment in Unix seconds, which reads 09:29 only at UTC+8.
it.each([
  { text: '2026-04-27 09:29:00', shown: '04-27 09:29' },
  { text: '2025-04-07 09:05:00', shown: '2025-04-07 09:05' },
  { text: '1777253340', shown: '04-27 09:29' },
  { text: '昨天', shown: '昨天' },
  { text: '', shown: '' },
])('in 2026, "$text" reads "$shown"', ({ text, shown }) => {
  expect(formatMessageTime(text, timeOf('2026-06-01'))).toBe(shown)
})

// Five breaks shrink to one blank line; `&lt;` stays undecoded.
it.each([
  { html: '<P class="a">一</P><p>二<BR/>三</p>', text: '一\n二\n三' },
  { html: '一<br><br><br><br><br>二', text: '一\n\n二' },
  { html: '&nbsp;<b>5 &lt; 6</b>&nbsp;元 ', text: '5 &lt; 6 元' },
])('a notice of $html has the words $text', ({ html, text }) => {
  expect(htmlToPlainText(html)).toBe(text)
})
