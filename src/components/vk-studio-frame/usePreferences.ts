/*
 * Stores chosen form fields under the studio's key and puts them back on the next visit. The
 * caller must run `restore` before `remember`: the watchers start with `remember`, so restored
 * values are not taken for changes by the user. `note` follows the same course, from untouched to
 * restored to changed.
 */
import { computed, onUnmounted, ref, watch } from 'vue'
import { storage } from '@/shell/storage'
import type { PriceList } from '@/utils/points'
import { asRecord, type Fields } from '@/utils/values'
import type { Studio, StudioForm } from './studio'

const notes = {
  changed: { short: '已记住偏好', long: '已记录你的偏好，下次进入自动填充' },
  restored: { short: '按你的偏好', long: '已按你的偏好填充' },
  untouched: { short: '系统默认', long: '当前为系统默认值' },
}

/** Remembers the options of a studio from one visit to the next. */
export function usePreferences<Form extends StudioForm>(
  studio: Studio<Form>,
  form: Form,
  prices: () => PriceList,
) {
  const settings = studio.remembers
  const state = ref<keyof typeof notes>('untouched')
  const note = computed(() => settings && notes[state.value])
  let typing: ReturnType<typeof setTimeout> | undefined

  // The studio's own `accept` decides first, then the choices of the option row as the form stands
  // now; a field with neither needs only a value that is not empty.
  function isOffered(field: string, value: unknown): boolean {
    const accept = settings?.accept?.[field as keyof typeof settings.accept]
    if (accept) return accept(value)
    const row = studio.options.find((option) => option.field === field)
    if (!row) return Boolean(value)
    const choices = typeof row.choices === 'function' ? row.choices(form, prices()) : row.choices
    return choices.some((choice) => choice.value === value)
  }

  /** Older versions of the app kept the record as a text of its own. */
  function stored(): Fields {
    // A record that cannot be parsed counts as empty, so the page opens with its defaults.
    try {
      const value = storage.get(settings!.key)
      return asRecord(typeof value === 'string' ? JSON.parse(value) : value)
    } catch {
      return {}
    }
  }
  function save() {
    const own = Object.fromEntries(settings!.fields.map((field) => [field, form[field]]))
    // Laid over the stored record, so fields that belong to other pages with the same key survive.
    storage.set(settings!.key, JSON.stringify({ ...stored(), ...own }))
  }

  function restore() {
    if (!settings) return
    const record = stored()
    // One by one: a model that comes back may offer more of what follows.
    for (const field of settings.fields) {
      if (!isOffered(field, record[field])) continue
      form[field] = record[field] as Form[typeof field]
      state.value = 'restored'
    }
  }

  /** From here on, changes are the user's own. */
  function remember() {
    if (!settings) return
    // The prompt changes with each keystroke, so it gets its own watcher, which saves only after a
    // second without typing.
    const options = settings.fields.filter((field) => field !== 'prompt')
    watch(
      () => options.map((field) => form[field]),
      () => {
        state.value = 'changed'
        save()
      },
    )
    if (!settings.fields.includes('prompt')) return
    watch(
      () => form.prompt,
      () => {
        clearTimeout(typing)
        typing = setTimeout(save, 1000)
      },
    )
  }
  onUnmounted(() => {
    // Saves a text whose second has not yet passed. `typing` stays set after the timer has run, so
    // the same values may be written once more.
    if (typing) save()
    clearTimeout(typing)
  })
  return { restore, remember, note }
}
