/*
 * Fixes how calculations are evaluated, worded and previewed, as tables of typed text and expected
 * screen text. Full-width and typographic signs are mixed in on purpose with ASCII ones, as both
 * must be read.
 */
import { expect, it } from 'vitest'
import { evaluateExpression, formatCalcResult, previewExpression, showExpression } from './expression'

// Each row runs through evaluator and formatter together. "1.000000e+12×2" shows that a formatted
// result can be calculated with again.
it.each([
  ['1＋2×3', '7'],
  ['(1＋2)×3', '9'],
  ['2^3^2', '512'],
  ['−2^2', '-4'],
  ['(-3)^2', '9'],
  ['2^−2', '0.25'],
  ['2×−3', '-6'],
  ['2−−3', '5'],
  ['−5%3', '-2'],
  ['5.5%2', '1.5'],
  ['0.1＋0.2', '0.3'],
  ['2÷3', '0.666666666667'],
  ['10^15', '1000000000000000'],
  ['1000000000000＋0.5', '1.000000e+12'],
  ['1.000000e+12×2', '2000000000000'],
  ['1÷10^10', '1.000000e-10'],
  ['2^70', '1.1805916207174113e+21'],
  ['0×−1', '0'],
])('%s = %s', (text, result) => expect(formatCalcResult(evaluateExpression(text))).toBe(result))

it.each([
  ['1÷0', '除数不能为 0'],
  ['5%0', '取模的数不能为 0'],
  ['10^400', '结果超出范围'],
  ['1.2.3', '数字格式有误'],
  ['(2＋3', '括号没有闭合'],
  ['2(3)', '算式有误'],
  ['5＋', '算式有误'],
  [' ', '请输入算式'],
])('%s fails with "%s"', (text, fault) => expect(() => evaluateExpression(text)).toThrow(fault))

// The flag marks what typing on can't mend: "5*(" falls back to the value of 5, while "2)" is a
// fault at once.
it.each([
  ['5+', '5', false],
  ['5*(', '5', false],
  ['(2+3', '', false],
  ['5+.', '', false],
  ['2)', '算式有误', true],
  ['1/0', '除数不能为 0', true],
])('while "%s" is typed, the screen says "%s"', (text, said, isFault) =>
  expect(previewExpression(text)).toEqual(isFault ? { text: said, isFault } : { text: said }),
)

it('shows operators as people write them, and no exponent as one', () =>
  expect(showExpression('1.5e+12*2-3/4')).toBe('1.5e+12×2−3÷4'))
