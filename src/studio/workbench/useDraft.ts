import { effectScope, type MaybeRefOrGetter, onUnmounted, toValue, watch } from 'vue'
import { hasLoginEnded, saysNo } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { onPageHide } from '@/shell/pages/hooks'
import { running } from '@/shell/running'
import { copyOf } from '@/utils/values'
import { Question } from './asking'
import { tellFullPhone } from './tellFullPhone'

interface DraftOptions<Draft extends object, Body extends object> {
  /** Names the work, such as its task id. An idea may get one later. */
  name: MaybeRefOrGetter<string>
  /** See `draftNote`. */
  seconds?: number
  /** What the service gets of a draft. Two drafts that make the same body are the same. */
  body: (draft: Draft) => Body
  /** The page has filled it in, whatever waits here under its name. */
  isGiven?: boolean
  /** Without it, the service never has the draft: it lies on this phone until its film is finished. */
  shared?: Shared<Draft, Body>
}

/** How a draft is saved at the service, from where other phones go on with it. */
interface Shared<Draft extends object, Body extends object> {
  save: (body: Body) => Promise<unknown>
  /** The service takes no other version while a film is made of it, and none of a visitor. */
  mayBeSaved: () => boolean
  /**
   * Joins what two phones have made of the same version, like `joinVersions`. The user then chooses only where both have
   * rewritten the same text.
   */
  join: (
    bases: Draft[],
    mine: Draft,
    theirs: Draft,
    prefersMine?: boolean,
  ) => { joined: Draft; clashes: boolean }
  /** What is only this page's, such as the step in view. */
  place?: () => Partial<Draft>
  /** Fields that the service may answer otherwise than they were saved. They don't tell two versions apart. */
  echoes?: (keyof Draft & keyof Body & string)[]
}

/** This phone's version, and the one that it goes back to, as the service had it. */
interface Kept<Draft> {
  draft: Draft
  base: string
  /** Where others go on with it: the versions that it goes back to, in full, as the service had them. */
  bases?: Draft[]
}

/** What lies on this phone of the work that is called so. `seconds` after the last change it is gone. */
export const draftNote = <Draft extends object>(name: string, seconds?: number) =>
  ownNote<Kept<Draft>>(`DRAFT_${name}`, { seconds, isOfPage: true })

/** One after another for each work, also those of a page that was just left: no older one can win. */
const queues = new Map<string, Promise<unknown>>()
function inTurn<Result>(name: string, task: () => Promise<Result>): Promise<Result> {
  const turn = (queues.get(name) ?? Promise.resolve()).then(task, task)
  queues.set(name, turn)
  return turn
}

/**
 * Keeps what the user has written on a workbench: on the phone at once, at the service soon after. Nothing is lost by a
 * reload, an update of the app, a slow network or a second phone.
 */
