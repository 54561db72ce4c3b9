/*
 * Runs works of many kinds through the table in `kinds` and checks what comes out: which method
 * asks about a work, deletes it and shares it, and how long it should take. The middle tests feed
 * answers to `withAnswer`, which turns them into the next state of the work, and `needsPolling`
 * then tells whether to go on asking. They share no state: each test builds its own works, and
 * where several answers follow each other, the work from one step goes into the next.
 */
import { describe, expect, it } from 'vitest'
import { withAnswer } from './answers'
import { deletionOf, queryOf, secondsExpected, shareQueryOf } from './kinds'
import { normalizeWorkItem } from './readWork'
import { readTask, type WorkItem } from './records'
import { needsPolling } from './states'

/**
 * Given fields come last, so a row can replace the id, the task id or the status. The table calls
 * `startsWith` on both codes, so a row that names just one of them still needs text in the other.
 */
const work = (fields: object): WorkItem =>
  normalizeWorkItem(readTask({ id: 7, task_id: 't7', status: 'processing', ...fields }))

describe('each kind is asked about, deleted and shared in its own way', () => {
  // Columns: project code, further fields, query, deletion, share query. The first fitting kind
  // wins, so the two avatars with a `model_code` check that their narrower kinds stand before the
  // general one. `Video.DeleteHistory` and a bare `id=7` are the defaults of kinds that bring no
  // rule of their own; music gets its `&type=music` from the default, too.
  it.each([
    ['product_note', {}, 'Tenant.productNoteDetail', 'Tenant.productNoteDelete', 'id=7&type=product_note'],
    ['music', {}, 'App.Music.query', 'Music.delete', 'id=7&type=music'],
    ['hotcopy', {}, 'Generate.QueryHotcopyTask', 'Video.DeleteHistory', 'id=7'],
    ['remove_subtitle', {}, 'Generate.QueryRemoveSubtitleTask', 'Video.DeleteHistory', 'id=7'],
    ['remove_image_subtitle', {}, 'Generate.QueryRemoveImageSubtitleTask', 'Video.DeleteHistory', 'id=7'],
    ['animateanyone', {}, 'DigitalHuman.queryAnimateAnyone', 'Video.DeleteHistory', 'id=7'],
    ['video_edit', {}, 'VideoEdit.queryTask', 'Video.DeleteHistory', 'id=7'],
    ['pixverse_r2v', {}, 'Pixverse.QueryTask', 'Video.DeleteHistory', 'id=7'],
    ['video_sales', {}, 'VideoSales.queryImage', 'Video.DeleteHistory', 'id=7'],
    ['comic', {}, 'AiComic.Query', 'AiComic.Delete', 'id=t7&type=comic'],
    [
      'digital_human',
      { model_code: 'niwaai_xpro' },
      'DigitalHuman.queryProNiwaaiStatus',
      'Video.DeleteHistory',
      'id=7',
    ],
    [
      'video_digital_human',
      { model_code: 'aliyun_videoretalk', audio_url: '/uploads/a.mp3' },
      'DigitalHuman.queryVideoRetalk',
      'Video.DeleteHistory',
      'id=7',
    ],
    ['liveportrait', {}, 'DigitalHuman.queryLivePortrait', 'Video.DeleteHistory', 'id=7'],
    ['drama', {}, 'AiDrama.QueryComposite', 'AiDrama.DeleteTask', 'id=t7&type=drama'],
    ['jimeng', {}, 'Video.Query', 'Video.DeleteHistory', 'id=7'],
  ])('%s', (project_code, fields, query, deletion, share) => {
    const one = work({ project_code, ...fields })
    expect([queryOf(one).method, deletionOf(one).method, shareQueryOf(one)]).toEqual([query, deletion, share])
  })

  it('asks about a comic by its number', () => {
    // `comic_12` loses its prefix and is parsed to 12. An id without a number in front, such as
    // `t7`, parses to NaN and is sent unchanged.
    expect(queryOf(work({ project_code: 'comic', task_id: 'comic_12' })).params).toEqual({ task_id: 12 })
  })
})

