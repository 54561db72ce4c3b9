/*
 * Checks what `talkingPhoto.job` makes of a filled form: the price, the request body and the first
 * check that fails. An empty price list is passed in, so the prices expected here don't depend on
 * an answer of the service.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { talkingPhoto } from './talkingPhoto'

const recorded = { url: 'me.wav', seconds: 12.1, isRecorded: true }
const picked = { url: 'song.mp3', seconds: 180 }

// 12.1 recorded seconds are rounded up to 13, which cost 13 points, or 26 in high quality. The 180
// seconds of the picked file don't count: it is sent as 0.
it.each([
  { of: 'a recording', sound: recorded, quality: 'std', price: 13, seconds: 13 },
  { of: 'a recording in high quality', sound: recorded, quality: 'high', price: 26, seconds: 13 },
  { of: 'a picked file of any length', sound: picked, quality: 'std', price: 5, seconds: 0 },
  { of: 'a picked file in high quality', sound: picked, quality: 'high', price: 10, seconds: 0 },
] as const)(
  '$of costs $price points and is sent as $seconds seconds',
  ({ sound, quality, price, seconds }) => {
    const form = { ...talkingPhoto.form, images: ['girl.png'], sound: [sound], quality }
    expect(talkingPhoto.job(form, priceList({}))).toMatchObject({
      price,
      request: {
        body: {
          model: `kling-avatar-${quality}`,
          images: '["girl.png"]',
          audio_url: sound.url,
          audio_duration: seconds,
          points_cost: price,
        },
      },
    })
  },
)

it('the older sound is not ordered while a new one is being recorded', () => {
  const form = { ...talkingPhoto.form, images: ['girl.png'], sound: [recorded], isRecording: true }
  // The first truthy check is the one expected, so their order in `job` matters.
  expect(talkingPhoto.job(form, priceList({})).checks.find(Boolean)).toBe('正在录音，请先停止录制')
})
