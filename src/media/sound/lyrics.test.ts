/*
 * Checks how `lyricLines` reads each form of lyrics, and how `currentLine` finds the sung line.
 * The table also covers the order of sources: sections win over plain text, and a broken timeline
 * falls back to it.
 */
import { expect, it } from 'vitest'
import { currentLine, lyricLines } from './lyrics'

/**
 * Keeps only time and text, so a wrong `isMarker` would not show in the table.
 */
const rows = (lyrics: object, length?: number) =>
  lyricLines(lyrics, length).map(({ time, text }) => [time, text])

it.each([
  [
    'a text with times',
    { lyrics: '[00:12.50]晚风\n\n[01:02]路灯' },
    [
      [12.5, '晚风'],
      [62, '路灯'],
    ],
  ],
  [
    'a text without times',
    { lyrics: '[Verse]\n晚风' },
    [
      [-1, '[Verse]'],
      [-1, '晚风'],
    ],
  ],
  [
    'marks between dashes, and a fraction behind a colon',
    { lyrics: '--Verse 1--\n[01:02:300]晚风[01:40:000]' },
    [
      [-1, 'Verse 1'],
      [62.3, '晚风'],
    ],
  ],
  [
    'single words',
    {
      lyrics_timeline: JSON.stringify([
        { word: '[Verse]', start_s: 0 },
        { word: '晚', start_s: 3 },
        { word: '风。', start_s: 3.4 },
        { word: '路灯', start_s: 5 },
      ]),
    },
    [
      [0, '[Verse]'],
      [3, '晚风。'],
      [5, '路灯'],
    ],
  ],
  [
    'sections',
    { lyrics_aligned: { sections: [{ lines: [{ start: 30.5, text: '晚风' }] }] }, lyrics: '别的' },
    [[30.5, '晚风']],
  ],
  [
    'lines that are numbered, not timed',
    {
      lyrics_aligned: [
        { start: 0, text: '晚风' },
        { start: 1, text: '路灯' },
      ],
    },
    [
      [-1, '晚风'],
      [-1, '路灯'],
    ],
  ],
  ['a broken timeline', { lyrics_timeline: '[{', lyrics: '晚风' }, [[-1, '晚风']]],
])('reads %s', (_, lyrics, expected) => {
  // No length is given, so 120 seconds apply. Whole starts of 0 and 1 for two lines then count as
  // numbering and become -1.
  expect(rows(lyrics)).toEqual(expected)
})

it('follows the singing, but never a marker', () => {
  const lines = lyricLines({ lyrics: '[00:02]晚风\n[00:05]路灯' })
  // Second 1 is before the first stamp, second 2 meets it exactly, and at second 9 the last line
  // stays current.
  expect([1, 2, 9].map((seconds) => currentLine(lines, seconds))).toEqual([-1, 0, 1])
})
