import type { UsageJob } from '@/points/usageCost'
import { type Choice, choices } from '@/ui/form/choices'
import { asNumber, asText, type Fields, isRecord, rowsOf } from '@/utils/values'

/** What can be ordered, whoever names it: the tenant's settings, or the service's list of models. */
export interface Offer {
  /** None where nobody has a choice. */
  models: Choice<string>[]
  /** Seconds. None: the service decides. */
  lengths: Choice<number>[]
  ratios: Choice<string>[]
  /** Whether a story can name its actors. */
  hasActors: boolean
  /** Tells the cost of an order. */
  cost: UsageJob
}

const usualRatios = { '9:16': '9:16（竖屏）', '16:9': '16:9（横屏）', '1:1': '1:1（方形）' }
const ratioOf = (value: string): Choice<string> => ({
  value,
  label: usualRatios[value as keyof typeof usualRatios] ?? value,
})
export const twoRatios = ['9:16', '16:9'].map(ratioOf)

export const lengthsOf = (seconds: readonly number[]) =>
  choices(seconds, (length) => `${length}秒`).map((choice) =>
    choice.value === 15 ? { ...choice, badge: '热' } : choice,
  )
/** Long videos are made for those tenants who want them. */
export const usualLengths = ({ is_show_25 }: Fields) =>
  lengthsOf(asNumber(is_show_25, 1) === 0 ? [10, 15] : [10, 15, 25])

/** One of the service's models. */
interface Model {
  id: string
  record: Fields
  ratios: Choice<string>[]
  lengths: number[]
}

function readModel(record: Fields): Model {
  const ratios = Array.isArray(record.aspect_ratio) ? record.aspect_ratio : []
  const lengths = Array.isArray(record.duration_support) ? record.duration_support : []
  return {
    id: asText(record.id),
    record,
    ratios: ratios.map((ratio) =>
      isRecord(ratio)
        ? { value: asText(ratio.value), label: asText(ratio.label) || asText(ratio.value) }
        : ratioOf(asText(ratio)),
    ),
    lengths: lengths.map((length) => asNumber(length)).filter(Boolean),
  }
}
export const modelsIn = (answer: unknown) =>
  rowsOf(answer)
    .filter(({ status }) => asNumber(status) === 1)
    .map(readModel)

/** What a model offers. Without a list of models one can order all the same. */
export function offerOf(
  models: Model[],
  { video_model, generate_count }: { video_model: string; generate_count: number },
  config: Fields,
): Offer {
  const model = models.find(({ id }) => id === video_model)
  return {
    models: models.map(({ id, record }) => ({
      value: id,
      label: asText(record.alias) || asText(record.name),
    })),
    lengths: model ? lengthsOf(model.lengths) : usualLengths(config),
    ratios: model?.ratios.length ? model.ratios : twoRatios,
    hasActors: asNumber(model?.record.support_role) === 1,
    cost: {
      type: 1,
      video_type: 20,
      video_model,
      // A model without a price costs nothing.
      modelBilling: model && { deduct_point: 0, deduct_times: 0, ...model.record },
      generateCount: generate_count,
    },
  }
}

/** What is no longer offered gives way to the first that is. */
export const fitting = <Value extends string | number>(
  value: Value,
  offered: readonly Choice<Value>[],
): Value =>
  !offered.length || offered.some((choice) => choice.value === value && !choice.unavailable)
    ? value
    : (offered.find(({ unavailable }) => !unavailable) ?? offered[0]!).value
