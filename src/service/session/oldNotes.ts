import { storage } from '@/shell/storage'
import { localStore, type StorageEntry } from '@/utils/localStore'
import { asRecord, asText, type Fields } from '@/utils/values'

/** What older versions have kept without its owner's name, and how it stands in a note. */
const nameless: Record<string, (value: unknown) => Fields> = {
  extract_text_history: (texts) => ({ texts }),
  prompter_drafts_v1: (drafts) => ({ drafts }),
  prompter_store_v1: asRecord,
}
/** These named their owner only inside, so the next account's took their place. */
const photos = ['CERTIFICATE_crop', 'CERTIFICATE_background']

/** Gives old texts and photos to the account that has used the phone last. */
export function nameOwners() {
  const owner = asText(localStore.get('OWNER'))
  for (const [key, read] of Object.entries(nameless)) {
    const value = storage.get(key)
    if (value && localStore.set(`${key}_${owner}`, { ...read(value), owner })) storage.remove(key)
  }
  for (const name of photos) {
    const photo = asRecord(localStore.get(name))
    const { expiresAt } = asRecord(storage.get(`KEY_BOT_${name}`)) as Partial<StorageEntry>
    if (!photo.url || !expiresAt) continue
    localStore.set(`${name}_${asText(photo.owner)}`, photo, (expiresAt - Date.now()) / 1000)
    localStore.remove(name)
  }
}
