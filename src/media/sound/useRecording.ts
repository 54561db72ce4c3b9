import { onUnmounted, reactive } from 'vue'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure } from '@/shell/failure'
import { forgetFile } from '@/shell/files'
import type { PickedFile } from '@/shell/media'
import { onPageHide, onPageUnload, usePage } from '@/shell/pages/hooks'
import { type Recording, type RecordOptions, recorder } from '@/shell/sound/recorder'
import { takeTurn } from './useSound'

interface RecordingSettings extends Omit<RecordOptions, 'onEnd'> {
  /** Seconds after which it stops by itself. */
  longest?: number
  /**
   * Gets what was recorded (`duration` tells its seconds), whoever stopped it: the user, `longest` or the phone. `peak`
   * is its loudest moment, from 0 to 1.
   */
  onDone: (file: PickedFile, peak: number) => void
  /** Only the user ends it. When the phone takes the microphone back or the page is left, it is dropped, and this runs. */
  onInterrupted?: () => void
  /** In place of the usual words when the user does not let the page use the microphone. */
  onDenied?: () => void
  onFailed?: () => void
  /** What the user reads on a phone that cannot record. */
  unavailable?: string
}

/**
 * Records on a page, one at a time. A page that is hidden stops it like a tap would; a component that goes drops it.
 */
export function useRecording(settings: RecordingSettings) {
  const { longest = Infinity, unavailable = '录音功能不可用，请检查设备', ...others } = settings
  const { onDone, onInterrupted, onDenied, onFailed, ...options } = others
  const page = usePage()
  const state = reactive({
    /** From the tap on, also while the phone still asks the user. */
    isOn: false,
    /** It has ended, and its file is being finished. */
    isEnding: false,
    /** As far as it has come, with its fractions. */
    seconds: 0,
    /** Whole seconds until it begins. */
    countdown: 0,
  })
  let recording: Recording | undefined
  let ticking: ReturnType<typeof setInterval> | undefined
  /** Counts the attempts: what an older one still brings is dropped. */
  let attempt = 0

  function tick() {
    state.seconds = recording?.seconds ?? 0
    state.countdown = Math.ceil(recording?.countdown ?? 0)
    if (state.seconds >= longest) void stop()
  }
  function end() {
    clearInterval(ticking)
    recording = undefined
    Object.assign(state, { isOn: false, countdown: 0 })
  }

  async function start() {
    if (state.isOn || state.isEnding) return
    const thisAttempt = ++attempt
    // What the page plays would be heard in it.
    takeTurn(page, stop)
    Object.assign(state, { isOn: true, seconds: 0 })
    try {
      const begun = await recorder.start({
        ...options,
        onEnd: () => void (thisAttempt === attempt && leave()),
      })
      if (thisAttempt !== attempt) return begun.drop()
      recording = begun
      tick()
      ticking = setInterval(tick, 100)
    } catch (error) {
      if (thisAttempt !== attempt) return
      end()
      console.warn('[录音]', error)
      const failsAs = (reason: string) => error instanceof ShellFailure && error.errMsg.endsWith(reason)
      const isDenied = failsAs('denied')
      if (isDenied && onDenied) return onDenied()
      const busy = failsAs('busy') && '麦克风被占用，请关闭其他录音应用'
      dialogs.toast({ title: isDenied ? '请允许使用麦克风后再录音' : busy || unavailable, duration: 2500 })
      if (!isDenied) onFailed?.()
    }
  }

  async function stop() {
    if (!state.isOn) return
    if (!recording || recording.countdown > 0) return drop()
    const thisAttempt = attempt
    const stopped = recording
    state.seconds = stopped.seconds
    end()
    state.isEnding = true
    const file = await stopped.stop()
    if (thisAttempt !== attempt) return forgetFile(file.path)
    state.isEnding = false
    onDone(file, stopped.peak)
  }

  /** Ends it without the user's asking. */
  function leave() {
    if (!state.isOn) return
    if (!onInterrupted) return void stop()
    drop()
    onInterrupted()
  }

  function drop() {
    attempt++
    recording?.drop()
    state.isEnding = false
    end()
  }

  onPageHide(leave)
  // A page that is left may stay in view for a moment.
  onPageUnload(drop)
  onUnmounted(drop)
  return { state, start, stop, drop }
}
