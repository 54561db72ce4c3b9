/*
 * Checks the arithmetic of the picture tools: sizes, source boxes, text places and the short texts
 * about bytes. Photos are only numbers here and nothing is drawn, so the tests look at the
 * descriptions that the functions return. File sizes depend on the screen's pixel ratio, which is
 * a stubbed global that the tests set before they compute anything.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { savedShare, smallerPicture } from './compress'
import { type Cut, cropBox, croppedPicture } from './crop'
import { grids, tilesOf } from './grid'
import { longPicture, totalHeight } from './longImage'
import type { PickedImage } from './photos'
import { formatBytes, sharpness } from './sizes'
import { type Mark, markedPicture } from './watermark'

const file = new File([], 'a.jpg')
/**
 * The same empty file serves for all photos, as only width and height enter the results.
 */
const photoOf = ([width = 0, height = 0]: readonly number[]): PickedImage => ({
  file,
  small: file,
  preview: '',
  width,
  height,
})
const sizeOf = ({ width, height }: { width: number; height: number }) => `${width} × ${height}`
const onScreen = (ratio: number) => vi.stubGlobal('devicePixelRatio', ratio)
// A stub outlasts its test, so each test starts again from 3 and sets another ratio itself.
beforeEach(() => onScreen(3))

// The ratio counts up to 3, and a long side lowers it: 2048 pixels allow 2, 5000 still get 1. A
// ratio that is not a number is taken as 2.
it.each([
  { ratio: 3, side: 640, scale: 3 },
  { ratio: 4, side: 640, scale: 3 },
  { ratio: Number.NaN, side: 640, scale: 2 },
  { ratio: 3, side: 2048, scale: 2 },
  { ratio: 3, side: 5000, scale: 1 },
])('on a screen of ratio $ratio, $side pixels are drawn $scale times as sharp', ({ ratio, side, scale }) => {
  onScreen(ratio)
  expect(sharpness({ width: 10, height: side })).toBe(scale)
})

// The box keeps its fractions, the file does not: 300 × 200 to 9:16 is 112.5 wide and starts at
// (300 − 112.5) / 2 = 93.75, while the file is 113 × 200 at three times the size, 339 × 600.
describe('a cut of', () => {
  it.each([
    { size: [4000, 3000], cut: ['1:1', 'center'], box: [500, 0, 3000, 3000], file: '1920 × 1920' },
    { size: [4000, 3000], cut: ['1:1', 'top'], box: [500, 0, 3000, 3000], file: '1920 × 1920' },
    { size: [4000, 3000], cut: ['1:1', 'right'], box: [1000, 0, 3000, 3000], file: '1920 × 1920' },
    { size: [1080, 1920], cut: ['16:9', 'bottom'], box: [0, 1312.5, 1080, 607.5], file: '1920 × 1080' },
    { size: [1080, 1920], cut: ['free', 'left'], box: [0, 0, 1080, 1920], file: '1080 × 1920' },
    { size: [300, 200], cut: ['9:16', 'center'], box: [93.75, 0, 112.5, 200], file: '339 × 600' },
  ] as const)('$size to $cut takes $box', ({ size, cut: [ratio, anchor], box, file }) => {
    const cut: Cut = { ratio, anchor }
    const { x, y, width, height } = cropBox(photoOf(size), cut)
    expect([x, y, width, height]).toEqual(box)
    expect(sizeOf(croppedPicture(photoOf(size), cut))).toBe(file)
  })
})

// At ratio 3, tiles of 3000 × 2000 are 639 pixels wide and not 640: 640 / 3 becomes 213 before it
// is multiplied.
describe('tiles of', () => {
  it.each([
    { size: [3000, 2000], grid: '3x3', ratio: 3, file: '639 × 426', fifth: [1000, 2000 / 3] },
    { size: [3000, 2000], grid: '3x3', ratio: 2, file: '426 × 284', fifth: [1000, 2000 / 3] },
    { size: [300, 300], grid: '3x3', ratio: 3, file: '300 × 300', fifth: [100, 100] },
    { size: [1080, 1920], grid: '1x3', ratio: 1, file: '360 × 213' },
    { size: [1000, 1000], grid: '4x4', ratio: 1, file: '160 × 160', fifth: [0, 250] },
  ] as const)(
    '$size by $grid are $file at ratio $ratio, row by row',
    ({ size, grid, ratio, file, ...row }) => {
      onScreen(ratio)
      const tiles = tilesOf(photoOf(size), grids[grid])
      expect(tiles).toHaveLength(grids[grid].columns * grids[grid].rows)
      // A set of one entry proves that the tiles do not differ in size.
      expect(new Set(tiles.map(sizeOf))).toEqual(new Set([file]))
      // The fifth tile is the first to show a mix-up of columns and rows in a 3 × 3 grid. A grid
      // of three tiles has none, and its row leaves `fifth` out.
      const from = tiles[4]?.photos?.[0]?.from
      expect(from && [from.x, from.y]).toEqual('fifth' in row ? row.fifth : undefined)
    },
  )
})

