import { computed, onUnmounted, ref, watch } from 'vue'
import { readOptions, typedOptions, writeOptions } from '@/service/session/ownThings'
import { useUserStore } from '@/service/user'
import { onPageHide } from '@/shell/pages/hooks'
import type { Memory, Offered, StudioForm } from './studio'

const notes = {
  changed: { short: '已记住偏好', long: '已记录你的偏好，下次进入自动填充' },
  restored: { short: '按你的偏好', long: '已按你的偏好填充' },
  untouched: { short: '系统默认', long: '当前为系统默认值' },
}

/** Remembers the options of a studio from one visit to the next. */
export function useMemory<Form extends StudioForm>(memory: Memory<Form> | undefined, form: Form) {
  const state = ref<keyof typeof notes>('untouched')
  const note = computed(() => memory && notes[state.value])
  const hasRestored = ref(false)
  const offers = Object.entries(memory?.fields ?? {}) as [keyof Form & string, Offered<Form, unknown>][]

  function isOffered(offered: Offered<Form, unknown>, value: unknown) {
    if (offered === true) return Boolean(value)
    return (typeof offered === 'function' ? offered(form) : offered).includes(value)
  }

  const user = useUserStore()
  const isTyped = (field: string) => typedOptions.includes(field)
  /** A visitor neither sees nor replaces the words of the account that was signed in last. */
  const isOpen = (field: string) => !isTyped(field) || user.isOwner

  /** What is handed over has its own words, or none, and one copy is asked for. */
  const isOfOneWork = (field: string) => isTyped(field) || field === 'mode' || field === 'count'

  function save() {
    if (!memory) return
    const own = offers.filter(([field]) => isOpen(field)).map(([field]) => [field, form[field]])
    writeOptions(memory.key, { ...readOptions(memory.key), ...Object.fromEntries(own) })
  }

  /** `isGiven`: the page begins with something that another page has left. */
  function restore(isGiven = false) {
    if (!memory) return
    const record = readOptions(memory.key)
    // One by one: a model that comes back may offer more of what follows.
    for (const [field, offered] of offers) {
      if (!isOpen(field) || (isGiven && isOfOneWork(field)) || !isOffered(offered, record[field])) continue
      form[field] = record[field] as Form[typeof field]
      state.value = 'restored'
      hasRestored.value = true
    }
  }

  const valuesOf = (wanted: (field: string) => boolean) =>
    JSON.stringify(offers.flatMap(([field]) => (wanted(field) ? [form[field]] : [])))
  const options = () => valuesOf((field) => !isTyped(field))
  const words = () => valuesOf(isTyped)
  let untouched = ''

  /** What the form holds now was filled in by loading, and is no change of the user's. */
  const takeAsGiven = () => void (untouched = options() + words())
  function saveChange() {
    if (options() + words() === untouched) return
    takeAsGiven()
    state.value = 'changed'
    save()
  }

  /** The prompt leaves with its order. Should that be refused, the kept form has it. */
  function letPromptGo() {
    if (!offers.some(([field]) => field === 'prompt')) return
    takeAsGiven()
    writeOptions(memory!.key, { ...readOptions(memory!.key), prompt: '' })
  }

  let typing: ReturnType<typeof setTimeout> | undefined
  watch(options, saveChange)
  watch(words, () => {
    clearTimeout(typing)
    typing = setTimeout(saveChange, 1000)
  })
  // Also before a reload.
  onPageHide(saveChange)
  onUnmounted(() => clearTimeout(typing))
  return { restore, takeAsGiven, saveChange, save, letPromptGo, note, hasRestored }
}
