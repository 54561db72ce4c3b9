export const radixes = [2, 8, 10, 16] as const
export type Radix = (typeof radixes)[number]

const digits: Record<Radix, RegExp> = {
  2: /^-?[01]+$/,
  8: /^-?[0-7]+$/,
  10: /^-?\d+$/,
  16: /^-?[\da-f]+$/i,
}
const prefixes: Record<Radix, string> = { 2: '0b', 8: '0o', 10: '', 16: '0x' }

/** Without the base's own prefix, which may stand behind a minus. */
const clean = (text: string, base: Radix) =>
  prefixes[base] ? text.trim().replace(new RegExp(`^(-?)${prefixes[base]}`, 'i'), '$1') : text.trim()

/** The whole number in the text, as exact as a number can hold it. */
export function readRadix(text: string, base: Radix): number | undefined {
  const cleaned = clean(text, base)
  if (!digits[base].test(cleaned)) return undefined
  const size = Number(prefixes[base] + cleaned.replace('-', ''))
  return cleaned.startsWith('-') ? -size : size
}

export const writeRadix = (value: number, base: Radix) => BigInt(value).toString(base).toUpperCase()

export function radixFault(text: string, base: Radix): string {
  const cleaned = clean(text, base)
  if (!cleaned || cleaned === '-') return ''
  const value = readRadix(text, base)
  if (value === undefined) return `当前输入不是合法的 ${base} 进制数`
  return Number.isSafeInteger(value) ? '' : '数值超过 2^53，无法精确转换'
}
