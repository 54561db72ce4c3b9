/*
 * Checks which samples are kept for a kind, and which file each one yields.
 */
import { expect, it } from 'vitest'
import { serve, success } from '@/service/http/testing'
import { loadExamples } from './templateExamples'

/**
 * Its `video_url` names another file, which must not win over `file_url`.
 */
const image = { type: 'image', file_url: '/uploads/a.webp', video_url: '/uploads/other.mp4' }
const video = { type: 'video', url: '/uploads/b', image_url: '/uploads/b.webp' }
/**
 * Called an image, but the file is a clip, so it belongs to the videos.
 */
const wrongType = { type: 'image', file_url: '/uploads/c.mp4?v=1' }

it.each([
  { kind: 'image' as const, files: ['/uploads/a.webp'] },
  { kind: 'video' as const, files: ['/uploads/b', '/uploads/c.mp4?v=1'] },
])('takes each $kind from the field that holds it', async ({ kind, files }) => {
  // Audio, a row without a file and null are dropped.
  serve(success({ list: [image, video, wrongType, { type: 'audio', url: '/d.mp3' }, { type: kind }, null] }))
  const examples = await loadExamples(kind, { scene: 'wanxiang' })
  expect(examples.map(({ video_url, image_url }) => video_url || image_url)).toEqual(files)
})
