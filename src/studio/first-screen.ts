import { onMounted, ref, type Slot } from 'vue'

/** So many cards fill a phone's screen. */
const cardsInView = 3

/**
 * The cards of a studio, with what ends its page in the slot. Only what the user sees at first is drawn at once, and the
 * rest after the first frame: the tap that leads here is answered sooner.
 */
export default {
  props: ['cards'],
  setup({ cards }: { cards?: Slot }, { slots }: { slots: { default?: Slot } }) {
    const isPainted = ref(false)
    onMounted(() => requestAnimationFrame(() => requestAnimationFrame(() => (isPainted.value = true))))
    return () => {
      const all = cards?.() ?? []
      return isPainted.value ? [all, slots.default?.()] : [all.slice(0, cardsInView)]
    }
  },
}
