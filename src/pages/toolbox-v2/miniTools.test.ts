/*
 * Checks that a search reads name, description and category as one text, but neither the key nor
 * the tip.
 */
import { expect, it } from 'vitest'
import { findMiniTools } from './miniTools'

it.each([
  { text: ' 二维码 ', found: ['二维码生成'] },
  { text: 'hEx', found: ['颜色转换'] },
  { text: '互转 文本', found: ['时间戳转换', '进制转换'] },
  { text: 'qrcode', found: [] },
  { text: '免费', found: [] },
])('"$text" finds $found', ({ text, found }) => {
  expect(findMiniTools(text).map(({ name }) => name)).toEqual(found)
})
