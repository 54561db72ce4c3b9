/** A finished code: rows of modules, true where it is dark. */
export interface QrCodeMatrix {
  size: number
  modules: boolean[][]
  version: number
  mask: number
}

/**
 * Versions 1 to 10 at level L. `data` counts all data codewords, which `blocks` share; `correction` is the share of
 * each block. Where the blocks differ, the last ones are longer by one.
 */
const versions = [
  { data: 19, correction: 7, blocks: 1, alignment: [] },
  { data: 34, correction: 10, blocks: 1, alignment: [6, 18] },
  { data: 55, correction: 15, blocks: 1, alignment: [6, 22] },
  { data: 80, correction: 20, blocks: 1, alignment: [6, 26] },
  { data: 108, correction: 26, blocks: 1, alignment: [6, 30] },
  { data: 136, correction: 18, blocks: 2, alignment: [6, 34] },
  { data: 156, correction: 20, blocks: 2, alignment: [6, 22, 38], information: 0x07c94 },
  { data: 194, correction: 24, blocks: 2, alignment: [6, 24, 42], information: 0x085bc },
  { data: 232, correction: 30, blocks: 2, alignment: [6, 26, 46], information: 0x09a99 },
  { data: 274, correction: 18, blocks: 4, alignment: [6, 28, 50], information: 0x0a4d3 },
] satisfies { data: number; correction: number; blocks: number; alignment: number[]; information?: number }[]

/** Tells readers the level and the mask, by mask. */
const formats = [0x77c4, 0x72f3, 0x7daa, 0x789d, 0x662f, 0x6318, 0x6c41, 0x6976]

const masks: ((row: number, column: number) => boolean)[] = [
  (i, j) => (i + j) % 2 === 0,
  (i) => i % 2 === 0,
  (_, j) => j % 3 === 0,
  (i, j) => (i + j) % 3 === 0,
  (i, j) => (Math.floor(i / 2) + Math.floor(j / 3)) % 2 === 0,
  (i, j) => ((i * j) % 2) + ((i * j) % 3) === 0,
  (i, j) => (((i * j) % 2) + ((i * j) % 3)) % 2 === 0,
  (i, j) => (((i + j) % 2) + ((i * j) % 3)) % 2 === 0,
]

const bytesOf = (text: string) => new TextEncoder().encode(text)
export const byteCount = (text: string) => bytesOf(text).length
/** How many bits tell the number of bytes. */
const countBits = (version: number) => (version < 10 ? 8 : 16)

/** The smallest version that holds so many bytes; 0 when none does. */
const versionFor = (bytes: number) =>
  versions.findIndex(({ data }, index) => 4 + countBits(index + 1) + 8 * bytes <= 8 * data) + 1

/** Why no code can be made of a text; empty when one can. */
export function qrCodeFault(text: string): string {
  const bytes = byteCount(text)
  if (!bytes) return '请输入要生成二维码的内容'
  return versionFor(bytes) ? '' : `内容过长（${bytes} 字节），请精简到 270 字节以内`
}

/** Makes a code of a text, with the mask that suits it best unless one is given. */
export function encodeQrCode(text: string, mask = -1): QrCodeMatrix | { error: string } {
  const error = qrCodeFault(text)
  if (error) return { error }
  const bytes = bytesOf(text)
  const version = versionFor(bytes.length)
  const codewords = withCorrection(dataCodewords(bytes, version), version)
  if (masks[mask]) return { ...buildQrMatrix(codewords, version, mask), version, mask }

  const candidates = masks.map((_, candidate) => {
    const matrix = buildQrMatrix(codewords, version, candidate)
    return { ...matrix, version, mask: candidate, penalty: qrMaskPenalty(matrix.modules, matrix.size) }
  })
  const { penalty: _, ...best } = candidates.reduce((one, other) =>
    other.penalty < one.penalty ? other : one,
  )
  return best
}

const bitsOf = (value: number, length: number) =>
  Array.from({ length }, (_, index) => (value >> (length - 1 - index)) & 1)

function dataCodewords(bytes: Uint8Array, version: number): number[] {
  const capacity = versions[version - 1]!.data
  const bits = [0, 1, 0, 0, ...bitsOf(bytes.length, countBits(version))]
  for (const byte of bytes) bits.push(...bitsOf(byte, 8))
  bits.push(...Array<number>(Math.min(4, 8 * capacity - bits.length)).fill(0))
  while (bits.length % 8) bits.push(0)

  const codewords = []
  for (let place = 0; place < bits.length; place += 8)
    codewords.push(bits.slice(place, place + 8).reduce((byte, bit) => byte * 2 + bit, 0))
  for (let padding = 0xec; codewords.length < capacity; padding ^= 0xec ^ 0x11) codewords.push(padding)
  return codewords
}

/** Powers of 2 in the field of 256 numbers that the correction computes in, and their exponents. */
const powers = [1]
const exponents: number[] = []
for (let exponent = 0; exponent < 255; exponent++) {
  exponents[powers[exponent]!] = exponent
  const next = powers[exponent]! * 2
  powers.push(next > 255 ? next ^ 0x11d : next)
}
const times = (one: number, other: number) =>
  one && other ? powers[(exponents[one]! + exponents[other]!) % 255]! : 0

