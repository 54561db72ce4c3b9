/** Plays sounds: the phone's player, or the browser's. */
export interface SoundEvents {
  /** After every change: playing or not, the place and the length in seconds (0 while it is not known). */
  change: (state: { isPlaying: boolean; seconds: number; length: number }) => void
  end?: () => void
  /** The sound cannot be played. */
  fail?: () => void
}

export interface Sound {
  play(): void
  pause(): void
  seek(seconds: number): void
  /** Ends it for good. Nothing is heard of it afterwards. */
  close(): void
}

export interface ShellAudio {
  open(url: string, events: SoundEvents): Sound
}

const changes = ['play', 'pause', 'timeupdate', 'loadedmetadata', 'durationchange', 'seeked']

export const audio: ShellAudio = {
  open(url, { change, end, fail }) {
    const player = new Audio(url)
    const listening = new AbortController()
    const { signal } = listening
    const tell = () => {
      const { paused, currentTime, duration } = player
      change({
        isPlaying: !paused,
        seconds: currentTime,
        length: Number.isFinite(duration) ? duration : 0,
      })
    }
    for (const name of changes) player.addEventListener(name, tell, { signal })
    if (end) player.addEventListener('ended', end, { signal })
    if (fail) player.addEventListener('error', fail, { signal })

    return {
      // A browser may refuse to begin; the button then still says "play".
      play: () => void player.play().catch(tell),
      pause: () => player.pause(),
      seek: (seconds) => void (player.currentTime = seconds),
      close() {
        listening.abort()
        player.pause()
        // Ends the download, too.
        player.removeAttribute('src')
        player.load()
      },
    }
  },
}
