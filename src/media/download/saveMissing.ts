import { isAlbumClosed } from './notSaved'

/** What is missing of sets that were saved in part. */
const unfinished = new Map<string, string[]>()

/**
 * Saves files one after another until the signal aborts or the album turns out to be closed to the app. After a run that
 * has not saved them all, the next one for the same files saves only the others.
 */
export async function saveMissing(
  files: string[],
  signal: AbortSignal,
  save: (file: string, index: number, total: number) => Promise<unknown>,
) {
  const set = files.join('\n')
  const wanted = unfinished.get(set) ?? files
  const saved: string[] = []
  let isClosed = false
  for (const [index, file] of wanted.entries()) {
    try {
      await save(file, index, wanted.length)
      saved.push(file)
    } catch (error) {
      console.warn('[保存]', file, error)
      isClosed = isAlbumClosed(error)
    }
    if (signal.aborted || isClosed) break
  }
  const missing = wanted.filter((file) => !saved.includes(file))
  if (missing.length) unfinished.set(set, missing)
  else unfinished.delete(set)
  return { saved: saved.length, total: wanted.length, isClosed }
}
