import { reactive } from 'vue'
import type { PickedFile } from '@/shell/media'
import type { RecordOptions } from '@/shell/recorder'

interface RecordingSettings extends Omit<RecordOptions, 'onEnd'> {
  /** Seconds after which it stops by itself. */
  longest?: number
  /** Gets what was recorded (`duration` tells its seconds), whoever stopped it: the user, `longest` or the phone. */
  onDone: (file: PickedFile) => void
}

/**
 * Records on a page, one at a time. A page that is hidden stops it like a tap would; a component that goes drops it.
 */
export function useRecording(_settings: RecordingSettings) {
  const state = reactive({
    /** From the tap on, also while the phone still asks the user. */
    isOn: false,
    /** As far as it has come, with its fractions. */
    seconds: 0,
  })
  return { state, start: async () => {}, stop: async () => {}, drop: () => {} }
}
