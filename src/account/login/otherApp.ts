import { watchForReturn } from '@/shell/otherApp'

/**
 * Asks another app, which may never answer. Who needs longer there gets the page back by `release` meanwhile, and may
 * still finish.
 */
export function askOtherApp<Answer>(ask: () => Promise<Answer>, release: () => void): Promise<Answer> {
  const end = watchForReturn(() => {
    console.warn('[授权] 未收到授权回调（用户取消 / 应用被杀），自动收起 loading')
    release()
  })
  return ask().finally(end)
}
