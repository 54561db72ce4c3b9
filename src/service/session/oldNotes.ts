import { storage, visitStorage } from '@/shell/storage'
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

/** Forms waited in the storage of the visit, with a copy on the phone for the next one. */
function moveForms() {
  const inVisit = visitStorage.keys().filter((key) => /^(draft|sent):/.test(key))
  const { records } = asRecord(localStore.get('ENDED_VISIT'))
  const left = [
    ...(Array.isArray(records) ? records : []),
    ...inVisit.map((key) => [key, visitStorage.get(key)]),
  ]
  for (const [key, record] of left as [string, Fields][]) {
    const { id, form, owner } = record
    const name = `FORMS_${key.replace(/^(draft|sent):/, '')}_${asText(owner)}`
    if (owner) localStore.set(name, { forms: [{ id, form }], owner }, 2_592_000)
  }
  inVisit.forEach(visitStorage.remove)
  localStore.remove('ENDED_VISIT')
}

/** Gives old texts and photos to the account that has used the phone last. */
export function nameOwners() {
  moveForms()
  // Results of small tools, whose files would stay for good.
  const results = storage.keys().filter((key) => key.startsWith('KEY_BOT_RESULTS_'))
  results.forEach(storage.remove)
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
