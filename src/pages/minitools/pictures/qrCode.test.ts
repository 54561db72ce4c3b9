/*
 * Encodes texts and reads the codes back with an independent decoder, so a mistake in layout,
 * correction or mask shows as a text that differs or cannot be read. Versions, byte counts and
 * refusals are compared directly.
 */
import decodeQR from 'qr/decode.js'
import { describe, expect, it } from 'vitest'
import { byteCount, encodeQrCode, type QrCodeMatrix } from './qrCode'

function encode(text: string, mask?: number): QrCodeMatrix {
  const code = encodeQrCode(text, mask)
  if ('error' in code) throw new Error(code.error)
  return code
}

/** Reads a code as a camera would: from a picture with four modules of white around it. */
function read({ modules, size }: QrCodeMatrix) {
  // Four pixels for each module; the lookups shifted by 4 find nothing in the margin, which stays
  // white. Dark modules clear three bytes and keep the opacity.
  const scale = 4
  const side = (size + 8) * scale
  const data = new Uint8Array(side * side * 4).fill(255)
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++)
      if (modules[Math.floor(y / scale) - 4]?.[Math.floor(x / scale) - 4])
        data.fill(0, (y * side + x) * 4, (y * side + x) * 4 + 3)
  return decodeQR({ width: side, height: side, data }, { timeLimit: 10_000 })
}

/**
 * ASCII only, so characters and bytes are equally many.
 */
const letters = (count: number) => 'https://a.b/?q='.padEnd(count, 'Zz9').slice(0, count)

// Most sizes lie at the edge of a version. Version 1 has 152 bits: 17 bytes need 4 + 8 + 136 =
// 148, 18 need 156.
describe('a text of', () => {
  it.each([
    { bytes: 1, version: 1 },
    { bytes: 17, version: 1 },
    { bytes: 18, version: 2 },
    { bytes: 32, version: 2 },
    { bytes: 53, version: 3 },
    { bytes: 78, version: 4 },
    { bytes: 106, version: 5 },
    { bytes: 134, version: 6 },
    { bytes: 154, version: 7 },
    { bytes: 192, version: 8 },
    { bytes: 230, version: 9 },
    { bytes: 231, version: 10 },
    { bytes: 271, version: 10 },
  ])('$bytes bytes fits into version $version and is read back', ({ bytes, version }) => {
    const code = encode(letters(bytes))
    expect(code).toMatchObject({ version, size: 17 + 4 * version })
    expect(read(code)).toBe(letters(bytes))
  })
})

// Without a given mask only the best one would be tested.
it.each([0, 1, 2, 3, 4, 5, 6, 7])('mask %i can be asked for, and is read', (mask) => {
  const code = encode(letters(150), mask)
  expect(code.mask).toBe(mask)
  expect(read(code)).toBe(letters(150))
})

// Bytes count, not characters: 3 + 3 + 4 + 1 + 4 = 15 in the first text. Blanks are content too.
it.each([
  { text: '我的WiFi 🎉', bytes: 15 },
  { text: '  ', bytes: 2 },
  { text: '码'.repeat(90), bytes: 270 },
  { text: 'BEGIN:VCARD\nFN:张三\nEND:VCARD', bytes: 31 },
])('"$text" counts $bytes bytes and is read back as it was', ({ text, bytes }) => {
  expect(byteCount(text)).toBe(bytes)
  expect(read(encode(text))).toBe(text)
})

it.each([
  { text: '', error: '请输入要生成二维码的内容' },
  { text: letters(272), error: '内容过长（272 字节），请精简到 270 字节以内' },
  { text: '码'.repeat(91), error: '内容过长（273 字节），请精简到 270 字节以内' },
])('there is no code: $error', ({ text, error }) => {
  expect(encodeQrCode(text)).toEqual({ error })
})
