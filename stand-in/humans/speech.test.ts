// @vitest-environment node
import { expect, it } from 'vitest'
import { speak } from './speech'

// At 0.25 seconds a sound, the last text has three characters and one pause.
it.each([
  { text: '一二三四五六七八', speed: 1, seconds: 2 },
  { text: '一二三四五六七八', speed: 1.6, seconds: 1.25 },
  { text: '[长:zhang]大(停顿)了', speed: 1, seconds: 1 },
])('speaks "$text" at speed $speed for $seconds seconds', async ({ text, speed, seconds }) => {
  const file = await speak(text, { pitch: 200, speed, volume: 50 })
  // After the 44 header bytes, each sample takes two.
  expect((file.length - 44) / 2 / 8000).toBeCloseTo(seconds, 2)
})
