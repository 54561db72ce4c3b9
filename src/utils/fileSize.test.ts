/*
 * Covers zero, the last size before a new unit, and sizes beyond the largest, which stay in GB.
 */
import { expect, it } from 'vitest'
import { sizeText } from './fileSize'

it.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [104_857_600, '100 MB'],
  [5 * 1024 ** 4, '5120 GB'],
])('%i bytes read "%s"', (bytes, text) => expect(sizeText(bytes)).toBe(text))
