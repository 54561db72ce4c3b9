/*
 * Checks what jobs cost by their length, with the real rates from `lengthRates` and small price
 * lists in place of the tenant's. The first table covers rounding, limits and fallback prices; the
 * second covers the cases where no price may be shown.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from './points'
import { lengthRates, priceByLength } from './priceByLength'

/**
 * Puts the raw value at the place that the dotted paths in `lengthRates` name. It stays `unknown`,
 * because text, numbers and junk have to be read differently.
 */
const priced = (project: string, table: string, per_second: unknown) =>
  priceList({ [project]: { [table]: { per_second } } })
const talking = (points: unknown) => priced('digital_human', 'videoretalk', points)
const photo = (points: unknown) => priced('liveportrait', 'duration', points)
const proTalking = (points: unknown) => priced('digital_human_pro', 'vpro', points)
const proPhoto = (points: unknown) => priced('digital_human_pro', 'xpro', points)
const dance = (points: unknown) => priced('animateanyone', 'duration', points)
const none = priceList({})

describe('the price by length', () => {
  // Zeros differ by job. For clonePhoto, 0 is no blank, so the rate for unusable prices holds: 3 *
  // 5 = 15. For dance the number 0 is a blank and gives 7 * 2 = 14, while the text '0' gives 7 *
  // 2.2 = 15.4, rounded to 15. Limits come before the price: 15.4 seconds become 16, are cut to
  // 15, and cost 15 * 6 = 90.
  it.each([
    { job: 'cloneTalking', length: 7.3, prices: talking('3.5'), seconds: 8, total: 28 },
    { job: 'cloneTalking', length: 25, prices: talking(2.2), seconds: 25, total: 55 },
    { job: 'cloneTalking', length: 3, prices: talking(1.5), seconds: 3, total: 5 },
    { job: 'clonePhoto', length: 1.2, prices: none, seconds: 2, total: 12 },
    { job: 'clonePhoto', length: 15.4, prices: none, seconds: 15, total: 90 },
    { job: 'clonePhoto', length: 3, prices: photo(2.5), seconds: 3, total: 7.5 },
    { job: 'clonePhoto', length: 3, prices: photo('0'), seconds: 3, total: 15 },
    { job: 'clonePhoto', length: 3, prices: photo(0), seconds: 3, total: 15 },
    { job: 'proTalking', length: 4, prices: proTalking(1.1), seconds: 4, total: 5 },
    { job: 'proPhoto', length: 40, prices: none, seconds: 40, total: 240 },
    { job: 'proPhoto', length: 3, prices: proPhoto(2.5), seconds: 3, total: 8 },
    { job: 'proPhoto', length: 20, prices: proPhoto('abc'), seconds: 20, total: 160 },
    { job: 'portrait', length: 0, prices: none, seconds: 5, total: 5 },
    { job: 'portrait', length: 12.1, prices: none, seconds: 13, total: 13 },
    { job: 'finePortrait', length: 12, prices: none, seconds: 12, total: 24 },
    { job: 'dance', length: 7.4, prices: none, seconds: 7.4, total: 15 },
    { job: 'dance', length: 7, prices: dance('0'), seconds: 7, total: 15 },
    { job: 'dance', length: 7, prices: dance(0), seconds: 7, total: 14 },
  ] as const)('of $job is $total for $length seconds', ({ job, length, prices, seconds, total }) => {
    expect(priceByLength(lengthRates[job], length, prices)).toMatchObject({ seconds, total })
  })

  it.each([
    { when: 'there is no speech yet', job: 'clonePhoto', length: undefined, prices: none },
    { when: 'the tenant has set no price', job: 'cloneTalking', length: 9, prices: none },
    { when: 'the price cannot be read', job: 'proTalking', length: 9, prices: proTalking('abc') },
  ] as const)('is unknown, and not 0, when $when', ({ job, length, prices }) => {
    // A total of 0 would read as free, so the whole result has to be missing.
    expect(priceByLength(lengthRates[job], length, prices)).toBeUndefined()
  })
})
