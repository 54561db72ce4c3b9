import { ownNote } from '@/service/session/ownNote'
import { fileOf, handleOf } from '@/shell/files'
import { keptFiles } from '@/shell/keptFiles'
import type { PickedFile } from '@/shell/media'

/** `copy` names the file that brings it back after a reload. */
const note = ownNote<PickedFile & { copy: string }>('VOICE_RECORDING', { seconds: 2_592_000 })

/** The voice that was recorded last. It can't be chosen again like a file, so it waits until it is used. */
export const keptRecording = {
  async read(): Promise<PickedFile | undefined> {
    const { copy, ...recording } = note.read() as PickedFile & { copy?: string }
    const content = copy && (await keptFiles.read(copy))
    if (!content) return undefined
    const { name, type } = recording
    return { ...recording, path: handleOf(new File([content], name, { type })) }
  },
  async write(recording?: PickedFile) {
    note.remove()
    const file = recording && fileOf(recording.path)
    const copy = file && (await keptFiles.write(file))
    if (copy) note.write({ ...recording, copy })
  },
}
