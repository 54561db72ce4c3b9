import { onUnmounted, shallowReactive, toRaw, unref, watch } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { useUserStore } from '@/service/user'
import { fileOf, isLocalFile } from '@/shell/files'
import { pageStack } from '@/shell/pages'
import { onPageHide, onPageUnload, usePage } from '@/shell/pages/hooks'
import { visitStorage } from '@/shell/storage'
import { asRecord, asText, type Fields, isRecord } from '@/utils/values'

/** The form of a page that lives, for a reload: `form:ID` in the storage of the visit. The page writes it at each change. */
interface Kept {
  form: object
  /** The account that it belongs to; "" for a visitor. */
  owner: string
  /** See `given` below. */
  given: Fields
}

/** A form in which the user has written, for the next visit to its place. */
interface Waiting {
  /** The page that it was written on. */
  id: string
  form: object
}

/** Seconds. */
const month = 2_592_000
/** The one in view last is the last. With a single one, a work that is made again could cost an older draft. */
const lastTwo = (forms: Waiting[]) =>
  forms.filter(({ id }, index) => !forms.slice(index + 1).some((later) => later.id === id)).slice(-2)
const formsAt = (place: string) =>
  ownNote<{ forms: Waiting[] }>(`FORMS_${place}`, {
    seconds: month,
    isOfPage: true,
    join: (own, begun) => ({ forms: lastTwo([...own.forms, ...begun.forms]) }),
  })

/** The pages whose forms are being sent. */
const beingSent = shallowReactive(new Set<string>())

/** A file of the phone, which a reload makes worthless. */
const isGone = (value: unknown): boolean =>
  isRecord(value)
    ? !asText(value.url).startsWith('http') && Object.values(value).some(isGone)
    : isLocalFile(asText(value)) && !fileOf(asText(value))

/** No words and no media. Options always have a value, and `null` is a choice that the page makes by itself. */
export const isBlank = (value: unknown): boolean =>
  value === '' || (typeof value === 'object' && value !== null && Object.values(value).every(isBlank))

/** The fields of a form in which the user writes. All others are choices. */
export const writtenFields = (form: object) =>
  Object.keys(form).filter((field) => {
    const value = unref((toRaw(form) as Fields)[field])
    return field === 'prompt' || Array.isArray(value) || isBlank(value)
  })

/** Pages find out by themselves what else belongs to an id or an address, such as the length of a clip. */
export const choiceIn = (part: unknown) => (isRecord(part) ? part.id || part.url || part : part)
const textOf = (value: unknown) => JSON.stringify(value, (_, part: unknown) => choiceIn(part))

/**
 * Phones drop pages, and users leave a form and come back to it: a page's form is there again after a reload. With a
 * `place`, such as the page's route, what the user has written also waits there for the next visit. Only its owner gets
 * a form back; what a visitor has written goes to whoever signs in.
 */
