/*
 * Checks that a clip is repeated in whole rounds until it covers the speech, and that the speech
 * lies in the video byte for byte.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { speak } from './speech'
import { talkingClip } from './talkingClip'

it.each([
  { text: '你好', seconds: 4 },
  { text: '大家好，欢迎来到我的直播间。今天给大家介绍一款好产品。', seconds: 8 },
])('a clip of 4 seconds lasts $seconds when it says "$text"', async ({ text, seconds }) => {
  const clip = readFileSync('stand-in/media/presenter-office.mp4')
  const wave = Buffer.from(await speak(text, { pitch: 200, speed: 1, volume: 50 }))
  const video = talkingClip(clip, wave)
  // 6.75 seconds of speech need two rounds.
  expect(video.readUInt32BE(video.indexOf('mvhd') + 20)).toBe(seconds * 1000)
  expect(video.includes(wave.subarray(44))).toBe(true)
})