/** The remainder of a block, divided by (x − 2⁰)(x − 2¹)…, the highest power first. */
function correctionOf(block: number[], length: number): number[] {
  let divisor = [1]
  for (let root = 0; root < length; root++)
    divisor = [...divisor, 0].map((factor, place) => factor ^ times(divisor[place - 1] ?? 0, powers[root]!))

  const remainder = [...block, ...Array<number>(length).fill(0)]
  for (let place = 0; place < block.length; place++) {
    const lead = remainder[place]!
    divisor.forEach((factor, offset) => (remainder[place + offset]! ^= times(factor, lead)))
  }
  return remainder.slice(block.length)
}

/** Splits the data into blocks and interleaves these, each followed by its correction. */
function withCorrection(data: number[], version: number): number[] {
  const { blocks: count, correction } = versions[version - 1]!
  const blocks: number[][] = []
  for (let index = 0, start = 0; index < count; index++) {
    const length = Math.floor((data.length + index) / count)
    blocks.push(data.slice(start, (start += length)))
  }
  return [...interleave(blocks), ...interleave(blocks.map((block) => correctionOf(block, correction)))]
}
const interleave = (blocks: number[][]) =>
  blocks
    .at(-1)!
    .flatMap((_, place) => blocks.map((block) => block[place]))
    .filter((word) => word !== undefined)

/** Lays out one code. What readers find their way by comes first; the data take the modules that are left. */
export function buildQrMatrix(codewords: number[], version: number, mask: number) {
  const size = 4 * version + 17
  const grid: (boolean | undefined)[][] = Array.from({ length: size }, () => Array(size).fill(undefined))
  placeFinders(grid)
  placeAlignment(grid, versions[version - 1]!.alignment)
  for (let place = 8; place < size - 8; place++) {
    grid[6]![place] ??= place % 2 === 0
    grid[place]![6] ??= place % 2 === 0
  }
  placeInformation(grid, versions[version - 1]!.information)
  placeFormat(grid, formats[mask]!)
  placeData(grid, codewords, masks[mask]!)
  return { size, modules: grid as boolean[][] }
}
type GridMode = (boolean | undefined)[][]

/** Squares within each other around a centre; what would lie outside the code is left out. */
function placeRings(
  grid: GridMode,
  row: number,
  column: number,
  radius: number,
  isDark: (ring: number) => boolean,
) {
  for (let i = -radius; i <= radius; i++)
    for (let j = -radius; j <= radius; j++)
      if (grid[row + i] && column + j in grid)
        grid[row + i]![column + j] = isDark(Math.max(Math.abs(i), Math.abs(j)))
}

function placeFinders(grid: GridMode) {
  const far = grid.length - 4
  for (const [row, column] of [
    [3, 3],
    [far, 3],
    [3, far],
  ] as const)
    placeRings(grid, row, column, 4, (ring) => ring !== 2 && ring !== 4)
}

function placeAlignment(grid: GridMode, centres: number[]) {
  for (const row of centres)
    for (const column of centres)
      if (grid[row]![column] === undefined) placeRings(grid, row, column, 2, (ring) => ring !== 1)
}

function placeInformation(grid: GridMode, information?: number) {
  if (!information) return
  for (let bit = 0; bit < 18; bit++) {
    const near = Math.floor(bit / 3)
    const far = grid.length - 11 + (bit % 3)
    grid[near]![far] = grid[far]![near] = ((information >> bit) & 1) === 1
  }
}

function placeFormat(grid: GridMode, format: number) {
  const size = grid.length
  for (let bit = 0; bit < 15; bit++) {
    const isDark = ((format >> bit) & 1) === 1
    grid[bit < 6 ? bit : bit < 8 ? bit + 1 : size - 15 + bit]![8] = isDark
    grid[8]![bit < 8 ? size - 1 - bit : bit === 8 ? 7 : 14 - bit] = isDark
  }
  grid[size - 8]![8] = true
}

/** Up and down in pairs of columns, from the right; the column of the timing pattern is skipped. */
function placeData(
  grid: GridMode,
  codewords: number[],
  isInverted: (row: number, column: number) => boolean,
) {
  const size = grid.length
  const bits = codewords.flatMap((codeword) => bitsOf(codeword, 8))
  let next = 0
  let isUpward = true
  for (let right = size - 1; right > 0; right -= 2) {
    if (right === 6) right--
    for (let step = 0; step < size; step++) {
      const row = isUpward ? size - 1 - step : step
      for (const column of [right, right - 1])
        grid[row]![column] ??= (bits[next++] === 1) !== isInverted(row, column)
    }
    isUpward = !isUpward
  }
}

const finderLike = '1011101'

/** How hard a code is to read; lower is better. */
export function qrMaskPenalty(modules: boolean[][], size: number): number {
  const at = (row: number, column: number) => modules[row]?.[column]
  let penalty = 0
  let dark = 0
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      const own = at(row, column)
      if (own) dark++
      let alike = -1 // Itself.
      for (let i = -1; i <= 1; i++) for (let j = -1; j <= 1; j++) if (at(row + i, column + j) === own) alike++
      if (alike > 5) penalty += 3 + (alike - 5)
      if ([at(row, column + 1), at(row + 1, column), at(row + 1, column + 1)].every((other) => other === own))
        penalty += 3
    }
  }
  const text = (line: (boolean | undefined)[]) => line.map(Number).join('')
  const lines = modules.flatMap((row, index) => [text(row), text(modules.map((other) => other[index]))])
  for (const line of lines)
    for (let start = line.indexOf(finderLike); start >= 0; start = line.indexOf(finderLike, start + 1))
      penalty += 40
  return penalty + 2 * Math.abs((100 * dark) / size ** 2 - 50)
}
