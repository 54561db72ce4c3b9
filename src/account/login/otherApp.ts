const patience = 15_000

/**
 * Asks another app, which may never answer. Who needs longer there gets the page back by `release` meanwhile, and may
 * still finish.
 */
export async function askOtherApp<Answer>(ask: () => Promise<Answer>, release: () => void): Promise<Answer> {
  const timer = setTimeout(() => {
    console.warn('[授权] 15 秒未收到授权回调（用户取消 / 应用被杀），自动收起 loading')
    release()
  }, patience)
  return ask().finally(() => clearTimeout(timer))
}
