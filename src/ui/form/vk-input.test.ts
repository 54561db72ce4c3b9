/*
 * Plays a composition by hand on a mounted `VkInput` whose parent trims each value. The plain
 * events carry no `isComposing`, so the field has to rely on the start and end events.
 */
import { expect, it } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import VkInput from './vk-input.vue'

it('a word that is being composed stays in a field whose browser does not tell of it', async () => {
  const text = ref('')
  const host = document.createElement('div')
  createApp(() =>
    h(VkInput, { modelValue: text.value, 'onUpdate:modelValue': (typed) => (text.value = typed.trim()) }),
  ).mount(host)
  const field = host.querySelector('input')!
  const type = async (typed: string) => {
    field.value = typed
    field.dispatchEvent(new Event('input'))
    await nextTick()
  }

  field.dispatchEvent(new Event('compositionstart'))
  await type('hai')
  expect([field.value, text.value]).toEqual(['hai', ''])

  await type(' 海 ')
  field.dispatchEvent(new Event('compositionend'))
  await nextTick()
  // The parent's trimmed value reaches the field only now, when it can no longer disturb the
  // composition.
  expect([field.value, text.value]).toEqual(['海', '海'])
})
