import { onUnmounted, toRaw, unref, watch } from 'vue'
import { useUserStore } from '@/service/user'
import { onPageHide, onPageUnload, usePage } from '@/shell/pages/hooks'
import { visitStorage } from '@/shell/storage'
import { asRecord, asText, type Fields, isRecord } from '@/utils/values'

/** How far the last submit got: on its way to the service, or taken and not yet answered by the user. */
export type Stage = '' | 'sent' | 'taken'

/** The handle of a local file, which a reload makes worthless. */
const isGone = (value: unknown): boolean =>
  isRecord(value)
    ? !asText(value.url).startsWith('http') && Object.values(value).some(isGone)
    : asText(value).startsWith('blob:')

/** Pages that were left while their order was on its way. A reload forgets them, and with them the answer. */
const awaited = new Set<string>()

const isEmpty = (value: unknown) => value == null || value === '' || (Array.isArray(value) && !value.length)

/** Read past Vue, so that whoever asks does not follow each field. */
const textsOf = (form: object): Record<string, string | undefined> =>
  Object.fromEntries(
    Object.entries(toRaw(form)).map(([field, value]) => [field, JSON.stringify(unref(value))]),
  )

/**
 * Phones drop pages in the background. A half-filled form lies in the browser tab's storage for as long as its page
 * lives, and comes back after a reload, to the same user. What a visitor has typed goes to whoever signs in.
 */
export function useKeptForm<Form extends object>(form: Form) {
  const { id, route } = usePage()
  const user = useUserStore()
  const key = `form:${id}`
  const nextKey = `form:${route}`
  const sentKey = `sent:${route}`
  let stage: Stage = ''
  let waiting: ReturnType<typeof setTimeout> | undefined

  /** Each field as the app has filled it in, by a default, a template or a work. All else is the user's own. */
  let given = textsOf(form)
  const ownFields = () => {
    const now = textsOf(form)
    return Object.keys(now).filter((field) => now[field] !== given[field])
  }

  let hasEnded = false
  let waitsWhenLeft = false
  /** The first account that was signed in while the page lived. */
  let owner = user.account

  function save() {
    clearTimeout(waiting)
    if (!hasEnded) visitStorage.set(key, { form, stage, owner, own: ownFields() })
  }
  function note(newStage: Stage) {
    stage = newStage
    save()
    if (hasEnded) leave()
  }
  /** What the app fills in by itself is no change of the user's. What was theirs stays so, even if it is mended. */
  function asGiven(fill: () => unknown) {
    const own = ownFields()
    fill()
    const now = textsOf(form)
    for (const field of own) now[field] = given[field]
    given = now
  }
  /** What the service has taken waits for nobody. */
  const noteOrdered = (ordered: Form) => void (given = textsOf(ordered))

  /** The app itself leads the user elsewhere, and what they have typed waits for their next visit. */
  const keepForNextVisit = () => visitStorage.set(nextKey, { form, owner, own: ownFields() })
  /** From now on, what is the user's own waits for their next visit, however they leave. */
  const keepWhenLeft = () => void (waitsWhenLeft = true)
  /** An order that is on its way may still succeed: only a reload before its answer brings the form back. */
  function noteAwaited() {
    if (stage === 'sent') {
      awaited.add(id)
      visitStorage.set(sentKey, { form, stage, owner, own: ownFields(), id })
    } else if (awaited.delete(id) && asRecord(visitStorage.get(sentKey)).id === id)
      visitStorage.remove(sentKey)
  }
  function leave() {
    if (waitsWhenLeft) noteAwaited()
    const own = ownFields().filter((field) => !isEmpty(form[field as keyof Form]))
    if (!waitsWhenLeft || stage === 'sent' || !own.length) return
    const left = asRecord(visitStorage.get(nextKey))
    const others = asText(left.owner) === owner ? asRecord(left.form) : {}
    const values = Object.fromEntries(own.map((field) => [field, form[field as keyof Form]]))
    visitStorage.set(nextKey, { form: { ...others, ...values }, owner })
  }

  /** After a reload: fills the form; answers how far its submit got, or nothing when this is a new visit. */
  const restoreOwn = () => fillFrom(asRecord(visitStorage.get(key)))
  /** The same, and a new visit gets what waits for it. */
  function restore(): Stage | undefined {
    const stage = restoreOwn()
    const left = asRecord(visitStorage.get(nextKey))
    // Its user has signed out, and may come back.
    if (left.owner && left.owner === user.OWNER && !user.isOwner) return stage
    const sent = asRecord(visitStorage.get(sentKey))
    if (stage === undefined && sent.owner === user.OWNER && !awaited.has(asText(sent.id))) {
      visitStorage.remove(sentKey)
      return fillFrom(sent)
    }
    visitStorage.remove(nextKey)
    if (stage === undefined) fillFrom(left)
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
    const texts = textsOf(form)
    const isOwn = (field: string) => !Array.isArray(kept.own) || kept.own.includes(field)
    for (const field of Object.keys(values)) if (!isOwn(field)) given[field] = texts[field]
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
  /** The next visit may begin while the page still slides away. */
  function end() {
    if (hasEnded) return
    clearTimeout(waiting)
    hasEnded = true
    visitStorage.remove(key)
    leave()
  }
  onPageUnload(end)
  onUnmounted(end)
  return { restore, restoreOwn, note, asGiven, noteOrdered, keepForNextVisit, keepWhenLeft }
}
