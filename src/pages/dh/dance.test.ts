import { afterEach, describe, expect, it, vi } from 'vitest'
import { priceList } from '@/points/points'
import { media } from '@/shell/media'
import { net } from '@/shell/net'
import { chosenDance, dance, type Dance, measureDance, photoFault, takeCharge } from './dance'

afterEach(() => vi.restoreAllMocks())
const prices = priceList({ animateanyone: { duration: { per_second: '2.2' } } })
const template: Dance = { templateId: '7', url: '/uploads/robot.mp4', seconds: 7.4 }
const own: Dance = { url: 'https://site/own.mp4', seconds: 45, name: 'own.mp4' }
const priceOf = (form: typeof dance.form, list = prices) => dance.job(form, list).price
const formWith = (chosen?: Dance) => ({
  photo: ['girl.png'],
  dance: chosen && !chosen.templateId ? [{ ...chosen }] : [],
  template: chosen?.templateId ? [{ ...chosen }] : [],
})

describe('the order', () => {
  it.each([
    {
      of: 'a template',
      chosen: template,
      shown: 16,
      body: { template_id: '7', points_cost: 16, template_duration: 7.4 },
    },
    {
      of: 'an own video',
      chosen: own,
      shown: 99,
      body: { video_url: own.url, points_cost: 99, template_duration: 45 },
    },
  ])('of $of names its length and whole points', ({ chosen, shown, body }) => {
    const form = formWith(chosen)
    const { request } = dance.job(form, prices)
    expect(priceOf(form)).toBe(shown)
    expect(request).toMatchObject({ body: { image_url: 'girl.png', ...body } })
  })
})

describe('what the service has really charged', () => {
  const textOf = dance.job(formWith(own), prices).success!.text as (answer: object) => string
  it.each([
    { answer: { real_duration: '30', points_cost: '60' }, says: '已按实际时长 30 秒扣除 60 积分', shows: 60 },
    { answer: { real_duration: 30 }, says: '您的照片跳舞任务已提交', shows: 66 },
    { answer: { points_cost: 60 }, says: '您的照片跳舞任务已提交', shows: 99 },
  ])('$answer is told and shown', ({ answer, says, shows }) => {
    const form = formWith(own)
    takeCharge(form, answer, prices)
    expect(textOf(answer)).toContain(says)
    expect(priceOf(form)).toBe(shows)
  })
})

it('the next dance has the new price when the tenant has raised it', () => {
  const form = formWith(own)
  takeCharge(form, { real_duration: 30, points_cost: 60 }, prices)
  expect(priceOf(form, priceList({ animateanyone: { duration: { per_second: 5 } } }))).toBe(150)
})

describe('a dance without a length', () => {
  it('is downloaded when no player can open it from afar', async () => {
    vi.spyOn(net, 'download').mockReturnValue(
      Object.assign(Promise.resolve({ statusCode: 200, filePath: 'blob:dance' }), { abort() {} }),
    )
    vi.spyOn(media, 'clipSeconds').mockImplementation(async (path) => {
      if (path !== 'blob:dance') throw new Error('not readable')
      return 8.04
    })
    const form = formWith({ ...template, seconds: undefined })
    await measureDance(form)
    expect(chosenDance(form)!.seconds).toBe(8)
  })

  it('is tried again the next time', async () => {
    const read = vi.spyOn(media, 'clipSeconds').mockRejectedValue(new Error('not readable'))
    vi.spyOn(net, 'download').mockImplementation(() => {
      throw new Error('offline')
    })
    const form = formWith({ url: 'late.mp4' })
    await measureDance(form)
    expect(priceOf(form)).toBeUndefined()
    read.mockResolvedValue(5)
    await measureDance(form)
    expect(priceOf(form)).toBe(11)
  })
})

it.each([
  { width: 150, height: 5000, fault: '照片分辨率过低（150×5000）' },
  { width: 4097, height: 3000, fault: '照片尺寸过大（4097×3000）' },
  { width: 200, height: 601, fault: '照片比例过于狭长' },
  { width: 200, height: 600, fault: '' },
  { width: 0, height: 0, fault: '' },
])('a photo of $width × $height: "$fault"', ({ width, height, fault }) => {
  const told = photoFault({ width, height })
  expect(told.slice(0, fault.length)).toBe(fault)
  expect(Boolean(told)).toBe(Boolean(fault))
})
