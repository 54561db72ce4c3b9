/*
 * Checks the calculators with tables of typed input and the exact text or value expected. Most of
 * the rows sit on an edge: rounding, half-typed input, signs, limits of exact numbers. Tests that
 * share a form spread their own fields over it, so a row names only what differs.
 */
import { describe, expect, it } from 'vitest'
import { measureBody } from './body'
import { readHex, textOnColor, toHex, toHsl } from './color'
import { planLoan } from './loan'
import { formatMoney, formatSwapValue, formatUnitValue, parseDecimalInput } from './numbers'
import { radixFault, readRadix, writeRadix } from './radix'
import { describeTime, readTimestamp, relativeTimeText } from './time'
import { convertUnit, unitCategories } from './units'
import { classifyWaste } from './waste'

describe('units', () => {
  // Separators between thousands are dropped, the full-width comma included. A leading plus or an
  // unfinished number such as "5e" gives `undefined`, not a guess.
  it.each([
    ['1,000', 1000],
    ['1 000', 1000],
    ['1，000', 1000],
    ['1e3', 1000],
    ['.5', 0.5],
    ['+5', undefined],
    ['-', undefined],
    ['5e', undefined],
    ['1.2.3', undefined],
    ['', undefined],
  ])('"%s" reads as %s', (text, value) => expect(parseDecimalInput(text)).toBe(value))

  const unit = (name: string) => unitCategories.flatMap(({ units }) => units).find((u) => u.name === name)!
  // Shown values are rounded to 8 significant digits, as in 666.66667, and very large or small
  // ones take an exponent. Temperatures need an offset as well as a factor, which the zero and
  // negative rows catch.
  it.each([
    [1, '英寸', '厘米', '2.54'],
    [100, '摄氏度', '华氏度', '212'],
    [0, '开尔文', '摄氏度', '-273.15'],
    [-40, '摄氏度', '华氏度', '-40'],
    [1, '亩', '平方米', '666.66667'],
    [1, '节', '米/秒', '0.51444444'],
    [1, '公顷', '亩', '15'],
    [1, 'TB', 'B', '1.0995e+12'],
    [1, '毫克', '吨', '1.0000e-9'],
    [0, '米', '里', '0'],
  ])('%s %s in %s is %s', (value, from, to, shown) =>
    expect(formatUnitValue(convertUnit(value, unit(from), unit(to)))).toBe(shown),
  )

  it('are exact enough to be exchanged and converted back', () => {
    expect(formatSwapValue(convertUnit(1, unit('亩'), unit('平方米')))).toBe('666.666666667')
    // The exact value is 1099511627776; 12 significant digits leave 1099511627780, and no exponent
    // appears.
    expect(formatSwapValue(convertUnit(1, unit('TB'), unit('B')))).toBe('1099511627780')
  })
})

