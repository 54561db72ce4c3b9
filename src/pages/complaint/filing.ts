import type { Query } from '@/shell/pages'

/** What a new complaint is about, as the page before has put it into the address. */
export const topicOf = ({ type = '', name = '', workId = '', model = '', blocked }: Query) => ({
  type,
  name,
  workId,
  model,
  isBlocked: blocked === '1',
})
export type Topic = ReturnType<typeof topicOf>

export interface Filing {
  description: string
  contact: string
  images: string[]
}

/** Somebody whose work was refused only has to say how they can be reached. */
export function firstWords({ type, isBlocked }: Topic): string {
  if (!isBlocked) return ''
  return type === 'content_violation'
    ? '该作品被判定不符合平台规范，申请复核。'
    : '该作品生成异常，申请协助排查。'
}

/** What the user still has to do before the complaint can be sent; an empty text when it is complete. */
export function missingIn(filing: Filing, { isBlocked }: Topic): string {
  const description = filing.description.trim()
  const contact = filing.contact.trim()
  if (!description) return '请填写问题描述'
  if (isBlocked && description.length < 6 && !/复核|申诉/.test(description))
    return '请简单说明情况，便于我们核实'
  if (!contact) return '请填写联系方式'
  return contact.length < 2 ? '请输入有效的联系方式' : ''
}
