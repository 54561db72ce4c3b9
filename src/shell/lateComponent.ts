import { type Component, defineAsyncComponent, ref, watch } from 'vue'

/** A component whose code follows after the first frame. On a bad network it is asked for until it arrives. */
export const lateComponent = <Late extends Component>(loader: () => Promise<{ default: Late }>) =>
  defineAsyncComponent({
    loader,
    onError: (_error, retry, _fail, attempts) => setTimeout(retry, attempts * 1000),
  })

/** Turns true with the condition and stays so: what comes with its first use must still be there to fade out. */
export function useEver(condition: () => boolean) {
  const hasBeen = ref(false)
  watch(condition, (is) => is && (hasBeen.value = true), { immediate: true, flush: 'sync' })
  return hasBeen
}
