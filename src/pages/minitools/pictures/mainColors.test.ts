/*
 * Feeds small hand-made pixel lists to `mainColors` and compares colours and shares as short
 * texts. Order matters in them, since the most frequent colour has to come first.
 */
import { expect, it } from 'vitest'
import { mainColors } from './mainColors'

/** Pixels of so many each. */
const picture = (...parts: [count: number, ...color: number[]][]) =>
  parts.flatMap(([count, r, g, b, opacity = 255]) =>
    Array.from({ length: count }, () => [r!, g!, b!, opacity]).flat(),
  )
const found = (pixels: number[]) => mainColors(pixels).map(({ hex, percent }) => `${hex} ${percent}`)

// Each channel loses its lower four bits, so 47, 100, 245 become 32, 96, 240. Colours at a
// distance of 48 both stay; a nearer one is dropped and its pixels are not added to the other,
// hence 30 and not 50 percent.
it.each([
  { of: 'one colour', pixels: picture([9, 47, 100, 245]), colors: ['#2060F0 100'] },
  { of: 'white', pixels: picture([1, 255, 255, 255]), colors: ['#F0F0F0 100'] },
  {
    of: 'colours that look alike, of which the frequent one counts',
    pixels: picture([2, 240, 16, 0], [3, 240, 0, 0], [5, 0, 0, 255]),
    colors: ['#0000F0 50', '#F00000 30'],
  },
  {
    of: 'colours just far enough apart',
    pixels: picture([1, 0, 0, 0], [1, 16, 16, 16]),
    colors: ['#000000 50', '#101010 50'],
  },
  {
    of: 'a speck, which still has its percent',
    pixels: picture([999, 0, 0, 0], [1, 255, 0, 0]),
    colors: ['#000000 100', '#F00000 1'],
  },
  {
    of: 'nearly transparent pixels',
    pixels: picture([5, 0, 0, 0, 99], [1, 255, 0, 0, 100]),
    colors: ['#F00000 100'],
  },
  { of: 'nothing but transparent pixels', pixels: picture([5, 0, 0, 0, 0]), colors: [] },
])('finds the colours of $of', ({ pixels, colors }) => {
  expect(found(pixels)).toEqual(colors)
})

// Neighbours here are 64 apart, so all eight would qualify and only the limit leaves six.
it('finds six colours at most', () => {
  const many = Array.from({ length: 8 }, (_, index): [number, ...number[]] => [
    9 - index,
    index * 32,
    255 - index * 32,
    128,
  ])
  expect(found(picture(...many))).toHaveLength(6)
})
