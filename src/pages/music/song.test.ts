/*
 * Exercises the song form from its title to the finished order: naming it, reading what the
 * service offers, settling the form against that offer and building the request. Most forms are
 * copies of song.form with a few fields replaced. settle and measure change the form they are
 * given, so the cases look at that same object afterwards. Answers of the service are faked with
 * serve.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { refuse, serve, success } from '@/service/http/testing'
import { readGiven } from '@/studio/studio'
import { song, type SongForm } from './song'
import { askOffer, readOffer, usualOffer } from './songOffer'
import { titleFor } from './songTitle'

/**
 * Months count from zero, so this is 3 May, as the row for 海 expects.
 */
const day = new Date(2026, 4, 3)
// A title takes up to eight characters of the prompt and ends sooner at a comma or line break,
// though not at a leading comma. After the seven of 写给我们的歌谣 the emoji would need places 8 and 9,
// so it is left out rather than halved.
it.each([
  { tags: ['pop', 'rock'], prompt: '夏天的海边，我们一起唱歌', title: 'pop·夏天的海边' },
  { tags: [], prompt: '  春天\n在路上', title: '春天' },
  { tags: ['rock'], prompt: '一首没有标点的很长很长的描述', title: 'rock·一首没有标点的很' },
  { tags: [], prompt: '写给自己的一首歌🎸在夏天唱', title: '写给自己的一首歌' },
  { tags: [], prompt: '写给我们的歌谣🎸在夏天的夜里唱', title: '写给我们的歌谣' },
  { tags: [], prompt: '海', title: /^5月3日·(灵感|旋律|节拍|音符)$/ },
  { tags: ['folk'], prompt: '，从逗号开始的描述', title: 'folk·，从逗号开始的描' },
])('"$prompt" with $tags is called $title', ({ tags, prompt, title }) => {
  expect(titleFor({ tags, prompt }, day)).toEqual(
    typeof title === 'string' ? title : expect.stringMatching(title),
  )
})

describe('the title of the page', () => {
  // The service refuses here, so a title has to come about without its answer.
  beforeEach(() => serve(refuse(500, '')))
  const named = async (given: Partial<SongForm>) => {
    const form = { ...song.form, prompt: '新的一天，新的歌', ...given }
    await song.measure!(form)
    return form.title
  }
  // An empty title, or one still equal to givenTitle, is replaced by one from the prompt. A title
  // that differs from givenTitle is kept.
  it.each([
    { given: { title: '' }, title: '新的一天' },
    { given: { title: '晚风', givenTitle: '晚风' }, title: '新的一天' },
    { given: { title: '我的歌', givenTitle: '晚风' }, title: '我的歌' },
  ])('$given becomes $title', async ({ given, title }) => {
    expect(await named(given)).toBe(title)
  })
})

describe('what can be ordered', () => {
  const settled = (given: Partial<SongForm>) => {
    const form = { ...song.form, ...given }
    song.settle!(form, priceList({}))
    return form
  }
  const models = [
    { value: 'a', label: 'V9 旗舰版' },
    { value: 'b', label: '' },
  ]

  it('comes from the service, also a level deeper, and only if it names a maker', () => {
    // Of these flags only "1" counts as yes. V9 旗舰版 is shortened to V9, and the model without a
    // label goes by its value.
    const config = { provider: 'x', models, supports: { gender: '1', lyrics: 0, custom_mode: '' } }
    const offer = {
      models: [
        { value: 'a', label: 'V9' },
        { value: 'b', label: 'b' },
      ],
      hasVoices: true,
      hasLyrics: false,
      hasOwnLyrics: false,
    }
    expect(readOffer(config)).toMatchObject(offer)
    expect(readOffer({ code: 200, data: config })).toMatchObject(offer)
    // Without a provider the answer counts as none at all, while a provider alone is completed
    // from the usual offer.
    expect(readOffer({ ...config, provider: '' })).toBeUndefined()
    expect(readOffer({ provider: 'x' })).toEqual(usualOffer)
  })

  it('a late answer changes only what is not offered', () => {
    // A model on offer is kept; another gives way to defaultModel or else to the first in the
    // list. Without own lyrics the custom mode falls back to inspiration, and promptReady is
    // withdrawn.
    const offer = { ...usualOffer, models: readOffer({ provider: 'x', models })!.models, hasOwnLyrics: false }
    expect(settled({ offer, model: 'b' }).model).toBe('b')
    expect(settled({ offer }).model).toBe('a')
    expect(settled({ offer: { ...offer, defaultModel: 'b' } }).model).toBe('b')
    expect(settled({ offer, mode: 'custom', promptReady: true })).toMatchObject({
      mode: 'inspiration',
      promptReady: false,
    })
  })
})

