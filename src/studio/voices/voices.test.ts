/*
 * Runs small tables of voices through the helpers that name them, colour them and choose which of
 * them are offered. The colours are pinned to exact values, so a change to the hash or to the
 * order of the pairs fails here.
 */
import { expect, it } from 'vitest'
import { serve, success } from '@/service/http/testing'
import { discOf, loadVoices, voiceName } from './voices'

// The split is at the first bracket: "A（B）C" gives "A" and "B）C", and dropping the closing bracket
// leaves "BC". Words in brackets win over a remark.
it.each([
  { voice: { voice_name: '晓晓（温柔女声）' }, main: '晓晓', note: '温柔女声' },
  { voice: { voice_name: 'Tom(English)', remark: '旁白' }, main: 'Tom', note: 'English' },
  { voice: { voice_name: 'A（B）C' }, main: 'A', note: 'BC' },
  { voice: { name: 7 as unknown as string }, main: '7', note: '' },
  { voice: { name: '小雅', remark: '温柔' }, main: '小雅', note: '温柔' },
  { voice: {}, main: '', note: '' },
])('$voice is $main with the note "$note"', ({ voice, main, note }) => {
  expect(voiceName(voice)).toEqual({ main, note })
})

// "a" has the character code 97, and 97 % 12 is 1, so it gets the second pair. Without an id the
// hash stays 0, which is the first.
it.each([
  ['longxiaochun_v2', '#4facfe'],
  ['longshuo_v2', '#667eea'],
  ['a', '#f093fb'],
  [undefined, '#667eea'],
])('the voice %s has the colour %s on every page', (voice_id, colour) => {
  expect(discOf({ voice_id }).ground).toContain(colour)
})

it.each([
  { type: 'public' as const, named: ['晓晓'] },
  { type: 'my' as const, named: ['晓晓', '我的录音'] },
])('of the $type voices, those that nothing can be ordered with are left out', async ({ type, named }) => {
  // The row with nothing but a name is dropped for both types; the one with only an id stays among
  // the user's own.
  const list = [null, { name: '无' }, { voice_id: 'a', name: '晓晓' }, { id: 3, name: '我的录音' }]
  serve(success({ list }))
  expect((await loadVoices(type)).map(({ name }) => name)).toEqual(named)
})
