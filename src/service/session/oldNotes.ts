import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { asRecord, asText, type Fields } from '@/utils/values'

/** What may lie on the phone without its owner's name, and how it stands in a note. */
const nameless: Record<string, (value: unknown) => Fields> = {
  extract_text_history: (texts) => ({ texts }),
  prompter_drafts_v1: (drafts) => ({ drafts }),
  prompter_store_v1: asRecord,
}

/** Gives it to the account that has used the phone last. */
export function nameOwners() {
  const owner = asText(localStore.get('OWNER'))
  for (const [key, read] of Object.entries(nameless)) {
    const value = storage.get(key)
    if (value && localStore.set(`${key}_${owner}`, { ...read(value), owner })) storage.remove(key)
  }
}
