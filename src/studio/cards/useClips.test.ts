import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { type Clip, measureClips } from '@/media/upload/clips'
import { ShellFailure } from '@/shell/failure'
import { handleOf } from '@/shell/files'
import { media } from '@/shell/media'
import { useClips } from './useClips'

function cardWith(...held: Clip[]) {
  const clips = ref(held)
  effectScope().run(() => useClips(clips))
  return clips
}

it('a file that a reload has taken leaves the card, and the others stay', async () => {
  const local = { url: handleOf(new File([], '海边.mp4')), seconds: 4 }
  const stored = { url: 'https://cdn.test/a.mp4', seconds: 5 }
  const gone = { url: 'blob:http://a.b/1#/旧.mp4', seconds: 6 }
  const dropped = { seconds: 7 } as Clip
  const clips = cardWith(gone, local, dropped, stored)
  await nextTick()
  expect(clips.value).toEqual([local, stored])
})

it('a length that could not be read is unknown, not 0, until the submit asks again', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const unreadable = new ShellFailure('clipSeconds', 'not readable')
  vi.spyOn(media, 'clipSeconds').mockRejectedValueOnce(unreadable).mockResolvedValue(7.4)
  const clips = cardWith({ url: 'https://cdn.test/b.mp4', seconds: 0 })
  await vi.waitFor(() => expect(warn).toHaveBeenCalled())
  await nextTick()
  expect(clips.value[0]!.seconds).toBeUndefined()

  await measureClips(clips.value)
  expect(clips.value[0]!.seconds).toBe(7.4)
})
