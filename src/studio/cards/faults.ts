import { inject, type InjectionKey, onUnmounted, provide } from 'vue'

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
