/** The number in a field: digits may be grouped by commas and blanks, and nothing else may stand there. */
export function parseDecimalInput(text: string): number | undefined {
  const digits = text.replace(/[,，\s]/g, '')
  if (!/^-?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(digits)) return undefined
  return Number(digits)
}

/** In plain digits as long as that is readable, else such as 1.0995e+12. */
function formatNumber(value: number, digits: number, isPlain: (size: number) => boolean, decimals: number) {
  if (value === 0) return '0'
  return isPlain(Math.abs(value)) ? String(Number(value.toPrecision(digits))) : value.toExponential(decimals)
}

export const formatUnitValue = (value: number) =>
  Number.isFinite(value) ? formatNumber(value, 8, (size) => size >= 1e-6 && size < 1e10, 4) : '—'

/** Exact enough to be converted back. */
export const formatSwapValue = (value: number) =>
  Number.isFinite(value) ? formatNumber(value, 12, (size) => size >= 1e-6 && size < 1e21, 10) : ''

const money = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })

/** Yuan such as 1,234,567.89. */
export const formatMoney = (value: number) =>
  Number.isFinite(value) ? (value < 0 ? '-' : '') + money.format(Math.abs(value)) : '—'
