/*
 * Follows films from a raw record to what their card shows. Records pass through `readTask` and
 * `normalizeWorkItem`; `filmState` then picks one state, from which both the status text and the
 * percentage derive. The last case feeds successive answers through `withAnswer`, each applied to
 * the work that the one before left behind.
 */
import { expect, it } from 'vitest'
import { withAnswer } from './answers'
import { hotcopyStatusText, percentOf } from './film'
import { normalizeWorkItem } from './readWork'
import { readTask } from './records'
import { needsPolling } from './states'

// The flag sits on the shot, not on the film, so `isBlocked` stays false and `needs_check`
// decides. Only the copied film then turns to blocked; in an all-round one the user can replace
// the shot.
it.each([
  { film: 'an all-round film', model_code: 'hotcopy_work', text: '有镜头失败' },
  { film: 'a copied film', model_code: 'hotcopy', text: '不符合规范' },
])('$film with one blocked shot reads "$text"', ({ model_code, text }) => {
  const record = { id: 1, status: 'success', project_code: 'hotcopy', model_code, film_status: 'needs_check' }
  const film = normalizeWorkItem(readTask({ ...record, shots: [{ status: 'failed', blocked: 1 }] }))
  expect(hotcopyStatusText(film)).toBe(text)
})

// Review is tested before blocking, and `is_blocked` or an output audit of "block" rules it out. A
// bare `blocked` means review unless the film lacks a shot, which `needs_check` tells.
it.each([
  { film: { film_status: 'success' }, text: '视频生成中 · 正在拼接' },
  { film: { film_status: 'success', film_url: 'a.mp4' }, text: '已完成' },
  { film: { film_status: 'success', film_url: 'a.mp4', blocked: true }, text: '人工复核中' },
  { film: { film_status: 'success', blocked: true, is_blocked: 1 }, text: '不符合规范' },
  { film: { film_status: 'needs_check', blocked: true }, text: '不符合规范' },
  { film: { film_status: 'success', audit_status: 'manual_block', blocked: true }, text: '人工复核中' },
  {
    film: { film_status: 'success', audit_status: 'manual_block', output_audit_status: 'block' },
    text: '不符合规范',
  },
  { film: { film_status: 'draft', shots: [{ prompt: '海' }] }, text: '待制作' },
  { film: { film_status: 'draft', shots: [] }, text: '排分镜中' },
])('a film of its own with $film reads "$text"', ({ film, text }) => {
  const record = { id: 1, status: 'success', project_code: 'hotcopy', model_code: 'hotcopy_work', ...film }
  expect(hotcopyStatusText(normalizeWorkItem(readTask(record)))).toBe(text)
})

// Shots are counted once the analysis is over: 3 of 6 gives 50, and a missing total gives 0
// whatever `progress` says. Joining is fixed at 96, and a running analysis shows its own progress.
it.each([
  { film: { film_status: 'pending', shot_total: 6, shot_done: 3 }, percent: 50 },
  { film: { film_status: 'pending' }, percent: 0 },
  { film: { film_status: 'rendering', shot_total: 6, shot_done: 6 }, percent: 96 },
  { film: { status: 'processing', progress: 30 }, percent: 30 },
])('of a copied film with $film $percent % are done', ({ film, percent }) => {
  const record = { status: 'success', progress: 100, project_code: 'hotcopy', model_code: 'hotcopy', ...film }
  expect(percentOf(normalizeWorkItem(readTask(record)))).toBe(percent)
})

it('a series with one finished picture of six is not done', () => {
  const pictures = [{ status: 'success', progress: 100 }, { status: 'processing' }].map(
    (picture, batch_index) =>
      normalizeWorkItem(readTask({ ...picture, request_params: { batch_index, total_count: 5 } })),
  )
  // The series is counted before the first picture's own progress of 100 is looked at; one of six
  // is 16.7, rounded to 17.
  expect(percentOf({ ...pictures[0]!, _groupItems: pictures })).toBe(17)
})

it('a film is followed through its review until it can be played', () => {
  const record = { id: 1, status: 'success', project_code: 'hotcopy', model_code: 'hotcopy_work' }
  let film = normalizeWorkItem(readTask({ ...record, film_status: 'rendering', shot_total: 3 }))
  const review = { audit_status: 'manual_block', blocked: true, film_url: 'a.mp4' }
  // The address that comes with the review must not reach the work yet. The last answer names
  // neither review field, and `withAnswer` overwrites both while a review is on, so leaving them
  // out is what ends it.
  for (const [answer, film_url, goesOn] of [
    [{ film_status: 'success' }, '', true],
    [{ film_status: 'success', ...review }, '', true],
    [{ film_status: 'success', film_url: 'a.mp4' }, 'a.mp4', false],
  ] as const) {
    film = withAnswer(film, { ...answer })
    expect([film.film_url, needsPolling(film)]).toEqual([film_url, goesOn])
  }
  expect(hotcopyStatusText(film)).toBe('已完成')
})
