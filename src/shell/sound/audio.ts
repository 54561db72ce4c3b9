import { wavOf } from './wav'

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
  /** Another file on the same player: some phones let a new one play only in a tap. */
  next(url: string): void
  /** Ends it for good. Nothing is heard of it afterwards. */
  close(): void
}

export interface ShellAudio {
  /**
   * Call it in the tap, with an address that is still to come, too: some phones play nothing that begins later. An
   * address that never comes leaves silence, and so does "", until `next` brings a file.
   */
  open(url: string | Promise<string>, events: SoundEvents): Sound
}

const changes = ['play', 'pause', 'timeupdate', 'loadedmetadata', 'durationchange', 'seeked']

/** A tenth of a second in which nothing is heard. */
const silence = () => URL.createObjectURL(wavOf([new Int16Array(800)], 8000))

export const audio: ShellAudio = {
  open(url, { change, end, fail }) {
    const player = new Audio(typeof url === 'string' && url ? url : silence())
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
    // A browser may refuse to begin; the button then still says "play".
    const play = () => void player.play().catch(tell)
    let isListening = false
    function listen() {
      if (isListening) return
      isListening = true
      for (const name of changes) player.addEventListener(name, tell, { signal })
      if (end) player.addEventListener('ended', end, { signal })
      if (fail) player.addEventListener('error', fail, { signal })
    }

    let isAwaited = typeof url !== 'string'
    let isWanted = false
    async function arrive() {
      const address = await url
      URL.revokeObjectURL(player.src)
      if (signal.aborted) return
      isAwaited = false
      listen()
      player.src = address
      if (isWanted) play()
    }
    if (url === '') player.play().catch(() => undefined)
    else if (isAwaited) {
      player.play().catch(() => undefined)
      arrive().catch(() => undefined)
    } else listen()

    return {
      play() {
        isWanted = true
        if (!isAwaited) play()
      },
      pause() {
        isWanted = false
        player.pause()
      },
      seek: (seconds) => void (player.currentTime = seconds),
      next(address) {
        listen()
        player.src = address
        play()
      },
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
