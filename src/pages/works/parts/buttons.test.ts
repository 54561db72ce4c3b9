/*
 * Checks the trouble and the buttons that films and failed works get. The raw records pass through
 * `readTask` and `normalizeWorkItem` first, so the tests cover the reading of the fields together
 * with the choice made from them.
 */
import { expect, it } from 'vitest'
import { normalizeWorkItem } from '@/works/readWork'
import { readTask } from '@/works/records'
import { cardButton, previewButtons, troubleOf } from './buttons'

/**
 * A finished breakdown of three shots by default. The fields are spread last, so a case can
 * replace the status or the number of shots.
 */
const film = (fields: object) =>
  normalizeWorkItem(readTask({ id: 1, status: 'success', project_code: 'hotcopy', shot_total: 3, ...fields }))

it.each([
  { model_code: 'hotcopy', tag: '成片失败' },
  { model_code: 'hotcopy_work', tag: '生成失败' },
])('a failed film of $model_code tells on its card what became of its points', ({ model_code, tag }) => {
  // The work itself keeps the status "success" here; only its film has failed.
  const work = film({ model_code, film_status: 'failed' })
  expect(troubleOf(work)).toMatchObject({ tag, reason: '成片生成失败，积分已退回' })
  expect(cardButton(work)?.text).toBe('重新生成')
})

it.each([{ model_code: 'hotcopy' }, { model_code: 'hotcopy_work' }])(
  'a $model_code that got no storyboard is begun again from its card',
  ({ model_code }) =>
    expect(cardButton(film({ model_code, status: 'failed', shot_total: 0 }))?.text).toBe('重新生成'),
)

it.each([
  { film_status: 'draft', film_url: '', texts: ['进入制作台'] },
  { film_status: 'success', film_url: 'a.mp4', texts: ['进入制作台', '分享'] },
])('a film can be shared once it is there: "$film_status"', ({ texts, ...fields }) => {
  // Sharing joins the workbench button only when the film counts as done, so the draft has one
  // button.
  const buttons = previewButtons(film({ model_code: 'hotcopy_work', ...fields }))
  expect(buttons.map(({ text }) => text)).toEqual(texts)
})

it.each([
  { error_msg: '', texts: ['重新生成', '问题反馈'] },
  { error_msg: 'E-4711', texts: ['重新生成', '问题反馈', '复制错误'] },
])('a failed work can be made again where it is read, also after "$error_msg"', ({ error_msg, texts }) => {
  // Only the code "E-4711" adds the button to copy the error; an empty message has nothing to
  // copy.
  const work = normalizeWorkItem(readTask({ id: 1, status: 'failed', project_code: 'banana', error_msg }))
  expect(cardButton(work)?.text).toBe(texts[0])
  expect(previewButtons(work).map(({ text }) => text)).toEqual(texts)
})
