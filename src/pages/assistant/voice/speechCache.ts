/*
 * Keeps speech for two hours so that it can be replayed. Two shelves share one mechanism: a note
 * lists the entries by key, sentence addresses lie in the entry itself, and raw sound lies in a
 * file that the entry names. When an entry leaves the sound shelf, its file is removed with it.
 */
import { ownNote } from '@/service/session/ownNote'
import { keptFiles } from '@/shell/keptFiles'
import { wavOf } from '@/shell/sound/wav'

const seconds = 7200

interface Entry {
  key: string
  /** Milliseconds. */
  at: number
}

/** What was paid for once can be heard again: the newest entries, each for its own time. */
function shelf<Content extends object>(name: string, most: number, drop?: (entry: Content) => unknown) {
  type Kept = Entry & Content
  const note = ownNote<{ entries: Kept[] }>(name, { seconds })
  const isFresh = ({ at }: Entry) => at > Date.now() - seconds * 1000

  function change(key: string, added: Kept[]) {
    note.change(({ entries = [] }) => {
      const others = entries.filter((entry) => entry.key !== key && isFresh(entry))
      // New entries go to the end, so the cut drops the oldest: a ninth sound pushes out the
      // first.
      const kept = [...others, ...added].slice(-most)
      // An entry replaced under the same key is dropped too, as the new one is another object.
      for (const entry of entries) if (!kept.includes(entry)) drop?.(entry)
      return kept.length ? { entries: kept } : undefined
    })
  }
  return {
    // Age is checked again on reading, as stale entries are only cleared at the next change.
    get: (key: string) => note.read().entries?.find((entry) => entry.key === key && isFresh(entry)),
    set: (key: string, content: Content) => change(key, [{ ...content, key, at: Date.now() }]),
    remove: (key: string) => change(key, []),
  }
}

const sentences = shelf<{ urls: string[] }>('assistant_tts_cache_v3', 60)
const sounds = shelf<{ file: string }>('assistant_tts_pcm_v1', 8, ({ file }) => keptFiles.remove(file))
/** Bytes: five minutes of speech. */
const largest = 16_777_216

export const speechCache = {
  sentences: (key: string): string[] => sentences.get(key)?.urls ?? [],
  keepSentences: (key: string, urls: string[]) => sentences.set(key, { urls }),
  drop(key: string) {
    sentences.remove(key)
    sounds.remove(key)
  },

  /** Raw speech, with the rate at which it was made. */
  async sound(key: string): Promise<{ samples: Int16Array; rate: number } | undefined> {
    const kept = sounds.get(key)
    if (!kept) return undefined
    const file = await keptFiles.read(kept.file)
    if (!file || file.size <= 44) {
      sounds.remove(key)
      return undefined
    }
    const content = await file.arrayBuffer()
    // A WAV header of 44 bytes holds the sample rate at byte 24, low byte first.
    const rate = new DataView(content).getUint32(24, true)
    // Int16Array throws on an odd number of bytes, so a last single byte is cut off.
    return { samples: new Int16Array(content.slice(44, content.byteLength - (content.byteLength % 2))), rate }
  },
  async keepSound(key: string, pieces: Int16Array<ArrayBuffer>[], rate: number) {
    const size = pieces.reduce((total, { byteLength }) => total + byteLength, 0)
    if (!size || size > largest) return
    const file = await keptFiles.write(wavOf(pieces, rate))
    // Listed only after the write has given a file, so a failed write leaves no entry without
    // sound.
    if (file) sounds.set(key, { file })
  },
}
