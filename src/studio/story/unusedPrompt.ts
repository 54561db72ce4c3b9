import { useUserStore } from '@/service/user'
import { localStore } from '@/utils/localStore'
import { asRecord, asText } from '@/utils/values'

const ownKey = () => `unused_prompt_${useUserStore().account}`

/** A prompt that the user has paid for and not used yet. It waits for them, also after the app has ended. */
export const unusedPrompt = {
  get: () => asText(asRecord(localStore.get(ownKey())).prompt),
  /** What names its owner outlives a cleared cache and the login of another account. */
  keep: (prompt: string) => localStore.set(ownKey(), { owner: useUserStore().account, prompt }),
  forget: () => localStore.remove(ownKey()),
}