export function useKeptForm<Form extends object>(form: Form, place?: string) {
  const { id } = usePage()
  const user = useUserStore()
  const ownKey = `form:${id}`
  const note = place === undefined ? undefined : formsAt(place)

  /** Read past Vue, so that whoever asks does not follow each field. */
  const valueOf = (field: string, source: object = form) => unref((toRaw(source) as Fields)[field])
  const written = writtenFields(form)
  const textsOf = (source: object) =>
    Object.fromEntries(written.map((field) => [field, textOf(valueOf(field, source))]))

  /** The form as the page began. */
  const first: Fields = textsOf(form)
  /** What the page, a template or a work has filled in, and what was ordered. All else is the user's own. */
  let given = first
  /** The first account that was signed in while the page lived. */
  let owner = user.account
  let hasEnded = false
  /** The visit has looked for a form, and would take one. */
  let isOpenToForms = false
  let waiting: ReturnType<typeof setTimeout> | undefined

  function hasWritten() {
    const now = textsOf(form)
    return written.some((field) => now[field] !== given[field] && !isBlank(valueOf(field)))
  }

  function save() {
    clearTimeout(waiting)
    if (!hasEnded) visitStorage.set(ownKey, { form, owner, given } satisfies Kept)
  }
  /** Brings the place's note in line with the form. `isLast`: it was in view until now. */
  function putAway(isLast: boolean) {
    note?.change(({ forms = [] }) => {
      const own: Waiting[] = hasWritten() ? [{ id, form }] : []
      const others = forms.filter((one) => one.id !== id)
      const now = isLast ? [...others, ...own] : forms.flatMap((one) => (one.id === id ? own : one))
      return now.length ? { forms: lastTwo(now) } : undefined
    })
  }
  function keep() {
    save()
    putAway(true)
  }
  /** The next visit may begin while the page still slides away. */
  function end() {
    if (hasEnded) return
    clearTimeout(waiting)
    hasEnded = true
    visitStorage.remove(ownKey)
    putAway(false)
  }

  function fill(left: object) {
    const isHere = (value: unknown) => !isGone(value)
    for (const [field, value] of Object.entries(left))
      if (field in form && isHere(value))
        Object.assign(form, { [field]: Array.isArray(value) ? value.filter(isHere) : value })
  }

  /** Fills the form after a reload. False: this is a new visit. */
  function restore(): boolean {
    const kept = visitStorage.get(ownKey) as Kept | undefined
    if (!kept) return false
    // Nor does another account get what a link or another page had filled in.
    if (kept.owner && kept.owner !== user.OWNER) {
      save()
      return true
    }
    given = asRecord(kept.given)
    owner = kept.owner || owner
    fill(kept.form)
    return true
  }

  /**
   * For a new visit: takes the form that was in view last, unless its page is still open or sends it. A visit that
   * `brings` something else takes none, but for the very page that the browser's way forward has brought back.
   */
  function takeUp(brings = false) {
    isOpenToForms = !brings
    const isFree = (one: Waiting) => !brings && !pageStack.isOpen(one.id) && !beingSent.has(one.id)
    const forms = [...(note?.read().forms ?? [])].reverse()
    const taken = forms.find((one) => one.id === id) ?? forms.find(isFree)
    if (!taken) return
    fill(taken.form)
    // Remembered options may have filled in the same words before.
    given = first
    note?.change(({ forms = [] }) => ({ forms: forms.filter((one) => one.id !== taken.id) }))
    keep()
  }

  /** No other visit takes the form while it is being sent. What the service has taken, `sending` removes from it. */
  async function send<Result>(sending: () => Promise<Result>): Promise<Result> {
    isOpenToForms = false
    beingSent.add(id)
    try {
      return await sending()
    } finally {
      save()
      putAway(false)
      beingSent.delete(id)
    }
  }
  /** What the app fills in by itself is no change of the user's. Answers whether that were words or media. */
  function asGiven(change: () => unknown): boolean {
    const before = textsOf(form)
    change()
    const now = textsOf(form)
    const changed = written.filter((field) => now[field] !== before[field])
    const filled = changed.filter((field) => before[field] === given[field])
    given = { ...given, ...Object.fromEntries(filled.map((field) => [field, now[field]])) }
    return changed.some((field) => !isBlank(valueOf(field)))
  }
  /** What the service has taken waits for nobody. */
  function noteOrdered(ordered: Form) {
    given = textsOf(ordered)
    putAway(false)
  }

  watch(
    () => form,
    () => {
      clearTimeout(waiting)
      waiting = setTimeout(save, 300)
    },
    { deep: true },
  )
  /** A form may still wait for whoever signs in here, or come back from an order that was refused. */
  const lookAgain = () => void (isOpenToForms && !hasWritten() && takeUp())
  watch(() => beingSent.size, lookAgain)
  // At once: the app may be about to start anew.
  watch(
    () => user.account,
    (account) => {
      if (!account || (owner && owner !== account)) return
      owner = account
      lookAgain()
      save()
    },
    { flush: 'sync' },
  )
  onPageHide(keep)
  onPageUnload(end)
  onUnmounted(end)
  return { restore, takeUp, send, asGiven, noteOrdered }
}
