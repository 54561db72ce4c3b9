import { type Ref, watch } from 'vue'
import { type Clip, isThere, measureClips } from '@/media/upload/clips'

/** Drops the files that a reload has taken, and measures the clips whose length nobody has told. */
export function useClips(clips: Ref<Clip[]>) {
  const look = (now: Clip[]) => {
    if (now.every(isThere)) void measureClips(now)
    else clips.value = now.filter(isThere)
  }
  watch(clips, look, { immediate: true })
}
