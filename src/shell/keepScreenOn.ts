/**
 * Keeps the screen from going dark until the returned function is called. Phones forget it once the app is in the
 * background, so a page asks again whenever it shows.
 */
export function keepScreenOn(): () => void {
  // Some browsers cannot do it, and none does with an empty battery.
  const lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  return async () => void (await lock)?.release()
}
