import { ownNote } from '@/service/session/ownNote'

const note = ownNote<{ prompt: string }>('unused_prompt')

/** A prompt that the user has paid for and not used yet. It waits for them, also after the app has ended. */
export const unusedPrompt = {
  get: () => note.read().prompt ?? '',
  keep: (prompt: string) => note.write({ prompt }),
  forget: note.remove,
}
