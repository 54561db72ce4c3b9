/*
 * Encodes a picture as PNG: `drawPng` asks `colourAt` for each point, compresses the rows and has
 * `chunk` frame each part.
 */
import { crc32, deflateSync } from 'node:zlib'

/** Red, green and blue. */
export type Colour = [number, number, number]

function chunk(type: string, data: Buffer) {
  // The checksum covers type and data but not the length, so these two are joined first.
  const content = Buffer.concat([Buffer.from(type), data])
  const frame = Buffer.alloc(content.length + 8)
  frame.writeUInt32BE(data.length)
  content.copy(frame, 4)
  frame.writeUInt32BE(crc32(content), content.length + 4)
  return frame
}

/** Draws a picture point by point. */
export function drawPng(width: number, height: number, colourAt: (x: number, y: number) => Colour): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width)
  header.writeUInt32BE(height, 4)
  // Eight bits per channel, colour type 2: RGB without alpha.
  header.set([8, 2], 8)
  // Each row begins with a filter byte, left at 0 for none: a width of 10 takes 31 bytes.
  const rows = Buffer.alloc(height * (width * 3 + 1))
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) rows.set(colourAt(x, y), y * (width * 3 + 1) + 1 + x * 3)
  const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
  const parts = [chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND', Buffer.alloc(0))]
  return Buffer.concat([signature, ...parts])
}
