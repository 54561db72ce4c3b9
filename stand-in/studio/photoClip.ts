import { randomBytes } from 'node:crypto'
import { BufferTarget, EncodedPacket, EncodedVideoPacketSource, Output, WebMOutputFormat } from 'mediabunny'
import sharp from 'sharp'
import { keepUpload, mediaAt, pathOf } from '../files'

const [width, height] = [540, 960]
const [rate, seconds] = [10, 3]

/** A slow way towards the middle of a photo. A lossy WebP holds one picture as VP8, so nothing has to encode a video. */
async function film(photo: Buffer) {
  const target = new BufferTarget()
  const output = new Output({ format: new WebMOutputFormat(), target })
  const source = new EncodedVideoPacketSource('vp8')
  output.addVideoTrack(source, { frameRate: rate })
  await output.start()
  for (let frame = 0; frame < rate * seconds; frame++) {
    const share = 1 - (0.15 * frame) / (rate * seconds)
    const [across, down] = [Math.round(width * share), Math.round(height * share)]
    const picture = await sharp(photo)
      .extract({
        left: Math.floor((width - across) / 2),
        top: Math.floor((height - down) / 2),
        width: across,
        height: down,
      })
      .resize(width, height)
      .webp({ quality: 70 })
      .toBuffer()
    const pixels = picture.subarray(20, 20 + picture.readUInt32LE(16))
    const config = { codec: 'vp8', codedWidth: width, codedHeight: height }
    await source.add(new EncodedPacket(pixels, 'key', frame / rate, 1 / rate), { decoderConfig: config })
  }
  await output.finalize()
  return Buffer.from(target.buffer!)
}

/** Tells where a clip of this photo will lie; nothing when it can't be read. It is made while its job runs. */
export async function photoClip(address: string) {
  const photo = await mediaAt(pathOf(address))
  const fitted =
    photo &&
    (await sharp(photo)
      .rotate()
      .resize(width, height, { fit: 'cover' })
      .flatten({ background: '#fff' })
      .webp()
      .toBuffer()
      .catch(() => undefined))
  if (!fitted) return undefined
  const url = `/uploads/${randomBytes(6).toString('hex')}/photo`
  keepUpload(`${url}.webp`, fitted)
  void film(fitted).then((clip) => keepUpload(`${url}.webm`, clip))
  return { result_url: `${url}.webm`, cover_url: `${url}.webp` }
}