describe('a loan', () => {
  // The amount is in 万 and the rate in percent a year: 1,000,000 at 0.3 percent a month over 360
  // months.
  const form = { amount: '100', rate: '3.6', term: '30', method: 'equal' } as const
  const sums = (own: object) => {
    const { firstPay, lastPay, decrease, totalInterest, total } = planLoan({ ...form, ...own })
    return [firstPay, lastPay, decrease, totalInterest, total].map(formatMoney)
  }
  // With equal principal, each month repays 1,000,000 / 360 = 2,777.78. The first adds 3,000 of
  // interest, and every later payment is lower by 2,777.78 * 0.003 = 8.33.
  it.each([
    {
      of: 'equal instalments',
      own: {},
      sums: ['4,546.45', '4,546.45', '0.00', '636,723.26', '1,636,723.26'],
    },
    {
      of: 'equal principal',
      own: { method: 'principal' },
      sums: ['5,777.78', '2,786.11', '8.33', '541,500.00', '1,541,500.00'],
    },
    {
      of: 'no interest',
      own: { rate: '0' },
      sums: ['2,777.78', '2,777.78', '0.00', '0.00', '1,000,000.00'],
    },
  ])('of $of costs this much', (row) => expect(sums(row.own)).toEqual(row.sums))

  it('is paid back month by month', () => {
    const [first, second] = planLoan(form)
      .firstMonths(12)
      .map((row) => [row.pay, row.principal, row.interest].map(formatMoney))
    expect(first).toEqual(['4,546.45', '1,546.45', '3,000.00'])
    // Interest is due on what is left: 998,453.55 * 0.003 = 2,995.36, so the principal part grows
    // while the payment stays the same.
    expect(second).toEqual(['4,546.45', '1,551.09', '2,995.36'])
  })

  // Where several fields are wrong, the amount is named before the rate. A term of 0.04 years is
  // less than half a month and counts as missing, while 1.5 years is fine.
  it.each([
    [{ amount: '0', rate: '' }, '请输入贷款金额（万元）'],
    [{ rate: '' }, '请输入年利率'],
    [{ rate: '-1' }, '年利率不能为负数'],
    [{ term: '0.04' }, '请输入贷款期限（年）'],
    [{ term: '1.5' }, ''],
  ])('with %o says "%s"', (own, fault) => expect(planLoan({ ...form, ...own }).fault).toBe(fault))

  // 1e12 years are far too many months to list, so rows may only be made as far as `firstMonths`
  // is asked. At 2 percent a month the payment is practically pure interest: 20,000 on 1,000,000.
  it('without an end does not stop the page', () => {
    const plan = planLoan({ ...form, rate: '24', term: '1e12' })
    expect(formatMoney(plan.firstPay)).toBe('20,000.00')
    expect(plan.firstMonths(600)).toHaveLength(600)
  })
})

describe('body measures', () => {
  // The unit in "170cm" is deliberate: the number at the start of a field is enough.
  const form = { sex: 'male', height: '170cm', weight: '65', age: '28', activity: 'light' } as const
  // `toMatchObject` compares only the measures a row names. A missing age leaves the index alone
  // but takes away everything that depends on age.
  it.each([
    [{}, { bmi: '22.5', standardWeight: '53.5-69.1', basal: '1578', daily: '2169', fat: '17.2' }],
    [{ sex: 'female' as const }, { basal: '1412', daily: '1941', fat: '28.0' }],
    [{ age: '' }, { bmi: '22.5', basal: '—', daily: '—', fat: '—', intake: ['—', '—', '—'] }],
    [{ height: '' }, { bmi: '—', standardWeight: '—', basal: '—', fat: '—', place: 0 }],
    [{ weight: '-65' }, { bmi: '—', basal: '—' }],
    [{ age: '400' }, { basal: '—', daily: '—', intake: ['—', '—', '—'] }],
  ])('with %o', (own, measures) => expect(measureBody({ ...form, ...own })).toMatchObject(measures))

  it('are judged by the exact index', () => {
    // At 100 cm the index equals the weight, so 23.96 is rounded in the text but not for the band.
    const { bmi, band } = measureBody({ ...form, height: '100', weight: '23.96' })
    expect([bmi, band.level]).toEqual(['24.0', '正常'])
  })
})

describe('waste', () => {
  // Containing a known word is not enough: 手机电池 and 旧手机电池 differ, and so do 牛奶盒子 and 一盒牛奶. 铁 is
  // known by itself, yet 铁钉 has no answer. Spaces around a query do not count.
  it.each([
    ['手机电池', '有害垃圾'],
    ['旧手机电池', '可回收物'],
    ['牛奶盒子', '可回收物'],
    ['一盒牛奶', '厨余垃圾'],
    ['打火机壳', '其他垃圾'],
    ['废旧打火机', '有害垃圾'],
    ['铁', '可回收物'],
    ['铁钉', undefined],
    ['面巾', '其他垃圾'],
    ['骨头', '厨余垃圾'],
    ['纸', undefined],
    ['u盘', undefined],
    [' 电池 ', '有害垃圾'],
    ['剩菜剩饭', '厨余垃圾'],
    ['  ', undefined],
  ])('"%s" is %s', (query, name) => expect(classifyWaste(query)?.name).toBe(name))
})