export function useDraft<Draft extends object, Body extends object>(
  draft: Draft,
  { name, seconds, body, isGiven = false, shared }: DraftOptions<Draft, Body>,
) {
  const echoes = shared?.echoes ?? []
  let note = draftNote<Draft>(toValue(name), seconds)
  const textOf = (version: Draft) => JSON.stringify(body(version))
  const comparable = (text = '') =>
    text && echoes.length
      ? JSON.stringify({ ...JSON.parse(text), ...Object.fromEntries(echoes.map((name) => [name, ''])) })
      : text
  /** What the service has, as far as this page knows; undefined until it has been read. */
  let base: string | undefined
  let bases: Draft[] = []
  /** What was sent last. Without an answer, the service may have it all the same. */
  let sentText = ''
  /** Asks for the service's version; there may be none. */
  let read = async (): Promise<Draft | undefined> => undefined
  let waiting: ReturnType<typeof setTimeout> | undefined
  let hasLeft = false
  let hasEnded = false

  const hasChanged = () => base !== undefined && textOf(draft) !== base

  const textIn = (kept: Partial<Kept<Draft>>) => JSON.stringify([kept.draft, kept.base])
  /** The phone's note as this page knows it. Another tab, or a page that was left, may have gone on since. */
  let noted = ''
  /** The draft as it was last read or written here. */
  let rest = ''
  const version = () => textIn({ draft, base })
  const isTouched = () => version() !== rest
  /** Joins what others have put on this phone since. Only this page knows what it has changed itself. */
  function catchUp() {
    const newest = note.read()
    if (base === undefined || !newest.draft || textIn(newest) === noted) return
    const [known] = JSON.parse(noted || '[]') as [Draft?]
    if (shared) {
      const theirs = { ...copyOf(newest.draft), ...shared.place?.() }
      const mine = copyOf(draft)
      const common = !isTouched() ? [mine] : known ? [known] : bases.length ? bases : [mine]
      const { joined, clashes } = shared.join(common, mine, theirs)
      Object.assign(draft, joined)
      // Where both have rewritten one text, the user is asked once the service has the other one. Until then it is not known.
      if (clashes) return
      const versions = [...bases, ...(newest.bases ?? [])]
      bases = [...new Map(versions.map((one) => [textOf(one), one])).values()].slice(-6)
    } else if (!isTouched()) {
      Object.assign(draft, newest.draft)
      base = newest.base
      rest = version()
    }
    noted = textIn(newest)
  }
  /** The user has been told. */
  let isFull = false
  /** Also what is saved: a draft may hold more than the service gets. */
  function keep() {
    if (base === undefined || hasEnded || !isTouched()) return
    catchUp()
    const kept = note.write({ draft: copyOf(draft), base, bases })
    noted = version()
    // It is tried again when the page is left, if not before.
    if (kept === 'phone') rest = noted
    // The service has the others soon.
    if (!shared && !isFull) tellFullPhone(kept)
    isFull = kept !== 'phone'
  }
  function move(work: string) {
    // Another tab may have written something else there.
    if (textIn(note.read()) === noted) note.remove()
    note = draftNote(work, seconds)
    noted = rest = ''
    keep()
  }
  // The service may answer after the page was left.
  effectScope(true).run(() => watch(() => toValue(name), move, { flush: 'sync' }))
  // Where the service has the draft, too, all are joined as soon as this page reads or writes.
  if (!shared) note.follow(catchUp)

  /**
   * Reads the service's version. What the user has written since it was saved stays; if both have gone on, they choose:
   * it throws a `Question` then, like `saveNow`.
   */
  function open(ask: typeof read): Promise<void> {
    read = ask
    const blank = textOf(draft)
    return inTurn(toValue(name), async () => {
      await take(blank)
      if (isGiven) keep()
      if (hasChanged()) later()
      else rest = version()
    })
  }
  async function take(blank = ''): Promise<void> {
    const isFirst = base === undefined
    const stored: Partial<Kept<Draft>> = isGiven ? {} : note.read()
    if (isFirst) [noted, rest] = [note.read(), stored].map(textIn) as [string, string]
    else catchUp()
    const told = await read()
    if (!isFirst) catchUp()
    // What the service doesn't tell of goes on from here, and is saved anew.
    if (!told && isFirst && stored.draft) {
      Object.assign(draft, stored.draft)
      base = ''
      bases = stored.bases ?? []
    }
    if (!told) return
    const toldText = textOf(told)
    if (comparable(toldText) === comparable(sentText)) base = sentText

    const own = isFirst ? stored.draft : draft
    const echoed = Object.fromEntries(echoes.map((name) => [name, (own ?? told)[name]]))
    const theirs: Draft = { ...told, ...(!isFirst && shared?.place?.()), ...echoed }
    let mine: Partial<Kept<Draft>> = { draft: copyOf(draft), base, bases }
    if (isFirst) {
      // A new work waits for the last save of the one before, and its user may have begun.
      const hasBegun = !stored.draft && textOf(theirs) === blank && textOf(draft) !== blank
      if (isGiven) mine.base = toldText
      else mine = hasBegun ? { ...mine, base: blank } : stored
    }
    // Whoever has written since gives up nothing of it.
    const answer = prefersMine || textOf(draft) === askedText ? prefersMine : undefined
    prefersMine = undefined
    const { joined: newest, clashes } = choose(mine, theirs, answer)
    if (clashes && answer === undefined) throw new Question(askForText)
    if (shared) bases = [copyOf(told)]
    base = toldText
    if (isFirst || textOf(newest) !== textOf(draft)) Object.assign(draft, newest)
    // Nobody is asked again after a reload.
    if (clashes) keep()
  }
  function choose({ draft: mine, base, bases }: Partial<Kept<Draft>>, theirs: Draft, isMine = true) {
    if (!mine) return { joined: theirs, clashes: false }
    const [myText, theirText, baseText] = [textOf(mine), textOf(theirs), base].map(comparable)
    if (myText === theirText || theirText === baseText) return { joined: mine, clashes: false }
    if (shared && bases?.length) return shared.join(bases, mine, theirs, isMine)
    const isWritten = myText !== baseText
    return { joined: isWritten && isMine ? mine : theirs, clashes: isWritten && shared !== undefined }
  }

  /** The user's answer, for the next reading: others may have gone on while they thought. */
  let prefersMine: boolean | undefined
  let askedText = ''
  let asked: Promise<boolean> | undefined
  /** Once for all who wait for it. Whoever has left is asked when they are back: both texts are kept until then. */
  const askForText = async () => !hasLeft && (asked ??= chooseText().finally(() => (asked = undefined)))
  async function chooseText() {
    const { confirm } = await dialogs.modal({
      title: '内容有两个版本',
      content: '这个作品在别处也修改过。要保留这台手机上的修改，还是使用最新保存的版本？',
      confirmText: '保留本机修改',
      cancelText: '使用最新版本',
    })
    prefersMine = confirm
    askedText = textOf(draft)
    return true
  }

  const mustSave = () => !hasEnded && hasChanged() && shared?.mayBeSaved()
  /** Resolves when the service has this very draft, or could not take any now. */
  function saveNow(): Promise<void> {
    clearTimeout(waiting)
    waiting = undefined
    keep()
    return inTurn(toValue(name), async () => {
      if (mustSave()) await running.inTurn(`draft-${toValue(name)}`, saveNewest)
    })
  }
  async function saveNewest() {
    // Another phone, another tab or a page that was left may have saved since.
    await take()
    if (!mustSave()) return
    const saved = copyOf(draft)
    const sent = body(saved)
    sentText = JSON.stringify(sent)
    await shared!.save(sent)
    // Whoever saves at the same moment doesn't know it yet.
    bases = [...bases.slice(0, 1), saved]
    base = sentText
    keep()
  }

  /**
   * Never rejects, and waits for no answer of the user's. A refusal is told, and the next change tries again. What was
   * lost on its way goes out once more by itself.
   */
  function save(): Promise<void> {
    return saveNow().catch((error: unknown) => {
      if (error instanceof Question) return void error.ask().then((isAnswered) => void (isAnswered && save()))
      console.warn('[草稿]', error)
      // The service has said no, or the login has ended.
      if (saysNo(error) || hasLoginEnded(error)) showFailure(error, '草稿保存失败')
      // Versions are joined: a late one replaces none.
      else waiting ??= setTimeout(save, 5000)
    })
  }
  function later() {
    clearTimeout(waiting)
    waiting = setTimeout(save, 800)
  }

  watch(
    () => textOf(draft),
    () => {
      if (isTouched()) later()
    },
  )
  const leave = () => (waiting || isTouched()) && save()
  onPageHide(leave)
  onUnmounted(() => {
    // Another work may take its place on the page.
    leave()
    clearTimeout(waiting)
    hasLeft = true
  })

  /** Its film is finished, or the work is gone. Resolves after a save that is under way; no other one follows. */
  function end(): Promise<void> {
    hasEnded = true
    clearTimeout(waiting)
    note.remove()
    return inTurn(toValue(name), async () => {})
  }
  return { open, save, saveNow, end }
}
