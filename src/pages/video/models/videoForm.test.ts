/*
 * Checks what takeGiven writes into a form that is already in use, and what it leaves there.
 */
import { expect, it } from 'vitest'
import { readGiven } from '@/studio/studio'
import { takeGiven, type VideoForm, videoForm } from './videoForm'

it.each<{ what: string; given: object; form: Partial<VideoForm> }>([
  { what: 'its words alone', given: {}, form: { mode: 'text', keyframes: true, images: ['old'] } },
  {
    what: 'its last frame',
    given: { last_frame_url: 'last', input_image_url: 'a' },
    form: { mode: 'image', keyframes: true, firstFrame: [], lastFrame: ['last'], images: ['old'] },
  },
  {
    what: 'its picture',
    given: { image: 'a', input_image_url: 'b' },
    form: { mode: 'image', keyframes: false, images: ['a'] },
  },
  {
    what: 'the picture that it was made from',
    given: { input_image_url: 'b' },
    form: { mode: 'image', keyframes: false, images: ['b'] },
  },
])('a template brings $what', ({ given, form }) => {
  // Frames are on and an old picture is present from the start, so a case shows both whether they
  // survive and whether they are replaced. "image" goes before "input_image_url".
  const filled: VideoForm = { ...videoForm, prompt: '旧', keyframes: true, images: ['old'] }
  takeGiven(filled, readGiven({ prompt: '新', ...given }))
  expect(filled).toMatchObject({ prompt: '新', ...form })
})