// Sharpness may not invent pixels: 1280 × 960 at 640 would be 1920 wide at ratio 3, but stays at
// 1280. A side that would round to 0 is 1.
it.each([
  { size: [4000, 3000], longest: 640, ratio: 2, file: '1280 × 960' },
  { size: [4000, 3000], longest: 320, ratio: 3, file: '960 × 720' },
  { size: [1280, 960], longest: 640, ratio: 3, file: '1280 × 960' },
  { size: [500, 400], longest: 640, ratio: 3, file: '500 × 400' },
  { size: [5000, 2], longest: 640, ratio: 1, file: '640 × 1' },
] as const)(
  '$size compressed to $longest becomes $file at ratio $ratio',
  ({ size, longest, ratio, file }) => {
    onScreen(ratio)
    expect(sizeOf(smallerPicture(photoOf(size), longest, 80))).toBe(file)
  },
)

// `height` is measured at the usual width of 750, before any narrowing. Two photos of 1125 and a
// gap of 12 make 2262, and the scale 4096 / 2262 widens 750 to 1358. Nine tall ones exceed 16384,
// so the width drops to 180: 9 × 1800 + 8 × 12 = 16296.
describe('a long picture of', () => {
  it.each([
    { photos: 2, size: [1000, 1500], ratio: 2, height: 2262, file: '1358 × 4096' },
    { photos: 3, size: [1080, 1920], ratio: 3, height: 4023, file: '764 × 4096' },
    { photos: 9, size: [1080, 1920], ratio: 2, height: 12_093, file: '750 × 12093' },
    { photos: 9, size: [500, 5000], ratio: 2, height: 67_596, file: '180 × 16296' },
  ] as const)('$photos photos of $size becomes $file', ({ photos: count, size, ratio, height, file }) => {
    onScreen(ratio)
    const photos = Array.from({ length: count }, () => photoOf(size))
    expect(totalHeight(photos, 12)).toBe(height)
    expect(sizeOf(longPicture(photos, 12, '#FFFFFF'))).toBe(file)
  })

  // Heights of 752, 464 and 500 add up to 1716, so the scale is 4096 / 1716, about 2.39. With such
  // a fraction, places and heights rounded apart could leave a line of background or an overlap.
  it('photos without a gap leaves none between them', () => {
    const { photos, height } = longPicture(
      [
        [999, 1001],
        [700, 433],
        [3, 2],
      ].map(photoOf),
      0,
      '#FFFFFF',
    )
    // Each lower edge has to be the next upper edge, and the last one the height of the file.
    const edges = photos!.map(({ to }) => [to!.y, to!.y + to!.height])
    expect(edges.flat()).toEqual([0, edges[0]![1], edges[0]![1], edges[1]![1], edges[1]![1], height])
  })
})

describe('a mark', () => {
  const usual: Mark = { words: '版权', size: 32, opacity: 50, color: '#FFFFFF', position: 'br', tiled: false }
  // The given function replaces the measuring of text, so places can be computed by hand. Ratio 1
  // makes the file as large as the drawing.
  const marked = (size: readonly number[], own: Partial<Mark> = {}, textWidth = 100) => {
    onScreen(1)
    const picture = markedPicture(photoOf(size), { ...usual, ...own }, () => textWidth)
    return { ...picture.text!, file: sizeOf(picture) }
  }

  // In the corner 'br', x is 500 − 100 − 20 = 380. y is the lower edge of the text, hence 20 + 25
  // = 45 at 'tl'. Text wider than the picture starts at 0.
  it.each([
    { size: [4000, 3000], file: '1024 × 768', font: 51, at: [1024 - 100 - 41, 768 - 41] },
    { size: [500, 400], file: '500 × 400', font: 25, at: [380, 380] },
    { size: [100, 80], own: { size: 16 }, textWidth: 30, file: '100 × 80', font: 8, at: [64, 74] },
    { size: [500, 400], own: { position: 'tl' }, file: '500 × 400', font: 25, at: [20, 45] },
    { size: [500, 400], own: { position: 'mc' }, file: '500 × 400', font: 25, at: [200, 212.5] },
    { size: [500, 400], textWidth: 600, file: '500 × 400', font: 25, at: [0, 380] },
  ] as const)('on $size stands at $at', ({ size, file, font, at, ...row }) => {
    const text = marked(size, 'own' in row ? row.own : {}, 'textWidth' in row ? row.textWidth : 100)
    expect(text).toMatchObject({ file, size: font, color: '#FFFFFF80', places: [{ x: at[0], y: at[1] }] })
  })

  // The first column starts one text width left of the picture, at −100.
  it('fills the picture in rows when it is tiled', () => {
    const { places } = marked([500, 400], { tiled: true })
    expect([...new Set(places.map(({ y }) => y))]).toEqual([100, 200, 300, 400])
    expect([...new Set(places.map(({ x }) => x))]).toEqual([-100, 50, 200, 350, 500])
  })
})

// The unit is chosen before rounding, so one byte below a megabyte reads "1024.0 KB".
it.each([
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1_048_575, '1024.0 KB'],
  [1_048_576, '1.00 MB'],
  [Number.NaN, '0 B'],
])('%i bytes read "%s"', (bytes, text) => expect(formatBytes(bytes)).toBe(text))

// With 0 bytes before, the answer is empty and nothing is divided by 0.
it.each([
  [100, 37, '63%'],
  [100, 100, ''],
  [0, 50, ''],
])('from %i to %i bytes "%s" is saved', (before, after, share) =>
  expect(savedShare(before, after)).toBe(share),
)
