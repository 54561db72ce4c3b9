/*
 * Checks which page resolveWorkPage picks: a table of works covers its sources from the project
 * code down to the cover file, and a second test guards the order of the fragment table.
 */
import { expect, it } from 'vitest'
import { resolveWorkPage } from '.'
import { projects } from '../projects'
import { modelCodeFragments } from './tables'

// Some rows hold traps: 'KLING ' has to be trimmed and lowered, 'constructor' must not match a
// property that objects inherit, and the type 'Video' finds nothing because types keep their case,
// so a.png decides.
it.each([
  { by: 'project', work: { project_code: 'KLING ', model_code: 'veo' }, page: '/pages/video/kling' },
  {
    by: 'kind of film',
    work: { project_code: 'hotcopy', model_code: 'hotcopy_work' },
    page: '/pages/video/allround',
  },
  { by: 'model', work: { project_code: 'new', model_code: 'sora2' }, page: '/pages/video/sora' },
  { by: 'piece of the model', work: { model_code: 'vendor/nano-banana' }, page: '/pages/image/banana' },
  { by: 'type', work: { project_code: 'constructor', type: 'music' }, page: '/pages/music/index' },
  { by: 'picture', work: { type: 'Video', result_url: 'a.png' }, page: '/pages/image/index' },
  { by: 'video', work: { result_url: 'https://a/b.MP4' }, page: '/pages/video/create' },
  { by: 'signed video', work: { result_url: 'https://a/b.mp4?sign=c' }, page: '/pages/video/create' },
  { by: 'cover', work: { result_url: '', cover_url: 'b.mp3' }, page: '/pages/music/index' },
  { by: 'nothing', work: {}, page: '' },
])('a work is made again on the page of its $by', ({ work, page }) => {
  expect(resolveWorkPage(work)).toBe(page)
})

it('no piece of a model code is hidden behind a more general one', () => {
  // The first fragment contained in a code wins, so a longer fragment listed after a shorter one
  // that it contains could get the other's page. The vendor/ prefix makes the search go through
  // the fragments instead of an exact project code.
  for (const [fragment, key] of modelCodeFragments)
    expect(resolveWorkPage({ model_code: `vendor/${fragment}` }), fragment).toBe(projects[key].page)
})
