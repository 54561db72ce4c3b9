/*
 * Pins how the text alone decides who is named in a story, when withNamed has to ask the service
 * for more actors, and how much of the text cutNames takes. Naming and deletions share `picked`,
 * in which 小满 is also the beginning of 小满妈妈. The lookup serves its own answer and counts the
 * requests.
 */
import { describe, expect, it } from 'vitest'
import { sentMethods, serve, success } from '@/service/http/testing'
import { withNamed } from './actors'
import { cutNames, namedIn } from './named'

const actor = (name: string, id = name) => ({ id, name })
const picked = [actor('小满'), actor('阿哲'), actor('小满妈妈')]

describe('who is named in a story', () => {
  it.each([
    { story: '@阿哲遇见@小满', named: ['阿哲', '小满'], of: 'the order of the text, not of picking' },
    { story: '从前，@小满捡到一只猫', named: ['小满'], of: 'a name wherever it stands' },
    { story: '@小满妈妈在等', named: ['小满妈妈'], of: 'the longer of two that begin alike' },
    { story: '@小满和@小满', named: ['小满', '小满'], of: 'a name that comes twice' },
    { story: '@@小满', named: ['小满'], of: 'a name behind a stray @' },
    { story: '小满和@小红 @', named: [], of: 'nobody without an @, and nobody who was not picked' },
    { story: '', named: [], of: 'nobody in an empty text' },
  ])('$of: "$story"', ({ story, named }) => {
    expect(namedIn(story, picked).map(({ name }) => name)).toEqual(named)
  })

  // Both names are equally long, and namedAt keeps the earlier match only if it is strictly
  // longer, so the later one replaces it.
  it('of two actors with one name, the one picked last', () => {
    expect(namedIn('@小满', [actor('小满', '1'), actor('小满', '2')])).toEqual([actor('小满', '2')])
  })
  // Every text starts with the empty string: without namedAt's check for a name, this actor would
  // match at any @.
  it('an actor without a name is never named', () => {
    expect(namedIn('@小满', [actor('')])).toEqual([])
  })
})

// The service is asked when the number of @ differs from that of the names found: two against one
// in the first story, one against none in the address. Actors who were looked up come before the
// picked ones, whatever the order of the text.
it.each([
  { story: '@小满遇见@船长', found: ['船长', '小满'], asks: 1 },
  { story: '@小满', found: ['小满'], asks: 0 },
  { story: '给 a@b.cn 写信', found: ['小满'], asks: 1 },
])('whom "$story" names is looked up among the actors', async ({ story, found, asks }) => {
  serve(success([{ id: 8, name: '船长', status: 1 }]))
  const actors = await withNamed(story, [actor('小满')])
  expect(actors.map(({ name }) => name)).toEqual(found)
  expect(sentMethods()).toHaveLength(asks)
})

describe('a deletion', () => {
  // "|" is the cursor afterwards; without it, the edit stays as it was typed.
  it.each([
    { before: '湖边@小满捡到', after: '湖边@小捡到', left: '湖边|捡到', of: 'the last letter of a name' },
    { before: '湖边@小满捡到', after: '湖边小满捡到', left: '湖边|捡到', of: 'the @ alone' },
    { before: '@小满捡到猫', after: '@小猫', left: '|猫', of: 'the end of a name and what follows' },
    { before: '见@小满和@阿哲吧', after: '见@小哲吧', left: '见|吧', of: 'the middle between two names' },
    {
      before: '@小满@小满妈妈',
      after: '@小@小满妈妈',
      left: '|@小满妈妈',
      of: 'a letter before a like name',
    },
    { before: '湖边@小满捡到', after: '湖@小满捡到', left: '湖@小满捡到', of: 'a letter before a name' },
    { before: '@小满满脸', after: '@小满脸', left: '@小满脸', of: 'one of two equal letters around the end' },
    { before: '@@小满', after: '@小满', left: '@小满', of: 'a stray @ before a name' },
    { before: '湖边@小满捡到', after: '湖边捡到', left: '湖边捡到', of: 'a whole name' },
    { before: '湖边@小满捡到', after: '', left: '', of: 'everything' },
    { before: '@小满来了', after: '@小红', left: '@小红', of: 'a text that another one replaces' },
    { before: '@小满', after: '@小满来了', left: '@小满来了', of: 'nothing, but a text that grows' },
  ])('of $of: "$before" becomes "$left"', ({ before, after, left }) => {
    // For 湖边@小满捡到 without 满, the deletion is 4 to 5 and the name 2 to 5, so the cut runs from 2 to
    // 5 and the cursor stands at 2.
    const cut = cutNames(before, after, picked)
    expect(cut ? `${cut.text.slice(0, cut.cursor)}|${cut.text.slice(cut.cursor)}` : after).toBe(left)
  })
})
