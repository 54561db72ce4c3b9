/*
 * Checks which ads readFeedAds lets through and where placeFeedAds puts them in the left column.
 */
import { describe, expect, it } from 'vitest'
import { placeFeedAds, readFeedAds } from './feedAds'

/**
 * Each ad gets a title, because readFeedAds drops those without one.
 */
const ads = (...positions: unknown[]) =>
  readFeedAds({
    enabled: 1,
    ads: positions.map((position) => ({ title: `广告${String(position)}`, position })),
  })

describe('the ads of a configuration', () => {
  it.each([
    { when: 'it is switched off', config: { enabled: '0', ads: [{ title: 'a' }] }, titles: [] },
    { when: 'it is one ad', config: { enabled: '1', title: 'a' }, titles: ['a'] },
    {
      when: 'some are off or have no title',
      config: { enabled: true, ads: [null, { title: '' }, { title: 'a', enabled: 'false' }, { title: 'b' }] },
      titles: ['b'],
    },
    {
      when: 'there are seven',
      config: { enabled: true, ads: [...'abcdefg'].map((title) => ({ title })) },
      titles: [...'abcdef'],
    },
  ])('are $titles when $when', ({ config, titles }) => {
    expect(readFeedAds(config).map(({ title }) => title)).toEqual(titles)
  })

  it('have a place from 1 to 20', () => {
    // 35 is cut to 20, -3 is raised to 1, and a text that is no number counts as 1.
    expect(ads(35, 'x', -3, '4').map(({ position }) => position)).toEqual([20, 1, 1, 4])
  })
})

describe('the ads of a column', () => {
  const places = (positions: number[], length: number) => [...placeFeedAds(ads(...positions), length).keys()]
  // Ads already placed count towards a position: of 3 and 1, the ad at 1 takes index 0, then the
  // other takes 3 - 1 - 1 = 1. Equal positions move on to the next free index. Columns under three
  // templates get none, and position 9 lies past the end of eight.
  it.each([
    { positions: [3, 1], length: 8, before: [0, 1] },
    { positions: [1, 1, 1], length: 8, before: [0, 1, 2] },
    { positions: [1], length: 2, before: [] },
    { positions: [9], length: 8, before: [] },
  ])('at $positions of $length templates stand before $before', ({ positions, length, before }) => {
    expect(places(positions, length)).toEqual(before)
  })
})
