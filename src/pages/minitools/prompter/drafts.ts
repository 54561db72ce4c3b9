import { ownNote } from '@/service/session/ownNote'
import { nameDraft, type PrompterDraft } from './script'

const note = ownNote<{ drafts: readonly PrompterDraft[] }>('prompter_drafts_v1')
export const mostDrafts = 20

/** The newest first. */
export const readDrafts = () => note.read().drafts ?? []
export const followDrafts = note.follow

/** Answers whether the phone has kept them. If not, the old ones stay. */
export function writeDrafts(drafts: readonly PrompterDraft[]): boolean {
  const old = readDrafts()
  const isKept = note.write({ drafts }) === 'phone'
  if (!isKept) note.write({ drafts: old })
  return isKept
}

/** The drafts with this one on top, in place of an older one of its name. */
export function withDraft(typedName: string, text: string): PrompterDraft[] {
  const drafts = readDrafts()
  const name = nameDraft(typedName, text, drafts)
  return [{ name, text, time: Date.now() }, ...drafts.filter((draft) => draft.name !== name)]
}

export const addDraft = (typedName: string, text: string) => writeDrafts(withDraft(typedName, text))
