import { app } from './app'
import { ShellFailure } from './failure'

/** Milliseconds until another app must have opened. */
const patience = 15_000

/**
 * Another app may never answer, such as when its user switches back by hand. Calls `giveUp` once they have been back
 * for `pause` milliseconds, or when no other app has opened. What it returns ends the watch.
 */
export function watchForReturn(giveUp: (wasAway: boolean) => void, pause = 3000): () => void {
  let timer = setTimeout(giveUp, patience, false)
  function look() {
    clearTimeout(timer)
    if (!app.isHidden) timer = setTimeout(giveUp, pause, true)
  }
  document.addEventListener('visibilitychange', look)
  return () => {
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', look)
  }
}

/** Waits for another app's answer. Rejects as cancelled when the user comes back without one. */
export async function unlessBack<Answer>(answer: Promise<Answer>, pause?: number): Promise<Answer> {
  let end!: () => void
  const silence = new Promise<never>((_, reject) => {
    const giveUp = (wasAway: boolean) => reject(new ShellFailure('otherApp', wasAway ? 'cancel' : 'timeout'))
    end = watchForReturn(giveUp, pause)
  })
  return Promise.race([answer, silence]).finally(end)
}
