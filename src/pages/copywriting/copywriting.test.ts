/*
 * Checks the copywriting studio without a page: how an address fills the form, what prompt is
 * built from it, what price is shown and which answers count as failed. The cases call
 * `takes.query`, `job` and `buildPrompt` directly and compare what they return or write.
 */
import { describe, expect, it } from 'vitest'
import '@/service/http/testing'
import { leaveDraft } from '@/pages/minitools/texts/rewriteDraft'
import { priceList } from '@/points/points'
import type { Query } from '@/shell/pages'
import { copywriting } from './copywriting'
import { buildPrompt } from './prompts'

const jobFor = (form: object, quote?: object) =>
  copywriting.job({ ...copywriting.form, ...form }, priceList({}), quote && { ...quote })

describe('what opens the form', () => {
  // `query` writes into the form that it gets, so each call works on a copy; otherwise one case
  // would change the defaults for the next.
  const formFor = (query: object) => {
    const form = { ...copywriting.form }
    copywriting.takes!.query!(form, query as Query)
    return form
  }

  // A blank topic leaves the theme to the category. "100%棉" must stay as it is, since decoding it
  // as an address would fail on the lone percent sign. The emoji takes two UTF-16 units, 200 and
  // 201, so a cut at 200 has to drop it whole.
  it.each([
    { query: { category: 'story', topic: '深夜便利店' }, theme: '深夜便利店' },
    { query: { category: 'fantasy', topic: ' ' }, theme: 'fantasy主题的短视频文案' },
    { query: { topic: '100%棉' }, theme: '100%棉' },
    { query: { topic: `${'字'.repeat(199)}😀` }, theme: '字'.repeat(199) },
    { query: { mode: 'rewrite' }, theme: '' },
  ])('$query begins with "$theme"', ({ query, theme }) => {
    expect(formFor(query)).toEqual({ ...copywriting.form, theme })
  })

  it('a checked text is taken once, whole and with what the check has found', () => {
    const text = '用〔此处原为违规表述〕的面膜'
    leaveDraft({ text, count: 2, truncated: true })
    const form = formFor({ mode: 'rewrite', count: '2' })
    expect(form).toMatchObject({ bannedCount: 2, draftTruncated: true })
    expect(form.theme).toMatch(
      /^把下面这版文案改写成符合广告法的版本：\n1\. [^]*\n\n原稿：\n用〔此处原为违规表述〕的面膜$/,
    )
    // The first call has used up the draft, so the same address now leaves the form at its
    // defaults.
    expect(formFor({ mode: 'rewrite' })).toEqual(copywriting.form)
  })
})

// "3分钟以上" is found by its fragment "3分钟", while "10秒" matches none and is passed on by name. 自定义
// and 不限 ask for nothing.
it.each([
  { style: '幽默', duration: '1分钟左右', asks: '文案风格：幽默；篇幅：约200-250字（对应1分钟左右的视频）' },
  { style: '自定义', duration: '3分钟以上', asks: '篇幅：约600-750字（对应3分钟以上的视频）' },
  { style: '', duration: '10秒', asks: '篇幅：适配10秒的视频' },
  { style: '自定义', duration: '不限', asks: '' },
])('a theme in the style "$style" for "$duration" asks for "$asks"', ({ asks, ...order }) => {
  const prompt = buildPrompt({ theme: ' 海边的猫\n', ...order })
  expect(prompt).toBe(asks ? `海边的猫\n\n（补充要求：${asks}）` : '海边的猫')
})

// Undefined means that the price is not known yet, 0 that the text is free.
it.each([
  { when: 'the service has not told it', quote: undefined, price: undefined },
  { when: 'the service names none', quote: {}, price: 0 },
  { when: 'the service sends it as a text', quote: { points_cost: '2.5' }, price: 2.5 },
])('the price is $price when $when', ({ quote, price }) => {
  expect(jobFor({ theme: '猫' }, quote).price).toBe(price)
})

// A text as result is the failure to show. The half sentence that comes with code 500 must not
// pass for a finished text.
it.each([
  { answer: { code: 0, data: { content: '' } }, says: '生成失败，请重试' },
  { answer: { code: 0, data: { content: '', msg: '主题太短' } }, says: '主题太短' },
  { answer: { code: 500, msg: '模型繁忙', data: { content: '半句' } }, says: '模型繁忙' },
])('$answer is no text', ({ answer, says }) => {
  expect(jobFor({ theme: '猫' }).result!(answer)).toBe(says)
})
