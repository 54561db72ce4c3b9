import { useSession } from '@/service/session/session'
import { localStore } from '@/utils/localStore'
import { asRecord, asText } from '@/utils/values'

/** What names its owner outlives a cleared cache and the login of another account. */
function place() {
  const owner = useSession().OWNER ?? ''
  return { owner, key: `unused_prompt_${owner}` }
}

/** A prompt that the user has paid for and not used yet. It waits for them, also after the app has ended. */
export const unusedPrompt = {
  get: () => asText(asRecord(localStore.get(place().key)).prompt),
  keep(prompt: string) {
    const { owner, key } = place()
    localStore.set(key, { owner, prompt })
  },
  forget: () => localStore.remove(place().key),
}
