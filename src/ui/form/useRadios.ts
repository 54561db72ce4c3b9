import { computed, nextTick, type Ref, shallowRef, useId } from 'vue'
import { showFailure } from '@/service/showFailure'
import { uiKit } from '@/utils/uiKit'
import type { Choice, ChoiceValue } from './choices'

/** Asked before another choice is taken. False keeps the old one. */
export type MayChoose<Value> = (value: Value) => boolean | Promise<boolean>

/** The radio buttons of a row, which share `name`. The one with the value `marked` is drawn as chosen. */
export function useRadios<Value extends ChoiceValue>(
  chosen: Ref<Value>,
  question: () => MayChoose<Value> | undefined = () => undefined,
) {
  /** Looks chosen from the tap on, while the page is still asking. */
  const tapped = shallowRef<Value>()
  const marked = computed(() => tapped.value ?? chosen.value)

  async function choose({ value, unavailable }: Pick<Choice<Value>, 'value' | 'unavailable'>) {
    const mayChoose = question()
    tapped.value = value
    if (unavailable) uiKit.toast(unavailable)
    else if (!mayChoose || (await isAllowed(value, mayChoose))) chosen.value = value
    // The phone has marked the tapped one by itself. Only what was drawn as marked can be drawn as not marked.
    await nextTick()
    if (tapped.value === value) tapped.value = undefined
  }

  /** An answer that comes after the next tap counts no more. */
  async function isAllowed(value: Value, mayChoose: MayChoose<Value>) {
    try {
      return (await mayChoose(value)) && tapped.value === value
    } catch (error) {
      showFailure(error, '切换失败，请重试')
      return false
    }
  }
  return { name: useId(), marked, choose }
}
