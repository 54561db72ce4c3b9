/*
 * Checks what a video export costs by script length and configured rate, and the name proposed for
 * a new voice.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { dubbingVoices } from '@/studio/voices/cloningKinds'
import { exportPrice } from './dubbing'

// The lengths sit on both sides of each minute: 241 characters give ceil(241 / 240) = 2 begun
// minutes, so 2 × 10 = 20. An empty script still pays for one minute. A rate of zero or one that
// is no number falls back to 10, while a negative one makes the export free.
it.each([
  { script: '', generate: 10, price: 10 },
  { script: '字'.repeat(240), generate: 10, price: 10 },
  { script: '字'.repeat(241), generate: 10, price: 20 },
  { script: '字'.repeat(480), generate: 10, price: 20 },
  { script: '字'.repeat(481), generate: 10, price: 30 },
  { script: `${'字 \n\u3000\t'.repeat(240)}`, generate: 10, price: 10 },
  // A mark for a pause counts four, one for a reading eight.
  { script: `${'字'.repeat(228)}(停顿)[行:hang]`, generate: 10, price: 10 },
  { script: `${'字'.repeat(229)}(停顿)[行:hang]`, generate: 10, price: 20 },
  { script: '字', generate: '2.35', price: 2.35 },
  { script: '字', generate: '0', price: 10 },
  { script: '字', generate: '面议', price: 10 },
  { script: '字'.repeat(500), generate: -1, price: 0 },
])('$script.length characters cost $price at $generate a minute', ({ script, generate, price }) => {
  expect(exportPrice(script, priceList({ ai_tts: { action: { generate } } }))).toBe(price)
})

it('a voice without a name is called after its day and time', () => {
  // Date counts months from 0, so 2 is March.
  expect(dubbingVoices.proposeName(new Date(2026, 2, 7, 9, 5))).toBe('我的声音 3/7 09:05')
})
