import { storage } from '@/shell/storage'
import { asNumber, asText, rowsOf } from '@/utils/values'
import { nameDraft, type PrompterDraft } from './script'

const key = 'prompter_drafts_v1'
export const mostDrafts = 20

/** The newest first. */
export function readDrafts(): PrompterDraft[] {
  return rowsOf(storage.get(key)).map(({ name, text, time }) => ({
    name: asText(name),
    text: asText(text),
    time: asNumber(time),
  }))
}

/** Answers whether the phone has kept them. If not, the old ones stay. */
export function writeDrafts(drafts: readonly PrompterDraft[]): boolean {
  const old = readDrafts()
  const isKept = storage.set(key, drafts)
  if (!isKept) storage.set(key, old)
  return isKept
}

/** The drafts with this one on top, in place of an older one of its name. */
export function withDraft(typedName: string, text: string): PrompterDraft[] {
  const drafts = readDrafts()
  const name = nameDraft(typedName, text, drafts)
  return [{ name, text, time: Date.now() }, ...drafts.filter((draft) => draft.name !== name)]
}

export const addDraft = (typedName: string, text: string) => writeDrafts(withDraft(typedName, text))
