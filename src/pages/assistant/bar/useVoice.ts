/*
 * Turns a held button into text: pressing records, sliding up marks the recording for dropping,
 * and letting go either drops it or sends it to be transcribed. The recorder reports back through
 * callbacks, which filter out short or silent recordings, count failures and pass the text on.
 * While one recording is being transcribed a new press starts nothing. The recording's file must
 * last until transcribing has ended, because a retry uploads it again.
 */
import { reactive, ref } from 'vue'
import { storeAfterLogin } from '@/account/afterLogin'
import { useRecording } from '@/media/sound/useRecording'
import { apiClient, saysNo } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { device } from '@/shell/device'
import { forgetFile } from '@/shell/files'
import type { PickedFile } from '@/shell/media'
import { pageStack } from '@/shell/pages'
import { usePage } from '@/shell/pages/hooks'
import { asRecord, asText } from '@/utils/values'

const tell = (title: string, duration = 2500) => dialogs.toast({ title, duration })

const explainDenial = () =>
  dialogs.modal({
    title: '需要麦克风权限',
    content:
      '发送语音需要使用麦克风。请到「系统设置 → 应用管理 → 本应用 → 权限」中允许使用麦克风，然后重试。',
    confirmText: '知道了',
    showCancel: false,
  })

/** So many pixels up, and letting go drops the recording. */
const cancelDistance = () => Math.max(48, Math.round(0.035 * (screen.height || innerHeight)))

/** The service's own words, as one says them to somebody who has just spoken. */
function reasonOf(msg: string) {
  // The order matters: the forms with 请 go first, so that the bare 重新录音 does not leave a doubled
  // 请, and repeated requests are merged last. "未识别到语音内容，请重新录音" becomes "没听清，请再说一次".
  const words = msg
    .replace(/未识别到语音内容|没识别到语音内容/g, '没听清')
    .replace(/请重新录音|请重新录/g, '请再说一次')
    .replace(/重新录音/g, '再说一次')
    .replace(/请再说一次[，,、]+请再说一次/g, '请再说一次')
  // The length is that of the original message; an empty one, or one of 30 characters or more,
  // gives way to the standard sentence.
  return msg && msg.length < 30 ? words : '没听清，请再说一次'
}

const wantsAnotherTry = async (signal: AbortSignal) => {
  const { confirm } = await dialogs.modal({
    title: '语音识别失败',
    content: '录音还在，不用重新说。请检查网络后再试一次',
    confirmText: '再试一次',
    cancelText: '放弃录音',
    signal,
  })
  return confirm
}

/** What was said, as text; nothing when the user knows why there is none. */
async function transcribe(file: PickedFile, signal: AbortSignal): Promise<string> {
  const recording = { filePath: file.path, name: 'audio_file', silent: true, signal }
  try {
    const text = await storeAfterLogin(async () => {
      const { data } = await apiClient.upload('SpeechToText.transcribe', recording)
      return asText(asRecord(data).text).trim()
    })
    if (!text) tell('没有听清，请再说一次')
    return text
  } catch (error) {
    // Comes first, so that a transcription which was cancelled ends without a toast or a question.
    if (signal.aborted) return ''
    // A refusal by the service is final and only explained. For other errors the user may try
    // again with the same file, as often as they agree to.
    if (saysNo(error)) tell(reasonOf(error.message))
    else if (await wantsAnotherTry(signal)) return transcribe(file, signal)
    return ''
  }
}

/** Talking while a button is held. What was said goes to `onText`; after many failures `giveUp` offers another way. */
export function useVoice({ onText, giveUp }: { onText: (text: string) => void; giveUp: () => void }) {
  const hold = reactive({
    /** Letting go now drops what was said. */
    isCancelled: false,
    isTranscribing: false,
  })
  let startY = 0
  // Failures in a row; any finished recording sets it back to 0, even one that is too short.
  let failures = 0
  let recognition: AbortController | undefined

  const page = usePage()
  const recording = useRecording({
    format: 'mp3',
    rate: 16_000,
    bitRate: 48_000,
    longest: 60,
    unavailable: '当前环境不支持录音，请改用文字输入',
    onDenied: () => void explainDenial(),
    // Whoever leaves the page knows.
    onInterrupted: () => pageStack.top?.id === page.id && tell('录音被中断，请重新说话', 2000),
    onFailed() {
      // The first three return here. The fourth resets the count and switches to the other way of
      // input.
      if (++failures < 4) return
      failures = 0
      giveUp()
      // The timer passes the text on as the title, so the usual 2500 ms apply.
      setTimeout(tell, 300, '当前录音不可用，已切换到文字输入')
    },
    async onDone(file, peak) {
      failures = 0
      // A missing duration counts as 0 and therefore as too short. Such a tap is dropped without a
      // word, while a silent recording gets a hint.
      const isTooShort = (file.duration ?? 0) < 0.4
      if (isTooShort || peak < 0.01) {
        forgetFile(file.path)
        const isIphone = device.info().platform === 'ios'
        if (!isTooShort)
          tell(isIphone ? '没听到声音，若是 iPhone 请检查侧边静音开关' : '没听到声音，请再说一次', 3000)
        return
      }
      hold.isTranscribing = true
      // Each recording has its own controller, so cancelling one leaves later ones alone.
      recognition = new AbortController()
      const { signal } = recognition
      const text = await transcribe(file, signal)
      forgetFile(file.path)
      hold.isTranscribing = false
      // Checked again because the text may have arrived although the user cancelled in the
      // meantime.
      if (text && !signal.aborted) onText(text)
    },
  })

  const lastToast = ref(0)
  function press(event: PointerEvent) {
    if (hold.isTranscribing) {
      // The time is renewed with every press, so quick tapping stays quiet until there has been a
      // pause of more than 1500 ms.
      if (Date.now() - lastToast.value > 1500) tell('上一句还在识别，马上就好', 1500)
      lastToast.value = Date.now()
      return
    }
    // Nobody should say it all for a refusal.
    if (apiClient.needBindPhone()) return void apiClient.openBindPhonePage()
    ;(event.currentTarget as HTMLElement).setPointerCapture(event.pointerId)
    startY = event.clientY
    hold.isCancelled = false
    void recording.start()
  }
  function move({ clientY }: PointerEvent) {
    // clientY grows downwards, so the difference is positive when the finger moves up. On a screen
    // 2000 pixels high the limit is 70; at 800 it would be 28, so the minimum of 48 holds. Sliding
    // back down takes the mark away again.
    if (recording.state.isOn) hold.isCancelled = startY - clientY > cancelDistance()
  }
  function release() {
    // The mark has to be read before it is cleared below.
    if (hold.isCancelled) recording.drop()
    else void recording.stop()
    hold.isCancelled = false
  }
  // Also runs when the system takes the pointer away: then nobody has let go on purpose, and
  // nothing is sent.
  function drop() {
    recording.drop()
    hold.isCancelled = false
  }
  return {
    state: recording.state,
    hold,
    listeners: {
      pointerdown: press,
      pointermove: move,
      pointerup: release,
      pointercancel: drop,
      // A long press would otherwise open the context menu in the middle of a recording.
      contextmenu: (event: Event) => event.preventDefault(),
    },
    drop,
    /** What is still being recognised is not wanted any more. */
    cancel: () => recognition?.abort(),
  }
}
