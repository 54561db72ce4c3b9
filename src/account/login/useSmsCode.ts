import { computed, onScopeDispose, ref } from 'vue'
import { showFailure } from '@/service/showFailure'
import { uiKit } from '@/utils/uiKit'

/**
 * The button beside a code field: one request at a time, and the next one a minute after the last. `unit` follows the
 * seconds on the button; `sent` says that the code is on its way.
 */
export function useSmsCode({ unit = 's后重发', sent = '验证码已发送' } = {}) {
  const isSending = ref(false)
  const secondsLeft = ref(0)
  const isWaiting = computed(() => isSending.value || secondsLeft.value > 0)
  const label = computed(() => (secondsLeft.value ? `${secondsLeft.value}${unit}` : '获取验证码'))
  let timer: ReturnType<typeof setInterval> | undefined

  /** `request` asks the service; `tellFailure` says it when that fails. */
  async function send(
    request: () => Promise<unknown>,
    tellFailure = (error: unknown) => showFailure(error, '发送失败，请重试'),
  ) {
    if (isWaiting.value) return
    isSending.value = true
    uiKit.loading('发送中...', false)
    try {
      await request()
      uiKit.toast(sent, 'success')
      countDown()
    } catch (error) {
      tellFailure(error)
    } finally {
      uiKit.hideLoading()
      isSending.value = false
    }
  }

  /** Goes by the clock: timers rest while the user reads the code in another app. */
  function countDown() {
    const end = Date.now() + 60_000
    const tick = () => {
      secondsLeft.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
      if (!secondsLeft.value) clearInterval(timer)
    }
    timer = setInterval(tick, 1000)
    tick()
  }
  onScopeDispose(() => clearInterval(timer))

  return { send, isWaiting, label }
}
