import { computed, reactive, ref, watch, watchEffect } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { useSound } from '@/media/sound/useSound'
import { uiKit } from '@/utils/uiKit'
import { isSavedAudio, synthesize, voiceKey } from '../voices/voices'
import { plainText } from './marks'
import { isUpToDate, measureSpeech, settleSpeech, type Speech, type SpeechForm } from './speech'

export interface AuditionSettings {
  /** What the service gets to speak; by default the script without its marks. */
  textOf?: (script: string) => string
  /** The speech outlives a change of its script; `outdatedHint` then tells of it. Otherwise it ends with the old words. */
  outlivesScript?: () => boolean
  /** The voices are still on their way, and the first of them will be chosen. */
  isVoiceAwaited?: () => boolean
}

const key = 'speech'

/** "试听": makes the script into a speech, puts it into the form and plays it. `audition-sheet` draws it. */
export function useAudition(
  form: SpeechForm,
  { textOf = plainText, outlivesScript = () => false, isVoiceAwaited }: AuditionSettings = {},
) {
  const { state: sound, play, stop } = useSound()
  const { withLogin } = useLoginGate()
  const isOpen = ref(false)
  /** Only the newest one may change the form. */
  let request = 0

  watchEffect(() => settleSpeech(form, outlivesScript()))
  watch(() => form.speech, measureSpeech, { immediate: true })

  async function make(): Promise<string> {
    const thisRequest = ++request
    const { script, speed, volume } = form
    const voice = voiceKey(form.voice!)
    const url = await synthesize(voice, textOf(script), { speed: speed / 100, volume })
    const speech: Speech = { url, voice, script, speed, volume }
    // Its length and its price come with it.
    await measureSpeech(speech)
    if (thisRequest === request) form.speech = speech
    return url
  }

  function start() {
    const ready = form.speech && isUpToDate(form) ? form.speech.url : make
    play(key, ready, { failed: ready === make ? '试听生成失败，请稍后重试' : '播放失败' })
  }
  function toggle() {
    if (sound.key) stop()
    else start()
  }

  function open() {
    withLogin(() => {
      const { voice, speech } = form
      const speaksForItself = voice && isSavedAudio(voice)
      if (!speaksForItself && !textOf(form.script).trim()) return uiKit.toast('请先输入文案内容')
      if (!voice) return uiKit.toast(isVoiceAwaited?.() ? '声音加载中，请稍候' : '请先选择声音')
      if (speaksForItself && !speech) return uiKit.toast('该声音没有可试听的音频')
      isOpen.value = true
      // What was heard before waits for the user.
      if (speaksForItself || !speech || !isUpToDate(form)) start()
    })
  }
  /** Drops a speech that is still being made: it was not heard yet. */
  function close() {
    request++
    isOpen.value = false
    stop()
  }

  return reactive({
    /** The button "试听". It asks for a login, a script and a voice by itself. */
    open,
    close,
    /** Plays the speech from its beginning, or ends it. */
    toggle,
    isOpen,
    speech: computed(() => form.speech),
    /** The service is making the speech. */
    isAwaited: computed(() => sound.isAwaited),
    isPlaying: computed(() => sound.key !== '' && !sound.isAwaited),
    /** How far it has been played. */
    seconds: computed(() => sound.seconds),
  })
}

export type Audition = ReturnType<typeof useAudition>
