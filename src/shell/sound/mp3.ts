/*
 * Encodes 16-bit samples of one channel piece by piece and keeps the file in memory. `add` comes
 * once per piece, in order, then `finish` or `drop`.
 */
import { registerMp3Encoder } from '@mediabunny/mp3-encoder'
import { AudioSample, AudioSampleSource, BufferTarget, Mp3OutputFormat, Output } from 'mediabunny'

/** An MP3 that grows while its user speaks. The encoder works in a worker of its own. */
export async function newMp3(sampleRate: number, bitrate: number) {
  registerMp3Encoder()
  const source = new AudioSampleSource({ codec: 'mp3', bitrate })
  const target = new BufferTarget()
  const output = new Output({ format: new Mp3OutputFormat(), target })
  output.addAudioTrack(source)
  await output.start()
  let length = 0

  return {
    async add(data: Int16Array<ArrayBuffer>) {
      // Pieces of 800 samples at 16000 a second begin at 0, 0.05 and 0.1 seconds. `length` grows
      // before the wait, so an overlapping call still gets its own place.
      const timestamp = length / sampleRate
      const sample = new AudioSample({ data, format: 's16', numberOfChannels: 1, sampleRate, timestamp })
      length += data.length
      await source.add(sample).finally(() => sample.close())
    },
    async finish(): Promise<ArrayBuffer> {
      await output.finalize()
      // Filled by `finalize`, hence read only after it.
      return target.buffer!
    },
    drop: () => output.cancel(),
  }
}

export type Mp3 = Awaited<ReturnType<typeof newMp3>>
