/** An MP4 file consists of boxes, which hold tables or further boxes. */
interface Box {
  type: string
  /**
   * Without the 8 bytes of size and type.
   */
  body: Buffer
}
/**
 * Walks boxes that lie side by side. Each begins with its size in 32 bits, these 8 bytes included.
 * The bodies are views into the file and no copies, which talkingClip needs to learn where the
 * pictures lay.
 */
function boxesIn(file: Buffer): Box[] {
  const boxes: Box[] = []
  for (let at = 0; at < file.length; at += file.readUInt32BE(at))
    boxes.push({
      type: file.toString('latin1', at + 4, at + 8),
      body: file.subarray(at + 8, at + file.readUInt32BE(at)),
    })
  return boxes
}
/**
 * Goes down one name at a time and takes the first box of each; a missing one makes it throw.
 */
const find = (file: Buffer, path: string) =>
  path.split(' ').reduce((inside, name) => boxesIn(inside).find(({ type }) => type === name)!.body, file)

function numbers(...values: number[]) {
  const bytes = Buffer.alloc(values.length * 4)
  values.forEach((value, index) => bytes.writeUInt32BE(value, index * 4))
  return bytes
}
function box(type: string, ...parts: Buffer[]) {
  const body = Buffer.concat(parts)
  return Buffer.concat([numbers(body.length + 8), Buffer.from(type), body])
}
/** The box as it is, with other numbers at these places. */
function changed(type: string, body: Buffer, changes: Record<number, number>) {
  // The body is a view into the clip, so writing without a copy would change the clip itself.
  const copy = Buffer.from(body)
  for (const [at, value] of Object.entries(changes)) copy.writeUInt32BE(value, Number(at))
  return box(type, copy)
}

/** A table whose rows come again in each round, with these numbers added to their columns. */
function repeated({ type, body }: Box, rounds: number, width: number, added = (_round: number) => [0]) {
  // The count of rows stands at byte 4, the rows begin at byte 8.
  const rows = Array.from({ length: body.readUInt32BE(4) * width }, (_, at) => body.readUInt32BE(8 + at * 4))
  const all = Array.from({ length: rounds }, (_, round) =>
    rows.map((value, at) => value + (added(round)[at % width] ?? 0)),
  )
  return box(type, numbers(0, (rows.length / width) * rounds, ...all.flat()))
}

/** Where the pictures lie, told once for each round. `moved` is how far they stand from their old place. */
function pictureTables(tables: Buffer, rounds: number, moved: number) {
  const sizes = find(tables, 'stsz')
  const frames = sizes.readUInt32BE(8)
  const chunks = find(tables, 'stco').readUInt32BE(4)
  const write: Record<string, (table: Box) => Buffer> = {
    stsd: ({ type, body }) => box(type, body),
    stts: (table) => repeated(table, rounds, 2),
    ctts: (table) => repeated(table, rounds, 2),
    // Frames are counted through the whole video: with 100 frames, key frames 1 and 51 are
    // followed by 101 and 151 in the second round.
    stss: (table) => repeated(table, rounds, 1, (round) => [round * frames]),
    // Only the first column, the number of the chunk, moves on; the other two get 0 added.
    stsc: (table) => repeated(table, rounds, 3, (round) => [round * chunks]),
    stsz: ({ type }) =>
      box(type, numbers(0, 0, frames * rounds), ...Array<Buffer>(rounds).fill(sizes.subarray(12))),
    // Every round points at the same pictures, so they are stored once however often they are
    // shown.
    stco: (table) => repeated(table, rounds, 1, () => [moved]),
  }
  // Tables without an entry above are left out.
  return boxesIn(tables).flatMap((table) => write[table.type]?.(table) ?? [])
}

/** One channel of plain samples with 16 bits. */
const soundTables = (samples: number, rate: number, start: number) => [
  box('stsd', numbers(0, 1), box('sowt', numbers(0, 1, 0, 0, 0x1_0010, 0, rate * 0x1_0000))),
  box('stts', numbers(0, 1, samples, 1)),
  box('stsc', numbers(0, 1, 1, samples, 1)),
  box('stsz', numbers(0, 2, samples)),
  box('stco', numbers(0, 1, start)),
]

/** Gives one of our silent clips the sound of a WAV. The clip begins anew until all of it was heard. */
export function talkingClip(clip: Buffer, wave: Buffer): Buffer {
  const [moov, pictures, kind] = [find(clip, 'moov'), find(clip, 'mdat'), box('ftyp', find(clip, 'ftyp'))]
  const track = find(moov, 'trak')
  const [head, clock] = [find(track, 'tkhd'), find(track, 'mdia mdhd')]
  const parts = find(track, 'mdia minf')
  const place = box('dinf', find(parts, 'dinf'))

  const [rate, sound] = [wave.readUInt32LE(24), wave.subarray(44)]
  const samples = sound.length / 2
  const ticks = clock.readUInt32BE(16)
  const seconds = ticks / clock.readUInt32BE(12)
  // 6.75 seconds of sound over a clip of 4 seconds make 2 rounds, and a duration of 8000.
  const rounds = Math.ceil(samples / rate / seconds)
  const duration = Math.round(rounds * seconds * 1000)
  // The pictures follow the ftyp box and the 8 bytes that open mdat.
  const start = kind.length + 8
  // The two byteOffsets give the pictures' old place in the clip. The result may be negative.
  const moved = start - (pictures.byteOffset - clip.byteOffset)

  // tkhd takes the duration in the movie's thousandths, mdhd in the track's own ticks.
  const video = box(
    'trak',
    changed('tkhd', head, { 20: duration }),
    box(
      'mdia',
      changed('mdhd', clock, { 16: ticks * rounds }),
      box('hdlr', find(track, 'mdia hdlr')),
      box(
        'minf',
        box('vmhd', find(parts, 'vmhd')),
        place,
        box('stbl', ...pictureTables(find(parts, 'stbl'), rounds, moved)),
      ),
    ),
  )
  // Reuses the head of the picture track, but as track 2, with full volume and no width or height.
  // Its single chunk lies right behind the pictures.
  const audio = box(
    'trak',
    changed('tkhd', head, { 12: 2, 20: duration, 36: 0x100_0000, 76: 0, 80: 0 }),
    box(
      'mdia',
      box('mdhd', numbers(0, 0, 0, rate, samples, 0)),
      box('hdlr', numbers(0, 0), Buffer.from('soun'), numbers(0, 0, 0, 0)),
      box(
        'minf',
        box('smhd', numbers(0, 0)),
        place,
        box('stbl', ...soundTables(samples, rate, start + pictures.length)),
      ),
    ),
  )
  const index = box('moov', changed('mvhd', find(moov, 'mvhd'), { 16: duration }), video, audio)
  // The index stands last, so its size, which grows with the rounds, can't shift the places that
  // its tables name.
  return Buffer.concat([kind, box('mdat', pictures, sound), index])
}
