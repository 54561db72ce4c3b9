import { ShellFailure } from './failure'
import type { PickedFile } from './media'

/** The phone's microphone. */
export interface ShellRecorder {
  /** Call it in the tap: the phone may ask the user first. Fails as "denied" or "not available". */
  start(options: RecordOptions): Promise<Recording>
}

export interface RecordOptions {
  /** A recording that cannot be made into an MP3 comes as a WAV; its name tells what it is. */
  format: 'mp3' | 'wav'
  /** Samples a second. */
  rate: number
  /** Bits a second, of an MP3. */
  bitRate?: number
  /** The phone has taken the microphone back. What there is can still be had with `stop`. */
  onEnd?: () => void
}

/** One recording. It holds the microphone until it is stopped or dropped. */
export interface Recording {
  /** What it holds so far. */
  readonly seconds: number
  stop(): Promise<PickedFile>
  drop(): void
}

export const recorder: ShellRecorder = {
  start: () => Promise.reject(new ShellFailure('record', 'not available')),
}
