export type ChoiceValue = string | number | boolean

/** One thing that a row offers. */
export interface Choice<Value extends ChoiceValue = ChoiceValue> {
  value: Value
  label: string
  /** A second line, such as "旗舰画质". */
  note?: string
  /** On the corner, such as "4K". */
  badge?: string
  /** What it would add to the price, such as "+3点". The chosen one shows none: the price holds it already. */
  surcharge?: string
  /** Such as "10 积分/张". */
  price?: string
  /** Why it cannot be chosen now: it looks dimmed, and a tap tells this. */
  unavailable?: string
}

/** Choices that need no more than a value, and a label that follows from it. */
export const choices = <const Value extends ChoiceValue>(
  values: readonly Value[],
  labelOf: (value: Value) => string = String,
): Choice<Value>[] => values.map((value) => ({ value, label: labelOf(value) }))
