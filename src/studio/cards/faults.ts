import { inject, type InjectionKey, onUnmounted, provide } from 'vue'
import type { ListState } from '@/ui/list/usePagedList'

type Fault = () => string | false
const faultsKey: InjectionKey<Set<Fault>> = Symbol('faults')

/** For a page that orders something: what its cards first say against it. */
export function collectFaults() {
  const faults = new Set<Fault>()
  provide(faultsKey, faults)
  return () => [...faults].map((fault) => fault()).find(Boolean)
}

/** Stops the page's order, for as long as the card is there and names a reason. */
export function useFault(fault: Fault) {
  const faults = inject(faultsKey, undefined)
  faults?.add(fault)
  onUnmounted(() => faults?.delete(fault))
}

/** What is chosen from a list can't be seen, and is not ordered, until the list is there. */
export const useListFault = (name: string, state: () => ListState, isChosen: () => boolean) =>
  useFault(() => {
    if (!isChosen()) return false
    if (state() === 'loading') return `${name}加载中，请稍候`
    return state() === 'failed' && `${name}加载失败，请先重新加载`
  })
