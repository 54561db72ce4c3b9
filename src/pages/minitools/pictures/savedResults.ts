import { ownNote } from '@/service/session/ownNote'
import { fileOf, handleOf, isLocalFile } from '@/shell/files'
import { keptFiles } from '@/shell/keptFiles'

const isHandle = (value: unknown): value is string => typeof value === 'string' && isLocalFile(value)

/** Stands for a file in what is written down. */
interface Place {
  file: string
}
const isPlace = (value: unknown): value is Place =>
  typeof value === 'object' && value !== null && 'file' in value

const replaced = <Result extends object>(result: Result, change: (value: unknown) => unknown) =>
  Object.fromEntries(Object.entries(result).map(([field, value]) => [field, change(value)]))

/**
 * Results of a tool that outlive its page when the phone ends the app, or loads the page anew, to free its memory: they
 * may be paid for. Their files lie beside a note that names their owner.
 */
export function savedResults<Result extends object>(tool: string) {
  const note = ownNote<{ results: object[]; files: string[] }>(`RESULTS_${tool}`, { isOfPage: true })
  let last: Promise<unknown> = Promise.resolve()
  const inTurn = <Answer>(job: () => Promise<Answer>): Promise<Answer> => {
    const turn = last.then(job)
    last = turn.catch(() => undefined)
    return turn
  }

  async function drop() {
    const { files = [] } = note.read()
    note.remove()
    await Promise.all(files.map(keptFiles.remove))
  }

  return {
    drop: () => inTurn(drop),
    write(results: Result[]) {
      // The page may free its files before their turn comes.
      const files = new Map<unknown, File>()
      for (const value of results.flatMap((result) => Object.values(result))) {
        const file = isHandle(value) && fileOf(value)
        if (file) files.set(value, file)
      }
      return inTurn(async () => {
        await drop()
        const places = new Map<unknown, Place>()
        for (const [handle, content] of files) {
          const file = await keptFiles.write(content)
          if (!file) return
          places.set(handle, { file })
        }
        const texts = results.map((result) => replaced(result, (value) => places.get(value) ?? value))
        note.write({ results: texts, files: [...places.values()].map(({ file }) => file) })
      })
    },
    /** Nothing where a file is missing. */
    read: () =>
      inTurn(async (): Promise<Result[]> => {
        const { results = [], files = [] } = note.read()
        const found = new Map<string, Blob>()
        for (const name of files) {
          const content = await keptFiles.read(name)
          if (!content) return []
          found.set(name, content)
        }
        const handle = (value: unknown) => {
          const content = isPlace(value) && found.get(value.file)
          if (!content) return value
          const ending = content.type === 'image/png' ? 'png' : 'jpg'
          return handleOf(new File([content], `picture.${ending}`, { type: content.type }))
        }
        return results.map((result) => replaced(result, handle) as Result)
      }),
  }
}
