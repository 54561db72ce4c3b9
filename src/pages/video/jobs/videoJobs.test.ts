/*
 * Checks the texts that the video histories show for a record. Each case serves a raw answer and
 * reads it back through `loadVideos` or `loadEdits`, so the normalizing of states and parameters
 * is tested along with the labels.
 */
import { expect, it } from 'vitest'
import { serve, success } from '@/service/http/testing'
import { editLabel, editName, loadEdits, loadVideos, videoLabel, wishOf } from './videoJobs'

it.each([
  { status: 'success', project_code: 'grok', label: '已完成' },
  { status: 'processing', project_code: 'grok', label: '生成中' },
  { status: 1, project_code: 'video_edit', label: '生成中' },
  { status: 'running', project_code: 'pixverse_upscale', label: '生成中' },
  { status: 'failed', project_code: 'grok', label: '失败' },
])('a job of $project_code with the state "$status" reads "$label"', async ({ label, ...record }) => {
  serve(success([record]))
  const { list } = await loadVideos(1, 10)
  expect(videoLabel(list[0]!)).toBe(label)
})

// Only 0 may read as waiting. A state of null must not slip in there, although `Number(null)` is
// 0; it reads as running, as does the unknown 9.
it.each([
  { status: 0, label: '待处理' },
  { status: '1', label: '处理中' },
  { status: 2, label: '已完成' },
  { status: 3, label: '失败' },
  { status: 9, label: '处理中' },
  { status: null, label: '处理中' },
])('an edit with the state $status reads "$label"', async ({ status, label }) => {
  serve(success({ list: [{ status }] }))
  const { list } = await loadEdits(1, 20)
  expect(editLabel(list[0]!)).toBe(label)
})

// The parameters come as an object or as JSON text. An empty prompt gives way to the next field,
// and broken JSON yields an empty wish instead of an error.
it.each([
  { request_params: { prompt: '', content: '海边的猫' }, wish: '海边的猫' },
  { request_params: '{"video_url":"https://a.b"}', wish: 'https://a.b' },
  { request_params: '{"prompt":', wish: '' },
])('the wish in $request_params is "$wish"', async ({ wish, ...record }) => {
  serve(success({ list: [record] }))
  const { list } = await loadVideos(1, 10)
  expect(wishOf(list[0]!)).toBe(wish)
})

it('an edit that has no name of its own shows its code', () => {
  expect(['ai_bgm', 'ai_speed', ''].map(editName)).toEqual(['AI背景音乐', 'ai_speed', '未知'])
})
