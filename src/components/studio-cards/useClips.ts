import { type Ref, watchEffect } from 'vue'
import { type Clip, clipLengths, clipSeconds, isThere } from '@/utils/upload/clips'

/** Drops the files that a reload has taken, and fills in each length as soon as it is known. */
export function useClips(clips: Ref<Clip[]>) {
  watchEffect(() => {
    const now = clips.value
    const known = now.filter(isThere).map(withLength)
    if (known.length < now.length || known.some((clip, index) => clip !== now[index])) clips.value = known
  })
}

function withLength(clip: Clip): Clip {
  const seconds = clip.seconds || clipLengths.get(clip.url)
  if (!seconds) void clipSeconds(clip)
  return seconds === clip.seconds ? clip : { ...clip, seconds }
}
