import { keptFiles } from '@/shell/keptFiles'
import { wavOf } from '@/shell/sound/wav'
import { localStore } from '@/utils/localStore'
import { asRecord } from '@/utils/values'

const lifetime = 7_200_000

/** What was paid for once can be heard again: entries by the key of their text, each with its own time. */
function shelf<Entry extends { at: number }>(name: string, most: number, drop: (key: string) => unknown) {
  const read = () => {
    const all = Object.entries(asRecord(localStore.get(name)) as Record<string, Entry>)
    const fresh = all.filter(([, { at }]) => at > Date.now() - lifetime)
    for (const [key] of all) if (!fresh.some(([other]) => other === key)) drop(key)
    return fresh
  }
  const write = (entries: [string, Entry][]) => {
    const kept = entries.slice(-most)
    for (const [key] of entries.slice(0, -most)) drop(key)
    localStore.set(name, Object.fromEntries(kept), lifetime / 1000)
  }
  return {
    get: (key: string) => read().find(([other]) => other === key)?.[1],
    set: (key: string, entry: Entry) => write([...read().filter(([other]) => other !== key), [key, entry]]),
    remove: (key: string) => write(read().filter(([other]) => other !== key)),
  }
}

const fileName = (key: string) => `tts_${key}.wav`
const sentences = shelf<{ urls: string[]; at: number }>('assistant_tts_cache_v3', 60, () => undefined)
const sounds = shelf<{ at: number }>('assistant_tts_pcm_v1', 8, (key) => keptFiles.remove(fileName(key)))
const largest = 6_291_456

export const speechCache = {
  sentences: (key: string): string[] => sentences.get(key)?.urls ?? [],
  keepSentences: (key: string, urls: string[]) => sentences.set(key, { urls, at: Date.now() }),
  dropSentences: sentences.remove,

  /** Raw speech, with the rate at which it was made. */
  async sound(key: string): Promise<{ samples: Int16Array; rate: number } | undefined> {
    if (!sounds.get(key)) return undefined
    const file = await keptFiles.read(fileName(key))
    if (!file || file.size <= 44) {
      sounds.remove(key)
      return undefined
    }
    const content = await file.arrayBuffer()
    const rate = new DataView(content).getUint32(24, true)
    return { samples: new Int16Array(content.slice(44, content.byteLength - (content.byteLength % 2))), rate }
  },
  async keepSound(key: string, pieces: Int16Array<ArrayBuffer>[], rate: number) {
    const size = pieces.reduce((total, { byteLength }) => total + byteLength, 0)
    if (!size || size > largest) return
    if (await keptFiles.write(fileName(key), wavOf(pieces, rate))) sounds.set(key, { at: Date.now() })
  },
}
