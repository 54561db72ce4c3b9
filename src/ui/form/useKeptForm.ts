import { onUnmounted, toRaw, unref, watch } from 'vue'
import { useUserStore } from '@/service/user'
import { fileOf, isLocalFile } from '@/shell/files'
import { onPageHide, onPageUnload, usePage } from '@/shell/pages/hooks'
import { visitStorage } from '@/shell/storage'
import { asRecord, asText, type Fields, isRecord } from '@/utils/values'
import { endedVisit } from './endedVisit'

/**
 * Phones drop pages, and users leave a form and come back to it. What they have written waits in the storage of their
 * visit, which ends with the browser's tab, but not when the phone ends that (see `endedVisit`). Each record holds one
 * whole form, and no two are ever mixed:
 *
 * - `form:ID`, of a page that lives. The page writes it after each change, and reads it after a reload.
 * - `draft:PLACE`, the last one in which the user has written. A page writes it as it is left; the next visit there
 *   reads it, unless that brings a work, a template or words of its own.
 * - `sent:PLACE`, of an order that was on its way when its page was left. The page writes it then, and removes it at the
 *   answer. After a reload nobody hears that one, so the next visit reads the record and tells.
 *
 * Only its owner gets a form back; what a visitor has written goes to whoever signs in.
 */
interface Kept {
  form: Fields
  stage: Stage
  /** The account that it belongs to; "" for a visitor. */
  owner: string
  /** See `given` below. */
  given: Fields
  writtenAt: number
  /** The page, and the run of the app that it lived in. */
  id: string
  run: number
}

/** How far the last submit got: on its way to the service, or taken and not yet answered by the user. */
export type Stage = '' | 'sent' | 'taken'

const thisRun = Date.now()

const read = (key: string) => {
  const kept = visitStorage.get(key)
  return isRecord(kept) && isRecord(kept.form) ? (kept as unknown as Kept) : undefined
}

/** A file of the phone, which a reload makes worthless. */
const isGone = (value: unknown): boolean =>
  isRecord(value)
    ? !asText(value.url).startsWith('http') && Object.values(value).some(isGone)
    : isLocalFile(asText(value)) && !fileOf(asText(value))

/** No words and no media. Options always have a value, and `null` is a choice that the page makes by itself. */
export const isBlank = (value: unknown): boolean =>
  value === '' || (typeof value === 'object' && value !== null && Object.values(value).every(isBlank))

/** Without what pages find out by themselves: the length of a clip, and all that a catalogue tells by an id. */
const textOf = (value: unknown) =>
  JSON.stringify(value, (key, part: unknown) =>
    key === 'seconds' ? undefined : isRecord(part) && part.id ? part.id : part,
  )

/** With a `place`, such as the page's route, the form also waits there for the next visit. */
export function useKeptForm<Form extends object>(form: Form, place?: string) {
  const { id } = usePage()
  const user = useUserStore()
  const [ownKey, draftKey, sentKey] = [`form:${id}`, `draft:${place}`, `sent:${place}`]

  /** Read past Vue, so that whoever asks does not follow each field. */
  const valueOf = (field: string, source: object = form) => unref((toRaw(source) as Fields)[field])
  /** In these the user writes: they begin empty, or with an example. */
  const written = Object.keys(form).filter((field) => field === 'prompt' || isBlank(valueOf(field)))
  const textsOf = (source: object) =>
    Object.fromEntries(written.map((field) => [field, textOf(valueOf(field, source))]))

  /** What the page, a template or a work has filled in, and what was ordered. All else is the user's own. */
  let given: Fields = textsOf(form)
  let latest = ''
  let writtenAt = 0
  let stage: Stage = ''
  /** The first account that was signed in while the page lived. */
  let owner = user.account
  let hasEnded = false
  let waiting: ReturnType<typeof setTimeout> | undefined

  function hasWritten() {
    const now = textsOf(form)
    return written.some((field) => now[field] !== given[field] && !isBlank(valueOf(field)))
  }

  function current(): Kept {
    const now = JSON.stringify(textsOf(form))
    if (now !== latest) [latest, writtenAt] = [now, Date.now()]
    return { form: form as Fields, stage, owner, given, writtenAt, id, run: thisRun }
  }
  function save() {
    clearTimeout(waiting)
    if (!hasEnded) visitStorage.set(ownKey, current())
  }

  /** What the next visit may need, and where it looks for that. */
  function remains(): [string, Kept] | undefined {
    const kept = current()
    // What is on its way may still be taken, and then waits for nobody.
    if (stage === 'sent') return [sentKey, kept]
    // The user may have written on another page since, such as while the answer was awaited.
    const isLatest = writtenAt >= (read(draftKey)?.writtenAt ?? 0)
    return hasWritten() && isLatest ? [draftKey, { ...kept, stage: '' }] : undefined
  }
  function leave() {
    if (!place) return
    const left = remains()
    if (left?.[0] !== sentKey && read(sentKey)?.id === id) visitStorage.remove(sentKey)
    if (left) visitStorage.set(...left)
  }
  const forget = place ? endedVisit.remember(remains) : () => undefined
  /** The next visit may begin while the page still slides away. */
  function end() {
    if (hasEnded) return
    clearTimeout(waiting)
    hasEnded = true
    forget()
    visitStorage.remove(ownKey)
    leave()
  }

  function fill(kept: Kept): Stage {
    const isHere = (value: unknown) => !isGone(value)
    for (const [field, value] of Object.entries(kept.form))
      if (field in form && isHere(value))
        Object.assign(form, { [field]: Array.isArray(value) ? value.filter(isHere) : value })
    owner = kept.owner || owner
    latest = JSON.stringify(textsOf(form))
    writtenAt = kept.writtenAt
    return (stage = kept.stage)
  }

  /** After a reload: fills the form; answers how far its submit got, or nothing when this is a new visit. */
  function restore(): Stage | undefined {
    const kept = read(ownKey)
    if (!kept) return undefined
    // Nor does another account get what a link or another page had filled in.
    if (kept.owner && kept.owner !== user.OWNER) {
      save()
      return ''
    }
    given = asRecord(kept.given)
    return fill(kept)
  }

  /**
   * For a new visit: takes what waits here, and answers "sent" for an order without an answer. A visit that `brings`
   * something else leaves it, unless the browser's way forward has brought back the very page that was left.
   */
  function takeUp(brings = false): Stage | undefined {
    // Whoever has signed out may come back.
    const isOpen = (kept: Kept | undefined) => kept && ['', user.account].includes(kept.owner)
    const sent = read(sentKey)
    const key = isOpen(sent) && sent!.run !== thisRun ? sentKey : draftKey
    const kept = read(key)
    if (!kept || !isOpen(kept) || (brings && kept.id !== id)) return undefined
    visitStorage.remove(key)
    given = {}
    fill(kept)
    save()
    return stage
  }

  function note(newStage: Stage) {
    stage = newStage
    if (hasEnded) leave()
    else save()
  }
  /** What the app fills in by itself is no change of the user's. Answers whether that were words or media. */
  function asGiven(change: () => unknown): boolean {
    const before = textsOf(form)
    change()
    const now = textsOf(form)
    const changed = written.filter((field) => now[field] !== before[field])
    for (const field of changed) if (before[field] === given[field]) given[field] = now[field]
    return changed.some((field) => !isBlank(valueOf(field)))
  }
  /** What the service has taken waits for nobody. */
  const noteOrdered = (ordered: Form) => void (given = textsOf(ordered))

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
  onPageUnload(end)
  onUnmounted(end)
  return { restore, takeUp, note, asGiven, noteOrdered }
}
