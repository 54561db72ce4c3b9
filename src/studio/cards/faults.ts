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

/** What is chosen from lists that are not there can't be seen, and is not ordered. `isUnseen`: something is chosen so. */
export const useListFault = (name: string, lists: () => ListState[], isUnseen: () => boolean) =>
  useFault(() => {
    if (!isUnseen()) return false
    if (lists().includes('failed')) return `${name}加载失败，请先重新加载`
    return lists().includes('loading') && `${name}加载中，请稍候`
  })
