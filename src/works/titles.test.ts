/*
 * Checks which name workTitle finds for works that the service has given no real title, from the
 * rules of a single kind down to the general fallbacks.
 */
import { expect, it } from 'vitest'
import { readTask } from './records'
import { normalizeWorkItem } from './readWork'
import { workTitle } from './titles'

/**
 * No text comes with it, so the name has to come from the model or from the sound itself.
 */
const sound = { audio_url: '/uploads/voice.mp3' }

it.each([
  {
    what: 'a failed note',
    record: { project_code: 'product_note', model_code: 'product_note' },
    title: '电商笔记',
  },
  {
    what: 'a failed note with its text',
    record: { project_code: 'product_note', request_params: { content: '护肤精华' } },
    title: '护肤精华',
  },
  {
    what: 'a photo that speaks a sound',
    record: { model_code: 'kling-avatar-std', request_params: sound },
    title: '照片数字人',
  },
  {
    what: 'a professional avatar with a sound',
    record: { model_code: 'niwaai_xpro', request_params: sound },
    title: '全驱动数字人',
  },
  {
    what: 'an avatar of a new model with a sound',
    record: { model_code: 'next-avatar', request_params: sound },
    title: '数字人口播',
  },
  { what: 'a video of a new model', record: { model_code: 'next-video', type: 'video' }, title: '视频作品' },
  { what: 'a video without subtitles', record: { model_code: 'remove_subtitle_pro' }, title: '视频去字幕' },
])('$what is called $title', ({ record, title }) => {
  // workTitle takes "AI作品" for no title, so these cases must find their names elsewhere.
  const work = normalizeWorkItem(readTask({ id: 1, status: 'failed', title: 'AI作品', ...record }))
  expect(workTitle(work)).toBe(title)
})

it('a series of treatments says "医美" once', () => {
  // Cut before "，当前阶段：", the prompt leaves "医美医美过程图", whose doubled word then shrinks to one.
  const request_params = { prompt: '医美医美过程图，当前阶段：术前。' }
  const picture = normalizeWorkItem(readTask({ id: 1, project_code: 'medical_process', request_params }))
  expect(workTitle({ ...picture, _groupItems: [picture] })).toBe('医美过程图')
})
