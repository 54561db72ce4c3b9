/*
 * Checks, sends and reads back one of three text conversions. faultOf says what blocks a
 * Conversion, givenOf shapes the request for its mode, and convertText has the input moderated,
 * asks the service and splits the answer into a main text and named extras. convertText does not
 * call faultOf itself, so the caller has to ask it first.
 */
import { askRecord } from '@/service/askService'
import { apiClient, ApiError } from '@/service/http'
import { asText } from '@/utils/values'

export const modes = [
  { value: 'convert', label: '简繁转换' },
  { value: 'pinyin', label: '汉字转拼音' },
  { value: 'money', label: '金额大写' },
] as const
export const textModes = {
  convert: { title: '文本', placeholder: '粘贴或输入要转换的文本', limit: 1000 },
  pinyin: { title: '文字', placeholder: '输入要转拼音的文字，如 AI创作工具箱', limit: 200 },
}
export const directions = [
  { value: 0, label: '简 → 繁' },
  { value: 1, label: '繁 → 简' },
] as const
export const units = [
  { value: 'rmb', label: '人民币' },
  { value: 'usd', label: '美元' },
] as const

export interface Conversion {
  mode: (typeof modes)[number]['value']
  /** Of the first two modes, which share it. */
  text: string
  dir: 0 | 1
  money: string
  unit: 'rmb' | 'usd'
}

/** Why the service could not convert it. Said before it is paid for. */
export function faultOf({ mode, text, money }: Conversion): string {
  if (mode === 'money') {
    if (!money.trim()) return '请输入金额'
    // Takes 12, 12., 12.5 and .5, but not 1.234, -1 or 1,000. The amount is trimmed here just as
    // in givenOf, so what was checked is what gets sent.
    return /^(\d+\.?\d{0,2}|\.\d{1,2})$/.test(money.trim()) ? '' : '金额只能是数字，最多两位小数'
  }
  const { limit } = textModes[mode]
  if (!text.trim()) return '请先输入内容'
  // The length is that of the untrimmed text, with most emoji counting as two.
  return text.length > limit ? `单次最多 ${limit} 字，请先删减` : ''
}

/** The fields of the answer: the main one first, then those with a name of their own. */
const fields = {
  convert: ['out'],
  pinyin: ['pinyin', ['jianxie', '首字母']],
  money: ['cn', ['fn', '财务大写'], ['en', '英文']],
} satisfies Record<Conversion['mode'], [string, ...[field: string, name: string][]]>

/** What the service is asked. */
export const givenOf = ({ mode, text, dir, money, unit }: Conversion) => ({
  action: mode,
  ...{ convert: { text, dir }, pinyin: { text }, money: { money: money.trim(), unit } }[mode],
})

export async function convertText(conversion: Conversion) {
  const { mode, text, money } = conversion
  await apiClient.preModerationCheck({ prompt: mode === 'money' ? money : text }, 'Minitools.Texttool')
  const answer = await askRecord('Tool.TextTool', givenOf(conversion))
  const [main, ...others] = fields[mode] as [string, ...[string, string][]]
  // Without the main field the whole answer counts as failed, even if an extra is filled.
  if (!asText(answer[main])) throw new ApiError('没有转换结果，请检查输入内容')
  return {
    main: asText(answer[main]),
    others: others
      .map(([field, name]) => ({ name, text: asText(answer[field]) }))
      .filter((other) => other.text),
  }
}
