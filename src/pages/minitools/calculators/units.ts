/**
 * Holds the units of each category and converts a value between two of them. A conversion goes
 * through the base unit of the category, so a unit needs to know only its own relation to that
 * base. It gives either a factor or, for scales whose zero lies elsewhere, a pair of functions;
 * one with neither is itself the base. convertUnit doesn't check that both units belong to one
 * category, so the caller has to see to that.
 */
export interface ConversionUnit {
  key: string
  name: string
  /** Its size in the base unit of its category. */
  factor?: number
  /**
   * The two functions must undo each other, or converting there and back changes the value.
   */
  toBase?: (value: number) => number
  fromBase?: (value: number) => number
}
export interface UnitCategory {
  key: string
  name: string
  units: ConversionUnit[]
}

const units = (...rows: [key: string, name: string, factor: number][]): ConversionUnit[] =>
  rows.map(([key, name, factor]) => ({ key, name, factor }))

/**
 * A factor of 1 marks the base of a category. Choosing another base means rescaling all factors
 * beside it.
 */
export const unitCategories: UnitCategory[] = [
  {
    key: 'length',
    name: '长度',
    units: units(
      ['mm', '毫米', 0.001],
      ['cm', '厘米', 0.01],
      ['dm', '分米', 0.1],
      ['m', '米', 1],
      ['km', '千米', 1000],
      ['in', '英寸', 0.0254],
      ['ft', '英尺', 0.3048],
      ['yd', '码', 0.9144],
      ['mi', '英里', 1609.344],
      ['nmi', '海里', 1852],
      ['li', '里', 500],
      ['chi', '市尺', 1 / 3],
      ['cun', '市寸', 1 / 30],
    ),
  },
  {
    key: 'weight',
    name: '重量',
    units: units(
      ['mg', '毫克', 0.000001],
      ['g', '克', 0.001],
      ['kg', '千克', 1],
      ['t', '吨', 1000],
      ['jin', '斤', 0.5],
      ['liang', '两', 0.05],
      ['lb', '磅', 0.45359237],
      ['oz', '盎司', 0.028349523125],
      ['ct', '克拉', 0.0002],
    ),
  },
  {
    key: 'area',
    name: '面积',
    units: units(
      ['mm2', '平方毫米', 0.000001],
      ['cm2', '平方厘米', 0.0001],
      ['m2', '平方米', 1],
      ['km2', '平方千米', 1_000_000],
      ['ha', '公顷', 10_000],
      ['mu', '亩', 2000 / 3],
      ['ft2', '平方英尺', 0.09290304],
      ['in2', '平方英寸', 0.00064516],
    ),
  },
  {
    key: 'volume',
    name: '体积',
    units: units(
      ['ml', '毫升', 0.001],
      ['l', '升', 1],
      ['cm3', '立方厘米', 0.001],
      ['m3', '立方米', 1000],
      ['gal', '加仑(美)', 3.785411784],
      ['pt', '品脱(美)', 0.473176473],
    ),
  },
  {
    key: 'temp',
    name: '温度',
    units: [
      { key: 'c', name: '摄氏度' },
      {
        key: 'f',
        name: '华氏度',
        // 212 gives 5 × 180 / 9 = 100.
        toBase: (value) => (5 * (value - 32)) / 9,
        fromBase: (value) => (9 * value) / 5 + 32,
      },
      {
        key: 'k',
        name: '开尔文',
        toBase: (value) => value - 273.15,
        fromBase: (value) => value + 273.15,
      },
    ],
  },
  {
    key: 'speed',
    name: '速度',
    units: units(
      ['mps', '米/秒', 1],
      ['kmph', '千米/时', 1 / 3.6],
      ['mph', '英里/时', 0.44704],
      ['knot', '节', 0.5144444444],
      ['mach', '马赫', 340.3],
    ),
  },
  {
    key: 'time',
    name: '时间',
    units: units(
      ['ms', '毫秒', 0.001],
      ['s', '秒', 1],
      ['min', '分钟', 60],
      ['h', '小时', 3600],
      ['d', '天', 86_400],
      ['w', '周', 604_800],
    ),
  },
  {
    key: 'data',
    name: '数据',
    units: units(
      ['b', 'B', 1],
      ['kb', 'KB', 1024],
      ['mb', 'MB', 1024 ** 2],
      ['gb', 'GB', 1024 ** 3],
      ['tb', 'TB', 1024 ** 4],
    ),
  },
]

export function convertUnit(value: number, from: ConversionUnit, to: ConversionUnit): number {
  // 3 ft in inches: 3 × 0.3048 = 0.9144, then 0.9144 / 0.0254 = 36. With ?? a 0 from toBase
  // stands: 32 °F is 0 °C, where || would fall through to the factor and give 32.
  const base = from.toBase?.(value) ?? value * (from.factor ?? 1)
  // Celsius has neither function nor factor, so the 1 leaves the base value as it is.
  return to.fromBase?.(base) ?? base / (to.factor ?? 1)
}
