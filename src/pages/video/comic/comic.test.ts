/*
 * Checks the comic studio: what a job costs, why it is refused, what it sends, and how an old
 * order fills the form again. The cases go through jobOf, which starts from a form that passes the
 * checks for a story and changes only the named fields. The quote stands for the tenant's answer
 * about prices.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { fillFrom } from '@/studio/studio'
import type { Fields } from '@/utils/values'
import { normalizeWorkItem } from '@/works/readWork'
import { readTask } from '@/works/records'
import { remakeOf } from '@/works/remake'
import { budgetOf, comic, type ComicForm, lengthOf, withoutEmoji } from './comic'

const prices = priceList({})
const voice = { voice_id: 'v1', voice_name: '苏晚' }
const text = (length: number) => '海'.repeat(length)
const config = (points_cost: unknown) =>
  ({
    list: [{ project_code: 'comic', options: [{ option_key: 'step', option_value: 'image', points_cost }] }],
  }) as Fields
/**
 * Sixty characters are enough for a story, which needs 50, and for a narration, which needs 40.
 */
const jobOf = (chosen: Partial<ComicForm>, quote?: Fields) =>
  comic.job({ ...comic.form, prompt: text(60), voice, ...chosen } as ComicForm, prices, quote)

// A story costs its scenes times the price of one: 55 at 0.5 make 27.5. At a quarter of a second
// each, 240 characters fill exactly one minute for 10 points, and the 241st begins a second one.
// An empty narration still costs the least price of 1.
it.each([
  { of: 'a story, when nobody names a price', chosen: {}, price: 30 },
  { of: 'a story at half a point', chosen: { scene_count: 55 }, quote: config('0.5'), price: 27.5 },
  { of: 'a story at no price', chosen: {}, quote: config(0), price: 0 },
  { of: 'a narration of one minute', chosen: { mode: 'mix' as const, prompt: text(240) }, price: 10 },
  { of: 'one that begins a second', chosen: { mode: 'mix' as const, prompt: text(241) }, price: 20 },
  { of: 'an empty one', chosen: { mode: 'mix' as const, prompt: '' }, price: 1 },
])('$of costs $price points', ({ chosen, quote, price }) => {
  expect(jobOf(chosen, quote).price).toBe(price)
})

it.each([
  { chosen: { prompt: ' ' }, fault: '请输入故事文案' },
  { chosen: { prompt: text(49) }, fault: '故事文案至少需要50个字，当前仅49字' },
  { chosen: { mode: 'mix' as const, prompt: text(39) }, fault: '故事文案至少需要40个字，当前仅39字' },
  { chosen: { voice: null }, fault: '请选择配音音色' },
  { chosen: { mode: 'mix' as const }, fault: '请选择视频素材' },
])('is not sent: $fault', ({ chosen, fault }) => {
  // The list also holds entries that are no message, so the first string is the fault the user
  // reads.
  expect(jobOf(chosen).checks.find((check) => typeof check === 'string')).toBe(fault)
})

it('footage goes along with a narration only, and subtitles also when they are off', () => {
  const chosen = { material: '7', subtitle: { ...comic.form.subtitle, enabled: false } }
  expect(jobOf(chosen).request).toMatchObject({ body: { material_ids: '', voice_id: 'v1', style: '通用' } })
  // Subtitles travel as JSON text, so the order of the keys counts here too.
  expect(jobOf({ ...chosen, mode: 'mix' }).request).toMatchObject({
    body: {
      material_ids: '7',
      subtitle:
        '{"enabled":false,"font":"siyuanheiti","size":56,"color":"#FFFFFF","animation":"none","flower":"none","y":0.85}',
    },
  })
})

it('emoji are not read aloud, and each number of scenes has its length', () => {
  expect(withoutEmoji('海🌊边❤️的👨‍👩‍👧猫™')).toBe('海边的猫')
  // Two seconds a scene at 3.6 characters a second: 20 scenes last 40 seconds and hold 144
  // characters.
  expect([20, 30, 55].map((count) => [budgetOf(count), lengthOf(count)])).toEqual([
    [144, '40秒'],
    [216, '1分0秒'],
    [396, '1分50秒'],
  ])
})

it('a story that is made again has as many scenes, in the same format', () => {
  const order = { project_code: 'comic', status: 'failed', scene_count: '20', ratio: '16:9' }
  // A copy, because fillFrom writes into the form it is given and the studio's own is shared by
  // the other tests.
  const form = { ...comic.form }
  fillFrom(remakeOf(normalizeWorkItem(readTask({ id: 1, ...order }))).left, form, comic)
  expect(form).toMatchObject({ scene_count: 20, ratio: '16:9' })
})
