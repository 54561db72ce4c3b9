/*
 * Checks what the entry forms hand over before anything is ordered: the video address and the
 * first fault of a copy job, the price of a storyboard, and the length of an idea taken from
 * another work. Jobs are built straight from a form and a price list, so no page is opened. Checks
 * that are functions are counted here but not run.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { fillFrom } from '@/studio/studio'
import { allround } from './allround'
import { hotcopy } from './hotcopy'

const prices = priceList({ hotcopy: { action: { generate: 5 } } })

describe('a video to copy', () => {
  const clips = [{ url: 'https://store.test/uploads/a.mp4' }]
  // A case names only the fields that differ from the empty form. The first text among the checks
  // is the fault, so their order in the job decides which one is told.
  const order = (form: Partial<typeof hotcopy.form>) => {
    const { checks, request } = hotcopy.job({ ...hotcopy.form, ...form }, prices)
    if (typeof request === 'function') throw new Error('Expected a plain request')
    // Counts the balance check, plus the audit of a link that is no social share link: 1 for the
    // douyin message, 2 for the file on a.test.
    const asked = checks.filter((check) => typeof check === 'function').length
    return { url: request.body.video_url, fault: checks.find((check) => typeof check === 'string'), asked }
  }
  // The balance is asked about each time, and the service about links that lead to unknown places.
  it.each([
    { of: 'nothing', form: {}, fault: '请上传视频或粘贴视频链接' },
    {
      of: 'a share message',
      form: { link: '3.14 看看【小猫】https://v.douyin.com/aB3/，复制打开' },
      url: 'https://v.douyin.com/aB3/',
      asked: 1,
    },
    {
      of: 'a file of another site',
      form: { link: 'HTTPS://a.test/b.mp4 ' },
      url: 'HTTPS://a.test/b.mp4',
      asked: 2,
    },
    { of: 'a link beside an upload', form: { link: 'https://b23.tv/x', clips }, url: 'https://b23.tv/x' },
    {
      of: 'an upload beside a link',
      form: { source: 'upload' as const, link: 'https://b23.tv/x', clips },
      url: clips[0]!.url,
      asked: 1,
    },
    { of: 'an upload out of view', form: { clips }, fault: '请上传视频或粘贴视频链接' },
    { of: 'words without a link', form: { link: '小猫', clips }, fault: '请输入有效的视频链接' },
    {
      of: 'WeChat Channels',
      form: { link: 'https://WeiXin.qq.com/sph/Ab1' },
      fault: '暂不支持视频号，请上传视频',
    },
  ])('$of', ({ form, url, fault, asked }) => {
    const told = order(form)
    expect(told.fault).toBe(fault)
    // Address and count are compared only where the case gives them.
    if (url) expect(told.url).toBe(url)
    if (asked) expect(told.asked).toBe(asked)
  })
})

it.each([
  { plan_points: undefined, price: 10 },
  { plan_points: '12', price: 12 },
  { plan_points: 0.4, price: 0 },
  { plan_points: -1, price: 10 },
])('a storyboard costs $price points when the service says $plan_points', ({ plan_points, price }) =>
  expect(allround.job(allround.form, prices, { plan_points }).price).toBe(price),
)

it('an idea of another work is cut to what the field takes', () => {
  // `fillFrom` writes into the form it gets, so it gets a copy and the shared default stays empty.
  const form = { ...allround.form }
  fillFrom({ prompt: '海'.repeat(1500) }, form, allround)
  expect(form.idea).toHaveLength(1000)
})