it.each([
  { tags: '民谣, pop', model: 'chirp-v4' },
  { tags: ['民谣', 'pop'], model: 'of another maker' },
])('a song made again keeps its title, styles $tags, voice and model "$model"', ({ tags, model }) => {
  // A deep copy, because a spread would still share nested values with song.form.
  const form = structuredClone(song.form)
  song.takes!.given!(form, readGiven({ prompt: '海边', title: '晚风', tags, model, gender: 'male' }))
  song.settle!(form, priceList({}))
  expect(form).toMatchObject({ title: '晚风', tags: ['民谣', 'pop'], model, gender: 'male' })
})

describe('an order waits for what is offered', () => {
  const models = [{ value: 'chirp-v4', label: 'V4' }]
  // The first and last rows are offered the same models. Only the last form has already chosen
  // chirp-v4, so nothing changes under it and the order goes through.
  it.each([
    { of: 'another model', config: { models }, given: {}, stops: true },
    { of: 'a choice of voices', config: { supports: { gender: 1 } }, given: {}, stops: true },
    { of: 'no own lyrics', config: { supports: { custom_mode: 0 } }, given: { mode: 'custom' }, stops: true },
    { of: 'the chosen model', config: { models }, given: { model: 'chirp-v4' }, stops: false },
  ] as const)('and is stopped by $of: $stops', async ({ config, given, stops }) => {
    serve(success({ provider: 'x', ...config }))
    // Not awaited, so the answer is still on its way when measure is called.
    void askOffer()
    const form: SongForm = { ...song.form, prompt: '新的一天，新的歌', ...given }
    // Turns a refusal into its message and a success into an empty text, so one comparison serves
    // both.
    const news = await song.measure!(form).then(
      () => '',
      ({ message }) => message,
    )
    expect(news).toBe(stops ? '可选项已更新，请确认后再提交' : '')
    // What is there now has been seen.
    await song.measure!(form)
  })
})

describe('an order', () => {
  const prompt = '一首关于春天的流行歌曲'
  const orderOf = (given: Partial<SongForm>) => song.job({ ...song.form, prompt, ...given }, priceList({}))
  // The checks hold more than texts. The first text among them is the reason for refusal, and
  // undefined means there is none.
  const fault = (given: Partial<SongForm>) => orderOf(given).checks.find((check) => typeof check === 'string')

  // The three modes are told apart by two flags, of which at most one is set. The price list is
  // built from nothing, so 50 is the price that holds when none is given.
  it.each([
    { mode: 'inspiration', flags: { make_instrumental: 0, custom_mode: 0 } },
    { mode: 'custom', flags: { make_instrumental: 0, custom_mode: 1 } },
    { mode: 'instrumental', flags: { make_instrumental: 1, custom_mode: 0 } },
  ] as const)('in the mode $mode', ({ mode, flags }) => {
    expect(orderOf({ mode, tags: ['pop', 'folk'] })).toMatchObject({
      price: 50,
      request: { body: { ...flags, prompt, tags: 'pop, folk' } },
    })
  })
  it('names a voice only where the maker knows voices', () => {
    // Without voices the field is absent, not merely empty.
    expect(orderOf({}).request).not.toHaveProperty('body.gender')
    expect(orderOf({ offer: { ...usualOffer, hasVoices: true } }).request).toHaveProperty(
      'body.gender',
      'female',
    )
  })
  // Lyrics must be ready first, unless the offer has none. A prompt of nothing but blanks and line
  // breaks counts as empty.
  it.each([
    { given: {}, says: '请先AI生成歌词' },
    { given: { promptReady: true }, says: undefined },
    { given: { offer: { ...usualOffer, hasLyrics: false } }, says: undefined },
    { given: { mode: 'custom' as const, prompt: ' \n ' }, says: '请输入描述或歌词' },
  ])('$given is refused with $says', ({ given, says }) => {
    expect(fault(given)).toBe(says)
  })
})
