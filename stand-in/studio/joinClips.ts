/*
 * Joins MP4 clips into one by copying their coded video packets one after the other, without
 * coding them anew. Only the video track is taken over.
 */
import {
  BufferSource,
  BufferTarget,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  MP4,
  Mp4OutputFormat,
  Output,
} from 'mediabunny'

/** One film of several clips, which must be coded alike. */
export async function joinClips(clips: Buffer[]): Promise<Buffer> {
  const target = new BufferTarget()
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target })
  const film = new EncodedVideoPacketSource('avc')
  output.addVideoTrack(film)
  await output.start()
  let length = 0
  for (const clip of clips) {
    const input = new Input({ source: new BufferSource(clip), formats: [MP4] })
    const track = (await input.getPrimaryVideoTrack())!
    const decoderConfig = (await track.getDecoderConfig())!
    // Packet times count from the start of their own clip, so they are moved by the `length` so
    // far: after a clip of 5 seconds, 1.2 becomes 6.2.
    for await (const packet of new EncodedPacketSink(track).packets())
      await film.add(packet.clone({ timestamp: length + packet.timestamp }), { decoderConfig })
    length += await track.computeDuration()
  }
  await output.finalize()
  return Buffer.from(target.buffer!)
}
