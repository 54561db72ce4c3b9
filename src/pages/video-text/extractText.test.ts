/*
 * Checks the studio for texts from videos: its price, its checks, the request it sends, how it
 * reads an answer, and the history that keeps the results. Most cases build a job from the
 * untouched form plus the few fields they change, so no request really goes out.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { clearStored, clearableKeys } from '@/service/session/ownThings'
import { useUserStore } from '@/service/user'
import '@/service/http/testing'
import type { PaidRequest } from '@/studio/studio'
import { extractText, textIn } from './extractText'
import { addToHistory, readHistory } from './history'

const jobFor = (form: object, prices = priceList({})) =>
  extractText.job({ ...extractText.form, ...form }, prices)
const pricedAt = (points: unknown) => priceList({ extract_video_text: { action: { default: points } } })

// An unknown price stays undefined, which is not the same as 0: a tenant without a price makes the
// tool free.
it.each([
  { when: 'nobody knows it yet', prices: priceList({}, false), price: undefined },
  { when: 'the tenant has set none', prices: priceList({}), price: 0 },
  { when: 'the tenant has set 0', prices: pricedAt('0'), price: 0 },
  { when: 'the tenant has set one', prices: pricedAt('2.5'), price: 2.5 },
])('the price is $price when $when', ({ prices, price }) => {
  expect(jobFor({}, prices).price).toBe(price)
})

// Only the chosen source counts: a local job without a clip is refused although a link is filled
// in.
it.each([
  { form: { link: ' \n' }, fault: '请输入视频链接' },
  { form: { source: 'local', link: 'https://a.b' }, fault: '请先选择本地视频' },
])('without a video the user reads "$fault"', ({ form, fault }) => {
  expect(jobFor(form).checks.find(Boolean)).toBe(fault)
})

it('a link goes out as it was typed', () => {
  const { request } = jobFor({ link: ' 看看 https://a.b/ ' })
  // The check trims the link only to see whether it is empty; the body carries it with its spaces
  // and words.
  expect((request as PaidRequest).body).toEqual({ videoUrl: ' 看看 https://a.b/ ' })
})

it.each([
  { answer: { data: { text: '一' }, text: '二' }, text: '一' },
  { answer: { text: '二' }, text: '二' },
])('finds the text "$text"', ({ answer, text }) => {
  expect(textIn(answer)).toBe(text)
})
it('says that a video has no text', () => {
  expect(jobFor({}).result!({ data: {} })).toBe('未提取到文案')
})

it('the phone keeps the 50 newest texts, also when its cache is cleared, and shows a visitor none', () => {
  const user = useUserStore()
  user.setToken('me')
  user.setUserInfo({ id: 1 })
  // One more than the limit, so the first text must fall out and the 51st stand on top.
  for (let number = 1; number <= 51; number++) addToHistory(`第${number}条`)
  expect(readHistory()).toHaveLength(50)
  expect(readHistory()[0]!.text).toBe('第51条')

  clearStored(clearableKeys([]))
  expect(readHistory()).toHaveLength(50)
  user.clearUserInfo()
  expect(readHistory()).toEqual([])
})
