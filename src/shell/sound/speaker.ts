/** Plays raw speech as it arrives: whole samples of one channel. */
export interface Speaker {
  /** Goes on right behind what was given before. */
  play(samples: Int16Array): void
  /** No more will come: `onEnd` follows the last sound. */
  finish(): void
  /** Silence at once. Nothing is heard of it afterwards. */
  close(): void
}

let context: AudioContext | undefined
let way: AudioNode | undefined

/** Speech is quieter than music: it is lifted, and its peaks are held. */
function makeWay({ destination }: AudioContext, from: AudioContext): AudioNode {
  const gain = from.createGain()
  gain.gain.value = 3
  const compressor = from.createDynamicsCompressor()
  const settings = { threshold: -12, knee: 6, ratio: 4, attack: 0.003, release: 0.2 } as const
  for (const [name, value] of Object.entries(settings))
    compressor[name as keyof typeof settings].value = value
  gain.connect(compressor).connect(destination)
  return gain
}

export const speaker = {
  /** Call it in a tap: a browser lets a page sound only after one. */
  unlock() {
    if (!window.AudioContext) return
    context ??= new AudioContext()
    way ??= makeWay(context, context)
    context.resume().catch(() => undefined)
  },
  /** Whether speech would be heard now. */
  isOpen: () => context?.state === 'running',

  /** `rate` in samples a second. */
  open(rate: number, onEnd: () => void): Speaker {
    const sources = new Set<AudioBufferSourceNode>()
    let end = 0
    let isFinished = false
    let isClosed = false
    const look = () => isFinished && !isClosed && !sources.size && onEnd()

    return {
      play(samples) {
        if (!context || isClosed || !samples.length) return
        const buffer = context.createBuffer(1, samples.length, rate)
        buffer.copyToChannel(
          Float32Array.from(samples, (sample) => sample / 32768),
          0,
        )
        const source = context.createBufferSource()
        source.buffer = buffer
        source.connect(way!)
        const { currentTime } = context
        // What comes late begins a moment ahead, so that the next piece can catch up.
        if (end < currentTime - 0.2 || !end) end = currentTime + 0.06
        source.start(Math.max(end, currentTime))
        end = Math.max(end, currentTime) + buffer.duration
        sources.add(source)
        source.onended = () => {
          sources.delete(source)
          look()
        }
      },
      finish() {
        isFinished = true
        look()
      },
      close() {
        isClosed = true
        for (const source of sources) source.stop()
        sources.clear()
      },
    }
  },
}
