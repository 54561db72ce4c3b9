import { computed, ref } from 'vue'
import { ApiError } from '@/service/http'
import { useUserStore } from '@/service/user'
import { mayLoseAccount } from '@/service/wayBack'
import { uiKit } from '@/utils/uiKit'
import type { LoginResult } from './login'

export interface LoginAttempt {
  /** False once another login has begun, here or on another page. */
  isNewest(): boolean
  /** Gives the page back to the user while the answer of another app is still awaited. */
  release(): void
}

export interface LoginOptions {
  /** What the user reads while they wait. */
  title?: string
  /** What they read when it went well. */
  done?: string
  /** `ask` itself sees to it that nobody loses an account to which nothing leads back. */
  asksItself?: boolean
  /**
   * Gets an answer without a token: the service wants something more before it signs the user in. Without this, the
   * login has failed.
   */
  goOn?(result: LoginResult): void
}

export type LoginFlow = Pick<ReturnType<typeof useLoginFlow>, 'run'>

/** Counts the logins of the whole app: the late answer to an older one must not replace a newer login. */
let newest = 0

/** Runs the logins of one page, one at a time. `finish` gets the answer of the newest, and what to say about it. */
export function useLoginFlow(finish: (result: LoginResult, done?: string) => void) {
  const running = ref(0)

  async function run(
    ask: (attempt: LoginAttempt) => Promise<LoginResult | undefined>,
    tellFailure: (error: unknown) => void,
    { title = '登录中...', done, asksItself, goOn }: LoginOptions = {},
  ) {
    if (running.value) return
    const own = (running.value = ++newest)
    const isNewest = () => own === newest
    const release = () => {
      if (isNewest()) uiKit.hideLoading()
      if (running.value === own) running.value = 0
    }

    // Another login would take the place of an account to which nothing leads back.
    const isAtStake = !asksItself && useUserStore().hasLogin()
    if (isAtStake && !(await mayLoseAccount('登录会退出当前账号', '仍要登录'))) return release()

    uiKit.loading(title, false)
    let result: LoginResult | undefined
    try {
      result = await ask({ isNewest, release })
    } catch (error) {
      if (isNewest()) tellFailure(error)
    } finally {
      release()
    }
    if (!result || !isNewest()) return
    if (result.token) finish(result, done)
    else if (goOn) goOn(result)
    else tellFailure(new ApiError('登录失败，请重试'))
  }

  return { run, isBusy: computed(() => running.value > 0) }
}