describe('numbers in other bases', () => {
  // A prefix is dropped only where it fits the base: "0b1" in base 16 is the digits B1, or 177. A
  // lone minus is no value yet, but no fault either, as the user may still be typing.
  it.each([
    ['255', 10, ['11111111', '377', '255', 'FF'], ''],
    ['0xff', 16, ['11111111', '377', '255', 'FF'], ''],
    ['-0x1F', 16, ['-11111', '-37', '-31', '-1F'], ''],
    ['0b1', 16, ['10110001', '261', '177', 'B1'], ''],
    ['0o17', 8, ['1111', '17', '15', 'F'], ''],
    ['-0', 10, ['0', '0', '0', '0'], ''],
    ['0x1F', 10, undefined, '当前输入不是合法的 10 进制数'],
    ['1.5', 10, undefined, '当前输入不是合法的 10 进制数'],
    ['12', 2, undefined, '当前输入不是合法的 2 进制数'],
    ['-', 10, undefined, ''],
    ['9007199254740992', 10, undefined, '数值超过 2^53，无法精确转换'],
  ] as const)('"%s" in base %i', (text, base, written, fault) => {
    const value = readRadix(text, base)
    expect(radixFault(text, base)).toBe(fault)
    if (written) expect(([2, 8, 10, 16] as const).map((other) => writeRadix(value!, other))).toEqual(written)
  })

  // The value is far beyond 2^53, where `radixFault` already warns; going through text must still
  // give back the very same value.
  it('can be rewritten however large they are', () => {
    const huge = readRadix('99999999999999999999999999', 10)!
    expect(readRadix(writeRadix(huge, 10), 10)).toBe(huge)
    expect(readRadix(writeRadix(huge, 16), 16)).toBe(huge)
  })
})

describe('colours', () => {
  // The last row has a hue of about 359.8, which rounds to 360 and must read as 0.
  it.each([
    ['2f64f5', '#2F64F5', { h: 224, s: 91, l: 57 }],
    ['#abc', '#AABBCC', { h: 210, s: 25, l: 73 }],
    ['#fff', '#FFFFFF', { h: 0, s: 0, l: 100 }],
    ['#ff0001', '#FF0001', { h: 0, s: 100, l: 50 }],
  ])('%s is %s', (text, hex, hsl) => {
    expect(toHex(readHex(text)!)).toBe(hex)
    expect(toHsl(readHex(text)!)).toEqual(hsl)
  })
  it.each(['#12345', '##123456', '#12345678', ''])('"%s" is none', (text) =>
    expect(readHex(text)).toBeUndefined(),
  )
  it('carry a text that can be read', () => {
    // The two neighbouring greys pin the exact point at which the text turns from white to dark.
    expect([153, 154].map((grey) => textOnColor([grey, grey, grey]))).toEqual(['#FFFFFF', '#1E293B'])
  })
})

describe('times', () => {
  // The same digits are a moment in 2023 as seconds and one in January 1970 as milliseconds.
  // "1e99" is a number, but lies outside what a `Date` can hold.
  it.each([
    ['1700000000', 's', '2023-11-14 22:13:20'],
    ['1700000000', 'ms', '1970-01-20 16:13:20'],
    ['  ', 's', undefined],
    ['17x', 's', undefined],
    ['1e99', 's', undefined],
  ] as const)('"%s" in %s is %s', (text, unit, utc) => {
    const ms = readTimestamp(text, unit)
    expect(ms === undefined ? undefined : describeTime(ms, 0).utc).toBe(utc)
  })
  // The unit is chosen before rounding, so 59.6 seconds read as 60 seconds and not as a minute.
  // The past rounds by its size: -1.5 days give 2, where `Math.round(-1.5)` would give -1.
  it.each([
    [0, '0 秒后'],
    [59_600, '60 秒后'],
    [90_000, '2 分钟后'],
    [-129_600_000, '2 天前'],
  ])('%i ms away reads "%s"', (distance, text) => expect(relativeTimeText(distance)).toBe(text))
})
