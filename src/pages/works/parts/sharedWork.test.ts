/*
 * Checks what a link to a shared work says, which model names its page shows and how a missing
 * note is told from a failing service. The first two work on records read in place, the third on
 * answers served to `loadSharedWork`. A last test covers the shortening of error reports.
 */
import { expect, it } from 'vitest'
import { refuse, serve, success } from '@/service/http/testing'
import { lastWords } from '@/works/failures'
import { normalizeWorkItem } from '@/works/readWork'
import { readTask } from '@/works/records'
import { ownWorkModel, sharedWorkModel } from './modelNames'
import { loadSharedWork, sharedQuery, WorkGone } from './sharedWork'

const workOf = (record: object) => normalizeWorkItem(readTask({ id: 12, status: 'success', ...record }))

it.each([
  ['mix', {}, 'id=12&type=comic'],
  ['', { project_code: 'drama' }, 'id=12&type=drama'],
  ['music', { result_url: '/c.mp3' }, 'id=12&type=music'],
  ['product_note', { model_code: 'product_note' }, 'id=12&type=product_note'],
  ['', { result_url: '/c.mp4' }, 'id=12'],
])('a link of the kind "%s" is passed on as the right kind', (type, record, query) => {
  // The first matching kind wins, and "mix" is passed on as "comic". A note is known by its record
  // and not by the type in the link; a plain video matches nothing and gets no type.
  expect(sharedQuery(workOf(record), type)).toBe(query)
})

it.each([
  { model_name: '', model_code: 'kling-v9', own: '', shared: '可灵Kling' },
  { model_name: 'Kling', model_code: 'kling-v2-6', own: 'Kling', shared: '可灵 2.6' },
  { model_name: ' ', model_code: 'happyhorse', own: '', shared: 'happyhorse' },
  { model_name: '', model_code: 'niwaai_vpro', own: '', shared: 'AI数字人Pro' },
  { model_name: '', model_code: 'wan9-t2v', type: 'video', own: '', shared: '视频作品' },
])('names the model $model_code', ({ own, shared, ...record }) => {
  // "kling-v9" is unknown as a whole, so the shared name comes from its family "kling". "Kling"
  // has no Chinese characters, so the shared page goes by the code instead. For "wan9-t2v" neither
  // code nor family is known, and the label follows the type "video".
  expect([ownWorkModel(workOf(record)), sharedWorkModel(workOf(record))]).toEqual([own, shared])
})

it.each([
  { answer: refuse(404, '笔记不存在'), gone: true },
  { answer: refuse(500, '该笔记已删除'), gone: true },
  { answer: success(), gone: true },
  { answer: refuse(500, '系统繁忙'), gone: false },
])('a link to a note that is gone: $gone, after $answer.data', async ({ answer, gone }) => {
  // A note counts as gone by a 404, by the words of a 500 or by a success without data; a busy
  // service keeps its own error.
  serve(answer)
  const failure = await loadSharedWork('7', 'product_note').catch((error: unknown) => error)
  expect(failure instanceof WorkGone).toBe(gone)
})

it('shortens a report that nobody foresaw to its end, but never a sentence for the user', () => {
  // The line break at the end does not count as a last line, and the Chinese text stays whole
  // although it has two lines.
  expect(lastWords('Traceback:\n  at run\nstrange end\n')).toBe('strange end')
  expect(lastWords('第一行\n第二行')).toBe('第一行\n第二行')
})
