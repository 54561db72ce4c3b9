import { type Component, defineAsyncComponent, ref, watch } from 'vue'
import { dialogs } from './dialogs'
import { withLoading } from './dialogs/loading'
import { wasCancelled } from './failure'

/**
 * A component whose code follows after the first frame. On a bad network it is asked for until it arrives. Until then
 * `place` stands there, so that what is below it doesn't move.
 */
export const lateComponent = <Late extends Component>(
  loader: () => Promise<{ default: Late }>,
  place?: Component,
) =>
  defineAsyncComponent({
    loader,
    loadingComponent: place,
    delay: 0,
    onError: (_error, retry, _fail, attempts) => setTimeout(retry, attempts * 1000),
  })

/** Answers a tap whose code is not there yet. Whether it has come; if not, the user knows. */
export async function hasCode(loader: () => Promise<unknown>): Promise<boolean> {
  try {
    await withLoading('加载中...', loader)
    return true
  } catch (error) {
    if (!wasCancelled(error)) dialogs.toast({ title: '加载失败，请重试' })
    return false
  }
}

/** Turns true with the condition and stays so: what comes with its first use must still be there to fade out. */
export function useEver(condition: () => boolean) {
  const hasBeen = ref(false)
  watch(condition, (is) => is && (hasBeen.value = true), { immediate: true, flush: 'sync' })
  return hasBeen
}
