/**
 * Evaluates typed arithmetic by recursive descent and words results and faults for a calculator
 * screen. Each level of the grammar calls the one that binds tighter, from sum down to number, and
 * a bracket leads back to sum. They share one cursor, place, which only moves forward, so the
 * order of the calls decides what is read. previewExpression builds on this and holds back faults
 * that further typing may still mend.
 */
const signs: Record<string, string> = { '×': '*', '÷': '/', '−': '-', '－': '-', '＋': '+' }

/** The value of a calculation. Fails with a sentence that says what is wrong. */
export function evaluateExpression(text: string): number {
  const source = text.replace(/\s/g, '').replace(/[×÷−－＋]/g, (sign) => signs[sign]!)
  let place = 0
  if (!source) throw new Error('请输入算式')

  // Moves on only on a match; counting up first keeps the answer true even at place 0.
  const take = (sign: string) => source[place] === sign && ++place > 0

  function sum(): number {
    let value = product()
    while (true) {
      if (take('+')) value += product()
      else if (take('-')) value -= product()
      else return value
    }
  }
  function product(): number {
    let value = signed()
    while (true) {
      if (take('*')) value *= signed()
      else if (take('/')) value /= nonZero('除数不能为 0')
      else if (take('%')) value %= nonZero('取模的数不能为 0')
      else return value
    }
  }
  function nonZero(fault: string) {
    const value = signed()
    if (value === 0) throw new Error(fault)
    return value
  }
  // A sign binds looser than a power, so −2^2 is -(2^2) = -4. Calling itself allows several signs
  // in a row.
  function signed(): number {
    if (take('-')) return -signed()
    return take('+') ? signed() : power()
  }
  // Reading the exponent through signed allows 2^−2 and groups from the right: 2^3^2 is 2 ** 9 =
  // 512.
  function power(): number {
    const base = primary()
    return take('^') ? base ** signed() : base
  }
  function primary(): number {
    if (!take('(')) return number()
    const value = sum()
    if (!take(')')) throw new Error('括号没有闭合')
    return value
  }
  function number(): number {
    // Any run of digits and dots is one token, so 1.2.3 arrives whole and becomes NaN below.
    const [token = ''] = /^[\d.]+(e[+-]?\d+)?/i.exec(source.slice(place)) ?? []
    if (!token) throw new Error('算式有误')
    place += token.length
    const value = Number(token)
    if (Number.isNaN(value)) throw new Error('数字格式有误')
    return value
  }

  const value = sum()
  if (place < source.length) throw new Error('算式有误')
  if (!Number.isFinite(value)) throw new Error('结果超出范围')
  return value
}

export function formatCalcResult(value: number): string {
  if (!Number.isFinite(value)) return '错误'
  if (Number.isInteger(value)) return String(value === 0 ? 0 : value)
  const size = Math.abs(value)
  // Twelve digits hide binary rounding: 0.1 + 0.2 shows 0.3.
  return size >= 1e12 || size < 1e-9 ? value.toExponential(6) : String(Number(value.toPrecision(12)))
}

/** As it stands on the screen. The sign of an exponent is no operator. */
export const showExpression = (text: string) =>
  text.replace(/(e[+-])|[*/+-]/gi, (sign, exponent) =>
    exponent ? sign : { '*': '×', '/': '÷', '-': '−', '+': '＋' }[sign as '*'],
  ) || '0'

function isIncomplete(text: string): boolean {
  if (!text || /[-+*/%^(.]$/.test(text)) return true
  let open = 0
  for (const sign of text) {
    if (sign === '(') open++
    // A bracket closed before it was opened stays wrong whatever follows.
    if (sign === ')' && --open < 0) return false
  }
  return open > 0
}

/** What the screen says while the calculation is being typed. */
export function previewExpression(text: string): { text: string; isFault?: boolean } {
  if (!text) return { text: '' }
  try {
    return { text: formatCalcResult(evaluateExpression(text)) }
  } catch (error) {
    if (!isIncomplete(text)) return { text: (error as Error).message, isFault: true }
  }
  // Drops the unfinished end. Where nothing was dropped, as in "(2+3", a second try would only
  // fail again.
  const begun = text.replace(/[-+*/%^(]+$/, '')
  try {
    return { text: begun && begun !== text ? formatCalcResult(evaluateExpression(begun)) : '' }
  } catch {
    return { text: '' }
  }
}
