/*
 * Pins both time helpers to one instant, 04:43 UTC on 2 May 2026, written in many forms. `timeOf`
 * turns a value into milliseconds, with 0 for no time; `formatDateTime` builds on it and shifts
 * the result by eight hours before printing, so no expectation depends on the machine's zone.
 */
import { expect, it } from 'vitest'
import { formatDateTime, timeOf } from './time'
import { uiKit } from './uiKit'

it.each([
  { value: 1777696980, form: 'seconds' },
  { value: '1777696980', form: 'seconds as text' },
  { value: 1777696980000, form: 'milliseconds' },
  { value: '2026-05-02 12:43:00', form: "China's time" },
  { value: '2026/5/2 12:43', form: 'the same with slashes, to the minute' },
  { value: '2026-05-02T12:43:00', form: 'the same in ISO form' },
  { value: '2026年5月2日 12:43', form: 'the same in words' },
  { value: '2026-05-02T04:43:00.000Z', form: 'the time of Greenwich' },
  { value: '2026-05-02T04:43:00.000000Z', form: 'the same with microseconds' },
  { value: '2026-05-01 22:43:00 -0600', form: 'a zone of its own' },
  { value: '2026-05-02T12:43+08:00', form: 'a zone without seconds' },
])('reads $form: $value', ({ value }) => {
  expect(timeOf(value)).toBe(Date.UTC(2026, 4, 2, 4, 43))
})

it('a day begins at midnight in China', () => {
  // Without a zone +08:00 counts, so this midnight is 16:00 UTC of the day before.
  expect(timeOf('2026-05-02')).toBe(Date.UTC(2026, 4, 1, 16))
})

// 9e15 lies past the upper limit for milliseconds, and "2026-05" lacks the day that the pattern
// demands.
it.each([null, undefined, '', 0, '0', '0000-00-00 00:00:00', '长期有效', {}, '2026-05', 9e15])(
  'there is no time in %o',
  (value) => expect(timeOf(value)).toBe(0),
)

// The text with seconds keeps them because it is returned untouched; numbers and ISO texts are cut
// to the minute.
it.each([
  { value: 1777696980, shown: '2026-05-02 12:43' },
  { value: '1777696980000', shown: '2026-05-02 12:43' },
  { value: '2026-05-01T16:05:00Z', shown: '2026-05-02 00:05' },
  { value: '2026-05-02 12:43:07', shown: '2026-05-02 12:43:07' },
  { value: '昨天', shown: '昨天' },
  { value: null, shown: '' },
  { value: 0, shown: '' },
  { value: '0000-00-00 00:00:00', shown: '' },
])('$value is shown as "$shown", wherever the phone is', ({ value, shown }) => {
  expect(formatDateTime(value)).toBe(shown)
  if (timeOf(value)) expect(uiKit.formatTimestamp(value)).toBe('2026/05/02')
})
