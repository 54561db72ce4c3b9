import type { Clip } from '@/media/upload/clips'
import { roundPoints } from '@/points/points'
import { defineStudio } from '@/studio/studio'
import { asNumber, asText, type Fields, isRecord, isYes } from '@/utils/values'
import { parseJson } from '@/works/records'

/** A model that the service offers at run time. */
export interface Model {
  model_code: string
  model_name: string
  capability_label: string
  points: number
  billing_unit: string
}
export const readModel = (row: Fields): Model => ({
  model_code: asText(row.model_code),
  model_name: asText(row.model_name),
  capability_label: asText(row.capability_label),
  points: asNumber(row.points_cost),
  billing_unit: asText(row.billing_unit),
})

/** One input of a model. A type that we do not know is not drawn, but its default is sent. */
export interface Field {
  key: string
  type: string
  label: string
  isRequired: boolean
  usual: unknown
  /** Letters of a text, or files; 0 when it names none. */
  max: number
  /** The service wants a list of files, also of one. */
  isList: boolean
  options: { label: string; value: unknown }[]
  placeholder: string
}

function readOption(option: unknown) {
  const { label = option, value = option } = isRecord(option) ? option : {}
  return { label: asText(label) || String(value), value }
}
export function readField(row: Fields): Field {
  const max = Math.trunc(asNumber(row.max))
  return {
    key: asText(row.key),
    type: asText(row.type),
    label: asText(row.label),
    isRequired: isYes(row.required),
    usual: row.default ?? '',
    max,
    isList: isYes(row.multiple) || max > 1,
    options: Array.isArray(row.options) ? row.options.map(readOption) : [],
    placeholder: asText(row.placeholder) || '请输入',
  }
}

/** Of media all files, as their cards hold them; of other fields what the service wants. */
export type Values = Record<string, unknown>
type MediaFile = string | Clip

export const isMedia = ({ type }: Field) => ['image', 'video', 'audio'].includes(type)
const drawnTypes = 'textarea text number slider select switch image video audio'.split(' ')
export const isDrawn = ({ type }: Field) => drawnTypes.includes(type)

/** So many files does it take. */
export const roomOf = ({ max, isList }: Field) => (isList ? Math.max(1, max) : 1)

/** An earlier order names a file by its address. */
function readValue(field: Field, value: unknown) {
  if (!isMedia(field)) return value
  const files = typeof value === 'string' && value.startsWith('http') ? [value] : value
  if (!Array.isArray(files) || field.type === 'image') return files
  return files.map((file: MediaFile) => (typeof file === 'string' ? { url: file } : file))
}

const isOffered = ({ type, options }: Field, chosen: unknown) =>
  type !== 'select' || options.some(({ value }) => String(value) === String(chosen))
/** A default that the model no longer offers would be ordered, though no option is marked. */
const usualOf = (field: Field) =>
  field.usual === '' || isOffered(field, field.usual) ? field.usual : (field.options[0]?.value ?? '')

/** Begins a form. What `old` holds stays, as far as it suits the field. */
export function valuesFor(fields: Field[], old: Values = {}): Values {
  const entries = fields.map((field) => {
    const kept = readValue(field, old[field.key])
    const isKept = kept !== undefined && Array.isArray(kept) === isMedia(field) && isOffered(field, kept)
    return [field.key, isKept ? kept : isMedia(field) ? [] : usualOf(field)]
  })
  return Object.fromEntries(entries)
}

/** A single file goes without a list, and none as an empty one. */
function toSend(field: Field, value: unknown) {
  if (!isMedia(field)) return value
  const urls = (value as MediaFile[]).map((file) => (typeof file === 'string' ? file : file.url))
  return field.isList ? urls : (urls[0] ?? [])
}

const isMissing = (value: unknown) =>
  value === undefined || value === '' || (Array.isArray(value) && !value.length)

/** Which value multiplies the price. */
const amounts: Record<string, string> = { per_second: 'duration', per_image: 'count' }
export function costOf({ points, billing_unit }: Model, values: Values): number {
  const amount = Math.trunc(asNumber(values[amounts[billing_unit] ?? '']))
  return roundPoints(points * Math.max(1, amount))
}

export const upstream = defineStudio({
  form: {
    model: null as Model | null,
    /** Of this very model; null until they are there. */
    fields: null as Field[] | null,
    values: {} as Values,
  },
  takes: {
    choice(form, { model }) {
      if (model && model !== form.model?.model_code)
        Object.assign(form, { model: readModel({ model_code: model }), fields: null })
    },
    given(form, { made_by, prompt, params }) {
      const { duration: _length, count: _number, ...values } = parseJson(params)
      const model = readModel({ model_code: made_by })
      Object.assign(form, { model, fields: null, values: { prompt, ...values } })
    },
  },

  job({ model, fields, values }) {
    const missing = fields?.find(({ key, isRequired }) => isRequired && isMissing(values[key]))
    const params = fields?.map((field) => [field.key, toSend(field, values[field.key])])
    return {
      price: model ? costOf(model, values) : undefined,
      checks: [
        !model && '请先选择模型',
        !fields && '参数还没有加载好，请稍候',
        missing && `请填写「${missing.label}」`,
      ],
      request: {
        method: 'Upstream.Submit',
        body: { model_code: model?.model_code, params: JSON.stringify(Object.fromEntries(params ?? [])) },
      },
      failed: '提交失败',
      success: { toast: '已提交，正在生成', ending: 'page' },
      works: { nav: 'works' },
    }
  },
})
export type UpstreamForm = typeof upstream.form
