/*
 * Checks that the state of a film and the clips it shows go together: once a film is in review or
 * blocked, the addresses of its single shots are emptied too. Each case changes a few fields of a
 * finished film and is read for both kinds of work.
 */
import { expect, it, vi } from 'vitest'
import { filmState } from '@/works/film'
import { askFilm } from './filmWork'

const answers: Record<string, object> = {}
// The answers are looked up at the time of the call, so each case can fill them in later.
vi.mock('@/service/askService', () => ({ askRecord: async (method: string) => answers[method] }))

it.each([
  { when: 'the film is finished', film: {}, state: 'done', clips: ['a.mp4', ''] },
  {
    when: 'somebody looks at it first',
    film: { audit_status: 'manual_block' },
    state: 'review',
    clips: ['', ''],
  },
  { when: 'it is only said to be withheld', film: { blocked: true }, state: 'review', clips: ['', ''] },
  { when: 'it was refused', film: { output_audit_status: 'block' }, state: 'blocked', clips: ['', ''] },
  {
    when: 'it is withheld for good',
    film: { blocked: true, is_blocked: '1' },
    state: 'blocked',
    clips: ['', ''],
  },
])('is $state and shows the clips $clips when $when', async ({ film, state, clips }) => {
  const shots = [{ shot_no: 1, status: 'success', video_url: 'a.mp4' }, { shot_no: 2 }]
  // A `film_status` other than empty or draft makes `askFilm` send the second query, whose fields
  // go before those of the task.
  answers['Generate.QueryHotcopyTask'] = { status: 'success', film_status: 'success' }
  answers['Generate.QueryHotcopyFilm'] = { film_status: 'success', result_url: 'film.mp4', shots, ...film }
  for (const kind of ['hotcopy', 'hotcopy_work'] as const) {
    const work = await askFilm('t1', kind)
    expect(work.results.map(({ video_url }) => video_url)).toEqual(clips)
    expect(filmState(work)).toBe(state)
  }
})
