/*
 * Checks how song records are read, shown, priced, ordered again and dated. The records pass
 * through readTask and normalizeWorkItem, as they do in loadSongs, so the cases cover that path
 * together with the small functions of songs.ts. Cases that load something first set the service's
 * reply with serve.
 */
import { describe, expect, it } from 'vitest'
import { refuse, serve, success } from '@/service/http/testing'
import { withAnswer } from '@/works/answers'
import { normalizeWorkItem } from '@/works/readWork'
import { readTask, type WorkItem } from '@/works/records'
import { ageText } from '@/utils/age'
import { timeOf } from '@/utils/time'
import { canBeMadeAgain, isPlayable, loadSongPrice, loadSongs, orderOf, songState } from './songs'

/**
 * The given fields come last, so a case can replace the defaults, the status among them.
 */
const song = (fields: object): WorkItem =>
  normalizeWorkItem(readTask({ id: 1, project_code: 'music', status: 'processing', ...fields }))
const audio_url = '/uploads/1.mp3'

describe('the service tells that a song', () => {
  it.each([
    { as: { status: 3 }, state: '已完成' },
    { as: { status: '3' }, state: '已完成' },
    { as: { state: 'succeeded' }, state: '已完成' },
    { as: { status: 'completed' }, state: '已完成' },
    { as: { status: 4 }, state: '失败' },
    { as: { status: '4' }, state: '失败' },
    { as: { status: 1, state: 'failed' }, state: '失败' },
    { as: { status: 2 }, state: '生成中' },
    { as: { state: 'running' }, state: '生成中' },
  ])('is $state by $as, on its own or one level deeper', ({ as, state }) => {
    // The maker's own payload is no deeper level.
    const answer = { ...as, audio_url, data: { status: 'other' } }
    // The same answer is read bare and inside a data wrapper. Its own data.status of "other" must
    // not win over the outer status in either shape.
    expect(songState(withAnswer(song({}), answer))).toBe(state)
    expect(songState(withAnswer(song({}), { ret: 200, data: answer }))).toBe(state)
  })

  // A finished status without audio_url still reads as being made, both in a single answer and in
  // a list. The total arrives as the text "1" and must come out as the number 1.
  it('is waited for until its sound is there', async () => {
    expect(songState(withAnswer(song({}), { status: 3 }))).toBe('生成中')
    serve(success({ list: [{ id: 1, status: 'completed' }], total: '1' }))
    const { list, total } = await loadSongs(1, 20)
    expect([songState(list[0]!), total]).toEqual(['生成中', 1])
  })
})

// Blocking hides the sound in both blocked cases, but only manual_block also forbids another
// order, because canBeMadeAgain looks at audit_status and not at is_blocked.
it.each([
  { of: { status: 'completed', audio_url }, state: '已完成', plays: true, again: true },
  { of: { status: 'completed', audio_url, is_blocked: '1' }, state: '已拦截', plays: false, again: true },
  {
    of: { status: 'completed', audio_url, audit_status: 'manual_block' },
    state: '已拦截',
    plays: false,
    again: false,
  },
  { of: { status: 'failed' }, state: '失败', plays: false, again: false },
])('$of reads "$state"', ({ of, state, plays, again }) => {
  const one = song(of)
  expect([songState(one), isPlayable(one), canBeMadeAgain(one)]).toEqual([state, plays, again])
})

// A price of 0 falls back to 50 points, while a refused request gives undefined, so that the
// caller can tell an unknown price from a known one.
it.each([
  { answer: success({ config: { suno_music: { action: { generate: '12.5' } } } }), price: 12.5 },
  { answer: success({ config: { suno_music: { action: { generate: 0 } } } }), price: 50 },
  { answer: refuse(500, '服务器错误'), price: undefined },
])('a song costs $price today', async ({ answer, price }) => {
  serve(answer)
  expect(await loadSongPrice()).toBe(price)
})

// The duration is dropped, negative_tags is filled with an empty text, and gender stays out
// because the song has none.
it('a song is ordered again with what it was made of, and nothing else', () => {
  const fields = {
    title: '晚风',
    prompt: '海边',
    tags: '民谣',
    model: 'v4',
    custom_mode: 1,
    make_instrumental: 0,
  }
  expect(orderOf(song({ ...fields, duration: 12 }))).toEqual({ ...fields, negative_tags: '' })
})

it.each([
  { seconds: -5, age: '刚刚' },
  { seconds: 59, age: '刚刚' },
  { seconds: 61 * 60, age: '1小时前' },
  { seconds: 25 * 3600, age: '3月4日' },
])('$seconds seconds ago reads "$age"', ({ seconds, age }) => {
  // A fixed noon keeps the cases steady: 25 hours earlier is 11:00 on the day before, which reads
  // as a date, and -5 seconds lies in the future yet reads as just now.
  const now = timeOf('2026-03-05 12:00:00')
  expect(ageText(now - seconds * 1000, now)).toBe(age)
})
