/** A sound file with one channel of plain samples: its 44 bytes of head, then the samples. */
export function wavOf(pieces: Int16Array<ArrayBuffer>[], rate: number): Blob {
  const size = pieces.reduce((total, piece) => total + piece.byteLength, 0)
  const head = new DataView(new ArrayBuffer(44))
  const text = (at: number, word: string) =>
    [...word].forEach((letter, index) => head.setUint8(at + index, letter.charCodeAt(0)))
  text(0, 'RIFF')
  head.setUint32(4, 36 + size, true)
  text(8, 'WAVEfmt ')
  head.setUint32(16, 16, true)
  head.setUint16(20, 1, true) // not packed
  head.setUint16(22, 1, true) // channels
  head.setUint32(24, rate, true)
  head.setUint32(28, rate * 2, true)
  head.setUint16(32, 2, true)
  head.setUint16(34, 16, true) // bits of a sample
  text(36, 'data')
  head.setUint32(40, size, true)
  return new Blob([head, ...pieces], { type: 'audio/wav' })
}

/** As sound files hold them. */
export const toWholeSamples = (samples: Float32Array) =>
  Int16Array.from(samples, (sample) => Math.round(Math.max(-1, Math.min(1, sample)) * 32767))
