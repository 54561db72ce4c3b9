/*
 * Checks how the histories of a simulated service become the works of a view. Most tests hand
 * records to histories, load a view by its name and compare the works that come back; a method
 * without records answers with an empty list. The others call toSeries or viewOf directly, or let
 * single methods refuse to see which failures loadWorks passes on and which it only reports.
 */
import { describe, expect, it } from 'vitest'
import { refuse, sentRequests, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { isBlocked } from '@/works/failures'
import { normalizeWorkItem } from '@/works/readWork'
import { paramsOf, readTask } from '@/works/records'
import { noteRefusedPicture } from '@/works/series'
import { workTitle } from '@/works/titles'
import { troubleOf } from '../parts/buttons'
import { readSeries } from '../kinds/series'
import { loadWorks, toSeries } from './sources'
import { viewOf } from './tabs'

/** The service's histories by method. */
const histories = (lists: Record<string, object[]>) =>
  serve((method) => success({ list: lists[method.replace(/^App\./, '')] ?? [] }))
const load = async (name: string) => (await loadWorks(viewOf(name))).works

it('shows all videos with the newest comics, and leaves other kinds to their own tabs', async () => {
  // Record 2 is left out for its project and record 4 for its model. Record 1 has its time in
  // seconds, a moment in 2023, and so comes last. Video 3 and comic 3 share a number, which is why
  // the comic is expected as "comic_3".
  histories({
    'Video.History': [
      { id: 3, status: 'success', project_code: 'jimeng', created_at: '2026-05-03 09:00:00' },
      { id: 2, status: 'success', project_code: 'drama', created_at: '2026-05-02 09:00:00' },
      { id: 4, status: 'success', model_code: 'remove_watermark', created_at: '2026-05-02 09:00:00' },
      { id: 1, status: 'success', project_code: 'grok', created_at: 1_700_000_000 },
    ],
    'AiComic.History': [{ task_id: 3, status: 'created', created_at: '2026-05-02 10:00:00' }],
  })
  expect((await load('works')).map(({ id, status }) => [id, status])).toEqual([
    [3, 'success'],
    ['comic_3', 'pending'],
    [1, 'success'],
  ])
})

it('shows a series as one work, beside a note with the number of a picture', async () => {
  // The order's parameters come as JSON text here, while other tests send an object. The prompt
  // holds both the title of the series, "三个月", and the name of the stage.
  const stage = (id: number, batch_index: number, status: string) => ({
    id,
    status,
    project_code: 'slim_process',
    result_url: status === 'success' ? `/uploads/${id}.webp` : null,
    request_params: JSON.stringify({ group_id: 'g', batch_index, prompt: '三个月，当前阶段：开始。' }),
  })
  // Record 7 has no project and gets onto the tab by its model alone. Record 8 has a fitting model
  // too, but its project "article" keeps it out. The note is also number 7, so equal keys would
  // make one of the two vanish when loadWorks merges overlapping histories.
  histories({
    'Video.History': [
      stage(5, 2, 'processing'),
      stage(6, 1, 'success'),
      { id: 7, status: 'success', model_code: 'seedream-9', created_at: '2026-05-03 09:00:00' },
      { id: 8, status: 'success', project_code: 'article', model_code: 'seedream-4.0' },
    ],
    'Tenant.productNoteHistory': [{ id: 7, status: 'pending', created_at: '2026-05-03 08:00:00' }],
  })
  const [picture, note, series, ...rest] = await load('image')
  expect(rest).toEqual([])
  expect(picture!.key).not.toBe(note!.key)
  expect(workTitle(note!)).toBe('AI笔记生成中...')
  expect(workTitle(series!)).toBe('三个月')
  // One stage is still processing, so the whole is pending, yet it already shows the picture of
  // the finished stage 6.
  expect(series).toMatchObject({ status: 'pending', result_url: '/uploads/6.webp' })
  // The service sent 5 before 6; batch_index 1 and 2 put them the other way round.
  expect(series!._groupItems!.map(({ id }) => id)).toEqual([6, 5])
})

it('tells why a picture of a series was refused, until it is made after all', async () => {
  const order = (batch_index: number, prompt: string) => ({
    group_id: 'g',
    batch_index,
    prompt,
    total_count: 2,
  })
  const picture = (id: number, batch_index: number) => ({
    id,
    status: 'success',
    project_code: 'slim_process',
    result_url: `/uploads/${id}.webp`,
    request_params: JSON.stringify(order(batch_index, '')),
  })
  useUserStore().setToken('anna')
  noteRefusedPicture(order(1, '当前阶段：一个月。'), '该内容不符合平台规则')
  // The history lacks the picture with batch_index 1. What is known of it comes from
  // noteRefusedPicture, including the name "一个月", because the prompts of the delivered pictures
  // are empty.
  histories({ 'Video.History': [picture(1, 0), picture(2, 99)] })
  const [series] = await load('image')
  expect(troubleOf(series!)?.tag).toBe('1 张失败')
  expect(readSeries(series!._groupItems!).queue).toEqual([
    { name: '一个月', state: '失败', reason: '该内容不符合平台规则' },
  ])

  // Now the history has a successful picture with batch_index 1, and the refusal noted above must
  // no longer count.
  histories({ 'Video.History': [picture(1, 0), picture(3, 1), picture(2, 99)] })
  expect(troubleOf((await load('image'))[0]!)).toBeUndefined()
})

it('shows a series by its finished stages when the first one is blocked', () => {
  // Neither stage has a batch_index, so sorting leaves them as they are, the blocked one first.
  // Taking simply the first stage as the lead would make the whole series look blocked.
  const stages = [{ is_blocked: 1 }, { result_url: '/uploads/2.webp' }].map((fields, id) =>
    normalizeWorkItem(readTask({ id, status: 'success', project_code: 'slim_process', ...fields })),
  )
  const series = toSeries(stages, 'series')
  expect(isBlocked(series)).toBe(false)
  expect(series.result_url).toBe('/uploads/2.webp')
})

it('asks for the works of every digital human, each shown once', async () => {
  // The same record answers the request for each project. Merging by key must leave one of them.
  histories({ 'Video.History': [{ id: 9, status: 'success', project_code: 'avatar_digital_human' }] })
  expect(await load('digital_human')).toHaveLength(1)
  const projects = sentRequests().map(({ url }) => new URL(url).searchParams.get('project'))
  expect(projects).toEqual(expect.arrayContaining(['video_digital_human', 'animateanyone_video']))
})

it('knows the numbers that stand for the states of an edit', async () => {
  // The default view leaves video_edit out. Naming it as a kind asks for its own history, which
  // has no such filter.
  histories({
    'Video.History': [0, 2, 3].map((status) => ({ id: status, status, project_code: 'video_edit' })),
  })
  expect((await load('video_edit')).map(({ status }) => status)).toEqual(['processing', 'success', 'failed'])
})

it('withholds a blocked drama and tells why', async () => {
  // The composite does have a result, so the test proves that its address is emptied and not just
  // absent.
  histories({
    'AiDrama.GetList': [{ id: 1, output_audit_status: 'block', composite: { result_url: '/uploads/1.mp4' } }],
  })
  const [drama] = await load('drama')
  expect(drama).toMatchObject({
    status: 'failed',
    result_url: '',
    error_msg: '该内容不符合平台规则，已被拦截',
  })
})

it.each([
  [{ status: 'script_generated' }, 'draft'],
  [{ composite: { status: 'rendering' } }, 'processing'],
  [{ status: 'completed', composite: { status: 'success' } }, 'success'],
  [{}, 'processing'],
])('a drama with %j has the state "%s"', async (fields, status) => {
  // The last row sends no state at all, which must read as work in progress and not as a failure.
  histories({ 'AiDrama.GetList': [{ id: 1, ...fields }] })
  expect((await load('drama'))[0]!.status).toBe(status)
})

it.each([
  ['music', 'App.Music.getHistory', { prompt: '木吉他' }, { prompt: '木吉他' }],
  ['product_note', 'Tenant.productNoteHistory', { content: '护肤精华' }, { content: '护肤精华' }],
])('%s can be made again from what was typed', async (name, method, record, params) => {
  // The histories are looked up without "App.", so the prefix has to go from the key as well.
  histories({ [method.replace('App.', '')]: [{ id: 1, status: 'success', ...record }] })
  expect(paramsOf((await load(name))[0]!)).toEqual(params)
})

describe('when a part of the service does not answer', () => {
  it('does not take the newest comics for all videos', async () => {
    // Comics are marked isExtra in this view. Their success must not hide that the only needed
    // history was refused.
    serve((method) =>
      method.includes('AiComic') ? success({ list: [{ task_id: 1 }] }) : refuse(500, '繁忙'),
    )
    await expect(loadWorks(viewOf('works'))).rejects.toThrow('繁忙')
  })
  it('lists what there is and says that something is missing', async () => {
    // Both histories are needed here, but one brought a work. So loadWorks resolves and sets isBad
    // instead of throwing.
    serve((method) =>
      method.includes('productNote')
        ? refuse(500, '繁忙')
        : success({ list: [{ id: 1, project_code: 'tryon' }] }),
    )
    expect(await loadWorks(viewOf('image'))).toMatchObject({ works: [{ id: 1 }], isBad: true })
  })
  it('fails when a refusal comes within a successful reply', async () => {
    // The request itself succeeds and the refusal stands in its data. It has to reach loadWorks as
    // a rejection all the same.
    serve(success({ ret: 500, msg: '繁忙' }))
    await expect(loadWorks(viewOf('works'))).rejects.toThrow('繁忙')
  })
})

// The name of a main tab gives that tab with an empty kind. Other names stay as the kind, and the
// project list decides the tab, with "works" where it offers none.
it.each([
  ['seedream_image', { nav: 'image', kind: 'seedream_image' }],
  ['remove_image_subtitle', { nav: 'image', kind: 'remove_image_subtitle' }],
  ['video_digital_human', { nav: 'digital_human', kind: 'video_digital_human' }],
  ['works', { nav: 'works', kind: '' }],
  ['music', { nav: 'music', kind: '' }],
  ['jimeng', { nav: 'works', kind: 'jimeng' }],
])('another page that names "%s" finds its works', (name, view) => {
  expect(viewOf(name)).toEqual(view)
})
