/**
 * Keeps the screen from going dark until the returned function is called. Browsers forget this whenever the app goes to
 * the background, so it is asked for again on each return.
 */
export function keepScreenOn(): () => void {
  let lock: Promise<WakeLockSentinel | undefined> | undefined
  const release = async () => (await lock)?.release()

  function hold() {
    if (document.visibilityState !== 'visible') return
    void release()
    // Some browsers cannot do it, and none does with an empty battery.
    lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  hold()
  document.addEventListener('visibilitychange', hold)
  return () => {
    document.removeEventListener('visibilitychange', hold)
    void release()
  }
}
