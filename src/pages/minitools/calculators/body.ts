/*
 * Computes body measures from the typed texts of a form and returns them ready to show.
 * `measureBody` first turns the texts into numbers, then derives each measure as 0 when an input
 * is missing, and finally writes a dash for it.
 */
import { asNumber } from '@/utils/values'

export const activityLevels = [
  { value: 'low', label: '久坐', factor: 1.2 },
  { value: 'light', label: '轻度', factor: 1.375 },
  { value: 'mid', label: '中度', factor: 1.55 },
  { value: 'high', label: '高强度', factor: 1.725 },
] as const

/** As typed: centimetres, kilograms and years. */
export interface BodyForm {
  sex: 'male' | 'female'
  height: string
  weight: string
  age: string
  activity: (typeof activityLevels)[number]['value']
}

const unknownBand = { level: '—', tip: '请输入身高和体重', colors: ['#94A3B8', '#64748B'] }
/** By the index from which they begin. */
const bands = [
  {
    from: 28,
    level: '肥胖',
    tip: '体重明显偏高，建议制定系统的减重计划',
    colors: ['#EF4444', '#DC2626'],
  },
  {
    from: 24,
    level: '超重',
    tip: '体重偏高，建议控制精制碳水、每周 3 次有氧',
    colors: ['#F59E0B', '#D97706'],
  },
  {
    from: 18.5,
    level: '正常',
    tip: '体重在健康区间，保持现有饮食与运动习惯',
    colors: ['#10B981', '#059669'],
  },
  {
    from: 0,
    level: '偏瘦',
    tip: '体重低于正常范围，注意补充优质蛋白与主食',
    colors: ['#38BDF8', '#0284C7'],
  },
]

/**
 * A basal rate can fall below zero, as at age 400; that reads as a dash too.
 */
const whole = (value: number) => (Number.isFinite(value) && value > 0 ? String(Math.round(value)) : '—')

/** A field that starts with no number, or with 0 or less, counts as empty; what needs it reads "—". */
export function measureBody(form: BodyForm) {
  const [height, weight, age] = [form.height, form.weight, form.age].map((text) =>
    Math.max(0, asNumber(text)),
  ) as [number, number, number]
  const isMale = form.sex === 'male'
  const square = (height / 100) ** 2

  // Left unrounded, so 23.96 shows as 24.0 but stays in the band below 24.
  const bmi = height && weight ? weight / square : 0
  // A man of 65 kg, 170 cm and 28 years: 650 + 1062.5 - 140 + 5 = 1577.5, shown as 1578.
  const basal = height && weight && age ? 10 * weight + 6.25 * height - 5 * age + (isMale ? 5 : -161) : 0
  const daily = Math.round(basal * activityLevels.find(({ value }) => value === form.activity)!.factor)
  // Never below 3 percent once index and age are known.
  const fat = bmi && age ? Math.max(3, 1.2 * bmi + 0.23 * age - (isMale ? 10.8 : 0) - 5.4) : 0

  // `bands` runs from high to low, so `find` stops at the right one, and its 0 catches the rest.
  // The marker spans an index of 15 to 35: 25 stands at 50 percent, and the ends are held at 2 and
  // 98.
  return {
    bmi: bmi ? bmi.toFixed(1) : '—',
    band: bmi ? bands.find(({ from }) => bmi >= from)! : unknownBand,
    /** Where the marker stands on the bar, in percent. */
    place: bmi ? Math.min(98, Math.max(2, ((bmi - 15) / 20) * 100)) : 0,
    standardWeight: height ? `${(18.5 * square).toFixed(1)}-${(23.9 * square).toFixed(1)}` : '—',
    basal: whole(basal),
    daily: whole(daily),
    fat: fat ? fat.toFixed(1) : '—',
    intake: [-500, 0, 300].map((change) => (daily > 0 ? whole(daily + change) : '—')),
  }
}
