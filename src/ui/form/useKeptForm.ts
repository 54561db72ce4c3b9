import { onUnmounted, watch } from 'vue'
import { useUserStore } from '@/service/user'
import { onPageHide, usePage } from '@/shell/pages/hooks'
import { visitStorage } from '@/shell/storage'
import { asRecord, asText, type Fields, isRecord } from '@/utils/values'

/** How far the last submit got: on its way to the service, or taken and not yet answered by the user. */
export type Stage = '' | 'sent' | 'taken'

/** The handle of a local file, which a reload makes worthless. */
const isGone = (value: unknown): boolean =>
  isRecord(value)
    ? !asText(value.url).startsWith('http') && Object.values(value).some(isGone)
    : asText(value).startsWith('blob:')

/**
 * Phones drop pages in the background. A half-filled form lies in the browser tab's storage for as long as its page
 * lives, and comes back after a reload, to the same user. What a visitor has typed goes to whoever signs in.
 */
export function useKeptForm<Form extends object>(form: Form) {
  const { id, route } = usePage()
  const user = useUserStore()
  const key = `form:${id}`
  const nextKey = `form:${route}`
  let stage: Stage = ''
  let waiting: ReturnType<typeof setTimeout> | undefined

  let hasEnded = false
  /** The first account that was signed in while the page lived. */
  let owner = user.account

  function save() {
    clearTimeout(waiting)
    if (!hasEnded) visitStorage.set(key, { form, stage, owner })
  }
  function note(newStage: Stage) {
    stage = newStage
    save()
  }

  /** The app itself leads the user elsewhere, and what they have typed waits for their next visit. */
  const keepForNextVisit = () => visitStorage.set(nextKey, { form, owner })

  /** After a reload: fills the form; answers how far its submit got, or nothing when this is a new visit. */
  const restoreOwn = () => fillFrom(asRecord(visitStorage.get(key)))
  /** The same, and a new visit gets what waits for it. */
  function restore(): Stage | undefined {
    const left = visitStorage.get(nextKey)
    visitStorage.remove(nextKey)
    const stage = restoreOwn()
    if (stage === undefined) fillFrom(asRecord(left))
    return stage
  }
  function fillFrom(kept: Fields): Stage | undefined {
    if (!isRecord(kept.form)) return undefined
    const keptOwner = asText(kept.owner)
    // Nor does another account get what a link or another page had filled in.
    if (keptOwner && keptOwner !== user.OWNER) {
      save()
      return ''
    }
    owner = keptOwner || owner
    const fields = Object.entries(kept.form).filter(([field, value]) => field in form && !isGone(value))
    const values: Fields = Object.fromEntries(
      fields.map(([field, value]) => [
        field,
        Array.isArray(value) ? value.filter((part) => !isGone(part)) : value,
      ]),
    )
    Object.assign(form, values)
    return (stage = asText(kept.stage) as Stage)
  }

  watch(
    () => form,
    () => {
      clearTimeout(waiting)
      waiting = setTimeout(save, 300)
    },
    { deep: true },
  )
  // At once: the app may be about to start anew.
  watch(
    () => user.account,
    (account) => {
      if (owner || !account) return
      owner = account
      save()
    },
    { flush: 'sync' },
  )
  onPageHide(save)
  onUnmounted(() => {
    clearTimeout(waiting)
    hasEnded = true
    visitStorage.remove(key)
  })
  return { restore, restoreOwn, note, keepForNextVisit }
}
