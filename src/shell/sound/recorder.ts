import { handleOf } from '../files'
import type { PickedFile } from '../media'
import { openMicrophone } from './microphone'
import type { Mp3 } from './mp3'
import { toWholeSamples, wavOf } from './wav'

/** The phone's microphone. */
export interface ShellRecorder {
  /** Call it in the tap: the phone may ask the user first. Fails as "denied", "busy" or "not available". */
  start(options: RecordOptions): Promise<Recording>
  /** Asks the user ahead, so that the first recording begins at once. Answers whether it may. */
  ask(): Promise<boolean>
}

export interface RecordOptions {
  /** A recording that cannot be made into an MP3 comes as a WAV; its name tells what it is. */
  format: 'mp3' | 'wav'
  /** Samples a second. */
  rate: number
  /** Bits a second, of an MP3. */
  bitRate?: number
  /** Seconds between the tap and the first sample that counts: the phone must be asked in the tap. */
  countdown?: number
  /** The phone has taken the microphone back. What there is can still be had with `stop`. */
  onEnd?: () => void
}

/** One recording. It holds the microphone until it is stopped or dropped. */
export interface Recording {
  /** What it holds so far. */
  readonly seconds: number
  /** Seconds until it begins. */
  readonly countdown: number
  /** The loudest moment so far, from 0 to 1. */
  readonly peak: number
  stop(): Promise<PickedFile>
  drop(): void
}

export const recorder: ShellRecorder = {
  ask: async () =>
    openMicrophone(16_000, { onSamples: () => {} }).then(
      (microphone) => {
        microphone.close()
        return true
      },
      () => false,
    ),

  async start({ format, rate: wanted, bitRate = 128_000, countdown = 0, onEnd }) {
    const pieces: Int16Array<ArrayBuffer>[] = []
    let length = 0
    let peak = 0
    let unheard = 0
    let mp3: Promise<Mp3> | undefined
    let written: Promise<unknown> = Promise.resolve()
    const microphone = await openMicrophone(wanted, { onSamples, onEnd })
    const { rate } = microphone

    function onSamples(samples: Float32Array<ArrayBuffer>) {
      if (unheard < countdown * rate) return void (unheard += samples.length)
      for (const sample of samples) peak = Math.max(peak, Math.abs(sample))
      const piece = toWholeSamples(samples)
      pieces.push(piece)
      length += piece.length
      // Written while the user speaks; what fails here is told at the end.
      written = Promise.all([mp3, written]).then(([file]) => file?.add(piece))
      written.catch(() => undefined)
    }

    if (format === 'mp3') {
      mp3 = import('./mp3').then(({ newMp3 }) => newMp3(rate, bitRate))
      mp3.catch(() => undefined)
    }
    async function finishMp3(): Promise<Blob | undefined> {
      try {
        await written
        const file = await mp3
        return file && new Blob([await file.finish()], { type: 'audio/mpeg' })
      } catch (error) {
        console.warn('[录音] 未能生成 MP3', error)
        return undefined
      }
    }

    return {
      get seconds() {
        return length / rate
      },
      get countdown() {
        return Math.max(0, countdown - unheard / rate)
      },
      get peak() {
        return peak
      },
      async stop() {
        microphone.close()
        const content = (await inTime(finishMp3())) ?? wavOf(pieces, rate)
        const name = `录音_${Date.now()}.${content.type === 'audio/wav' ? 'wav' : 'mp3'}`
        const { type, size } = content
        return {
          path: handleOf(new File([content], name, { type })),
          name,
          type,
          size,
          duration: length / rate,
        }
      },
      drop() {
        microphone.close()
        mp3?.then(
          (file) => file.drop(),
          () => undefined,
        )
      },
    }
  },
}

/** Gives up after ten seconds: on a bad network the encoder may not arrive. */
const inTime = (mp3: Promise<Blob | undefined>) =>
  Promise.race([mp3, new Promise<undefined>((resolve) => setTimeout(resolve, 10_000))])
