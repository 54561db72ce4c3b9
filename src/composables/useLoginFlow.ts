import { computed, ref } from 'vue'
import type { LoginResult } from '@/utils/login'
import { uiKit } from '@/utils/uiKit'

export interface LoginAttempt {
  /** False once another login has begun, here or on another page. */
  isNewest(): boolean
  /** Gives the page back to the user while the answer of another app is still awaited. */
  release(): void
}

/** Counts the logins of the whole app: an answer that comes late must not replace whoever has signed in since. */
let newest = 0

/** Runs the logins of one page, one at a time. `finish` gets the answer of the newest. */
export function useLoginFlow(finish: (result: LoginResult) => void) {
  const running = ref(0)

  async function run(
    ask: (attempt: LoginAttempt) => Promise<LoginResult | undefined>,
    tellFailure: (error: unknown) => void,
  ) {
    if (running.value) return
    const own = (running.value = ++newest)
    const isNewest = () => own === newest
    const release = () => {
      if (isNewest()) uiKit.hideLoading()
      if (running.value === own) running.value = 0
    }

    uiKit.loading('登录中...', false)
    let result: LoginResult | undefined
    try {
      result = await ask({ isNewest, release })
    } catch (error) {
      if (isNewest()) tellFailure(error)
    } finally {
      release()
    }
    if (result && isNewest()) finish(result)
  }

  return { run, isBusy: computed(() => running.value > 0) }
}