describe('an answer about a running work', () => {
  // Without `http` in front it counts as lying on our storage, which the kind of `jimeng` demands
  // before a success counts.
  const stored = '/uploads/result.mp4'
  // Each kind wraps and words its answer differently: the record may lie under `data`, the result
  // in `video_url`, `image_url` or `audio_url`, and the state may be a number. For `video_edit`, 2
  // is the place of `done` in its `numbers`, counted from 0. Whatever the field was, the address
  // must end up in `result_url`.
  it.each([
    [
      'a dance video is done',
      'animateanyone',
      { data: { status: 'SUCCEEDED', video_url: stored } },
      'success',
    ],
    ['subtitles are removed', 'remove_subtitle', { status: 'completed', video_url: stored }, 'success'],
    ['an edit is done', 'video_edit', { status: 2, result_url: stored }, 'success'],
    ['a comic is done', 'comic', { status: 'completed', result_url: stored }, 'success'],
    ['an analysis is done', 'hotcopy', { status: 'success', result_url: stored }, 'success'],
    ['a note has its picture', 'product_note', { status: 'success', image_url: stored }, 'success'],
    ['a video lies on our storage', 'jimeng', { status: 'succeeded', result_url: stored }, 'success'],
    [
      'a song has its sound',
      'music',
      { ret: 200, data: { status: 'complete', audio_url: stored } },
      'success',
    ],
  ])('%s', (_, project_code, answer, status) => {
    expect(withAnswer(work({ project_code }), answer)).toMatchObject({ status, result_url: stored })
  })

  // Two of these answers report a success that fails the kind's `isComplete`: the address is
  // foreign, or there is no sound. They stop at 98. The number 5 lies beyond the four states of
  // `video_edit`, so the work goes on with the answer's own progress, 40.
  it.each([
    [
      'a video still lies with its maker',
      'jimeng',
      { status: 'success', result_url: 'https://x.test/1.mp4' },
      98,
    ],
    ['a video is being copied', 'jimeng', { status: 'downloading' }, 95],
    ['a song has no sound yet', 'music', { status: 'success' }, 98],
    ['an edit uses an unknown word', 'video_edit', { status: 5, progress: 40 }, 40],
  ])('is no result yet when %s', (_, project_code, answer, progress) => {
    const next = withAnswer(work({ project_code }), answer)
    expect(next).toMatchObject({ status: 'processing', progress })
    // If this were false, nobody would ask again and the work would stay unfinished on the screen.
    expect(needsPolling(next)).toBe(true)
  })

  it('counts the shots of a film that is made again from the first one', () => {
    // The stored 2 of 2 come from the earlier run. The answer brings shots but no `shot_done`, so
    // the count has to follow from the shots: none of the two is done, which gives 0.
    const film = work({ project_code: 'hotcopy', film_status: 'pending', shot_total: 2, shot_done: 2 })
    const shots = [{ status: 'pending' }, { status: 'pending' }]
    expect(withAnswer(film, { shots })).toMatchObject({ shot_total: 2, shot_done: 0 })
  })

  it('keeps a failure and its reason', () => {
    const answer = { status: 'error', error: '图片太小' }
    const failed = withAnswer(work({ project_code: 'remove_image_subtitle' }), answer)
    expect(failed).toMatchObject({ status: 'failed', error_msg: '图片太小' })
    // A failure is final: a late answer that says `running` must not bring the work back.
    expect(withAnswer(failed, { status: 'running' }).status).toBe('failed')
  })
})

it('follows an avatar until its subtitles are in the picture', () => {
  const plain = work({
    project_code: 'digital_human_pro',
    status: 'success',
    subtitle_status: 'asr',
    result_url: '/uploads/plain.mp4',
  })
  // The status is already `success`, but the subtitles are still in the making, and that alone
  // keeps the polling going.
  expect(needsPolling(plain)).toBe(true)
  // An unknown word for the subtitles must neither end the work nor take away the plain video,
  // which can be watched meanwhile.
  const running = withAnswer(plain, { data: { status: 'SUCCEEDED', subtitle_status: 'a new word' } })
  expect(running.result_url).toBe('/uploads/plain.mp4')
  // This answer has no `status` at all; the subtitles' state and the new address are enough to
  // finish.
  const done = withAnswer(running, { data: { subtitle_status: 'success', result_url: '/uploads/text.mp4' } })
  expect(done.result_url).toBe('/uploads/text.mp4')
  expect(needsPolling(done)).toBe(false)
})

// The first row is 180 for the avatar plus 120 for pending subtitles. Kinds without `seconds` go
// by patterns over project code, space, model code: `wan2.6-t2v` is found by the space before
// `wan`, and `grok` fits no pattern and gets the default 120.
it.each([
  [{ project_code: 'digital_human_pro', subtitle_status: 'pending' }, 300],
  [{ project_code: 'digital_human_pro', model_code: 'niwaai_xpro' }, 480],
  [{ project_code: 'comic', mode: 'mix' }, 180],
  [{ project_code: 'jimeng' }, 60],
  [{ model_code: 'kling-v3' }, 180],
  [{ model_code: 'nano-banana' }, 50],
  [{ project_code: 'wanxiang_image' }, 30],
  [{ model_code: 'wan2.6-t2v' }, 180],
  [{ project_code: 'grok' }, 120],
])('%j takes %i seconds', (fields, seconds) => {
  expect(secondsExpected(work(fields))).toBe(seconds)
})
