/*
 * Pins down two things about the video edits: the exact text in which each edit's options are
 * sent, and the points that job names for an edit under different price lists.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { type EditName, optionsText, usualOptions } from './edits'
import { videoEdit } from './videoEdit'

it.each([
  { edit: 'ai_subtitle', text: '{"subtitle_style":"default","subtitle_font":"SY_Black"}' },
  { edit: 'ai_enhance', text: '{"resolution":"1080p"}' },
  { edit: 'ai_bgm', text: '{"bgm_type":"upbeat","video_volume":0.5}' },
  {
    edit: 'ai_smart_edit',
    text: '{"subtitle_style":"default","subtitle_font":"SY_Black","resolution":"1080p","bgm_type":"upbeat","video_volume":0.5}',
  },
  { edit: 'ai_speed', text: '{"speed":"1.5"}' },
  { edit: 'ai_flip', text: '{"flip_direction":"horizontal"}' },
  {
    edit: 'ai_watermark',
    text: '{"watermark_url":"","watermark_position":"bottom_right","watermark_size":"medium","watermark_opacity":0.5}',
  },
] as const)('the service reads the options of $edit, in its order and with its types', ({ edit, text }) => {
  // Compares text, not parsed objects, so a changed key order fails, and so does a number turned
  // into a string: the volume is 0.5, but the speed "1.5".
  expect(optionsText(edit, usualOptions)).toBe(text)
})

/**
 * One price is text and one is 0, to show that '10' becomes the number 10 and that 0 is a price.
 */
const priced = priceList({ video_edit: { action: { ai_subtitle: '10', ai_speed: 0 } } })
it.each([
  { edit: 'ai_subtitle', prices: priced, price: 10, when: 'the tenant prices it' },
  { edit: 'ai_speed', prices: priced, price: 0, when: 'the tenant makes it free' },
  { edit: 'ai_flip', prices: priced, price: 0, when: 'the tenant leaves it out' },
  { edit: 'ai_flip', prices: priceList({}, false), price: undefined, when: 'nobody knows the prices' },
])('$edit costs $price points when $when', ({ edit, prices, price }) => {
  // The undefined of an unknown list must stay apart from 0, which means free.
  expect(videoEdit.job({ ...videoEdit.form, edit: edit as EditName }, prices).price).toBe(price)
})
