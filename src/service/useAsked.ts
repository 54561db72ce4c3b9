import { ref, shallowRef } from 'vue'
import { failureText } from './showFailure'

/** Something that the service is asked for again and again. Only the newest question counts. */
export function useAsked<Answer, Params extends unknown[]>(
  ask: (...params: Params) => Promise<Answer>,
  otherwise: string,
) {
  /** The last answer stays until the next one is there. */
  const answer = shallowRef<Answer>()
  const isLoading = ref(false)
  /** Why the newest question has no answer. */
  const fault = ref('')
  let lastAsked = 0

  async function load(...params: Params) {
    const asked = ++lastAsked
    isLoading.value = true
    fault.value = ''
    try {
      const latest = await ask(...params)
      if (asked === lastAsked) answer.value = latest
    } catch (error) {
      if (asked === lastAsked) fault.value = failureText(error, otherwise) || otherwise
    } finally {
      if (asked === lastAsked) isLoading.value = false
    }
  }
  return { answer, isLoading, fault, load }
}
