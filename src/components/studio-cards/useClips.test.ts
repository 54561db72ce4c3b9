/*
 * Puts clips on a card through useClips and checks which ones stay and how their lengths get
 * filled in. Measuring is mocked, so the calls can be counted and made to fail.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { ShellFailure } from '@/shell/failure'
import { handleOf } from '@/shell/files'
import { media } from '@/shell/media'
import { type Clip, clipSeconds } from '@/utils/upload/clips'
import { useClips } from './useClips'

const measure = vi.spyOn(media, 'clipSeconds')
beforeEach(() => {
  measure.mockReset()
  vi.spyOn(console, 'warn').mockReturnValue()
})

function cardWith(...held: Clip[]) {
  const clips = ref(held)
  effectScope().run(() => useClips(clips))
  return clips
}

it('a file that a reload has taken leaves the card, and the others stay', () => {
  const local = { url: handleOf(new File([], '海边.mp4')), seconds: 4 }
  const stored = { url: 'https://cdn.test/a.mp4', seconds: 5 }
  // A blob address that this page has not made itself, as one left from before a reload.
  const gone = { url: 'blob:http://a.b/1#/旧.mp4', seconds: 6 }
  const dropped = { seconds: 7 } as Clip
  expect(cardWith(gone, local, dropped, stored).value).toEqual([local, stored])
})

it('a length that could not be read stays unknown until somebody asks again, and then stands on the card', async () => {
  measure.mockRejectedValueOnce(new ShellFailure('clipSeconds', 'not readable')).mockResolvedValue(7.4)
  const clips = cardWith({ url: 'https://cdn.test/b.mp4', seconds: 0 })
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalled())
  // The 0 has become undefined: withLength treats both as not known.
  expect(clips.value[0]!.seconds).toBeUndefined()

  // Two askers share one measurement: with the failed one before, that makes two calls in all.
  const asked = [clipSeconds(clips.value[0]!), clipSeconds(clips.value[0]!)]
  expect(await Promise.all(asked)).toEqual([7.4, 7.4])
  expect(measure).toHaveBeenCalledTimes(2)
  // The effect that writes the length onto the card runs a tick later.
  await nextTick()
  expect(clips.value[0]!.seconds).toBe(7.4)
})
