type LockingOrientation = ScreenOrientation & { lock?: (orientation: 'portrait') => Promise<void> }

export interface ShellOrientation {
  /** Keeps the screen upright until the returned function is called, by everyone who has locked it. */
  lockPortrait(): () => void
}

const holders = new Set<symbol>()

export const orientation: ShellOrientation = {
  lockPortrait() {
    const holder = Symbol('portrait')
    const screenOrientation = screen.orientation as LockingOrientation | undefined
    // Most browsers turn the page as the phone is held.
    if (!holders.size) screenOrientation?.lock?.('portrait').catch(() => undefined)
    holders.add(holder)
    return () => {
      if (holders.delete(holder) && !holders.size) screenOrientation?.unlock?.()
    }
  },
}
