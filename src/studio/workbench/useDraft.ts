import { onUnmounted, watch } from 'vue'
import { ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { onPageHide } from '@/shell/pages/hooks'
import { joinVersions } from './joinVersions'

interface DraftOptions<Draft extends object, Body extends object> {
  /** Names the work, such as its task id. */
  name: string
  /** What the service gets of a draft. Two drafts that make the same body are the same. */
  body: (draft: Draft) => Body
  /** Without it, the service never has the draft: it lies on this phone until its film is finished. */
  save?: (body: Body) => Promise<unknown>
  /** The service takes no other version while a film is made of it, and none of a visitor. */
  mayBeSaved?: () => boolean
  /** Whether what lies on this phone is of the same work, where one name serves them all. */
  isOwn?: (stored: Draft) => boolean
  /**
   * The fields in which the user writes. When they are told, changes of two phones are joined, and the user chooses
   * only where both have rewritten the same text.
   */
  texts?: readonly string[]
}

/** This phone's version, and the one that it goes back to, as the service had it. */
interface Kept<Draft> {
  draft: Draft
  base: string
  /** The same in full, where versions can be joined. */
  from?: Draft
}

/** One after another for each work, also those of a page that was just left: no older one can win. */
const queues = new Map<string, Promise<unknown>>()
function inTurn<Result>(name: string, task: () => Promise<Result>): Promise<Result> {
  const turn = (queues.get(name) ?? Promise.resolve()).then(task, task)
  queues.set(name, turn)
  return turn
}

const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

/**
 * Keeps what the user has written on a workbench: on the phone at once, at the service soon after. Nothing is lost by a
 * reload, an update of the app, a slow network or a second phone.
 */
export function useDraft<Draft extends object, Body extends object>(
  draft: Draft,
  { name, body, save, mayBeSaved = () => true, isOwn = () => true, texts }: DraftOptions<Draft, Body>,
) {
  const note = ownNote<Kept<Draft>>(`DRAFT_${name}`)
  const textOf = (version: Draft) => JSON.stringify(body(version))
  /** What the service has, as far as this page knows; undefined until it has been read. */
  let base: string | undefined
  let from: Draft | undefined
  let readAgain = async () => {}
  /** When this page last knew what the service has. */
  let knownAt = 0
  let waiting: ReturnType<typeof setTimeout> | undefined
  let hasLeft = false
  let hasEnded = false

  const hasChanged = () => base !== undefined && textOf(draft) !== base

  /** The draft as it was last read or written here. Until somebody changes it, another tab's may be newer. */
  let noted = ''
  const version = () => JSON.stringify([draft, base])
  const isTouched = () => version() !== noted
  /** Also what is saved: a draft may hold more than the service gets. */
  function keep() {
    if (base === undefined || hasEnded || !isTouched()) return
    noted = version()
    note.write({ draft: copyOf(draft), base, from })
  }
  note.follow(() => {
    const newest = note.read()
    if (base === undefined || isTouched() || !newest.draft || !isOwn(newest.draft)) return
    base = newest.base
    from = newest.from
    Object.assign(draft, newest.draft)
    noted = version()
  })

  /** Reads the service's version. What the user has written since it was saved stays; if both have gone on, they choose. */
  function open(read: () => Promise<Draft>): Promise<void> {
    readAgain = () => open(read)
    const blank = textOf(draft)
    return inTurn(name, async () => {
      await take(read, blank)
      if (!waiting) noted = version()
    })
  }
  async function take(read: () => Promise<Draft>, blank: string) {
    const kept: Partial<Kept<Draft>> = note.read()
    const stored = kept.draft && isOwn(kept.draft) ? kept : {}
    const theirs = await read()
    knownAt = Date.now()
    const theirText = textOf(theirs)
    const isFirst = base === undefined
    // A new work waits for the last save of the one before, and its user may have begun.
    const hasBegun = isFirst && !stored.draft && theirText === blank && textOf(draft) !== blank
    const mine = isFirst && !hasBegun ? stored.draft : copyOf(draft)
    const myBase = hasBegun ? blank : isFirst ? stored.base : base
    const isMineNewer = mine !== undefined && textOf(mine) !== myBase && textOf(mine) !== theirText
    const myFrom = isFirst ? stored.from : from
    const versions =
      isMineNewer && theirText !== myBase && texts && myFrom
        ? joinVersions(myFrom, mine, theirs, texts)
        : undefined
    const keepsMine =
      isMineNewer && (theirText === myBase || versions?.clashes === false || (await choosesMine()))
    if (texts) from = copyOf(theirs)
    if (keepsMine && versions) {
      base = theirText
      Object.assign(draft, versions.joined)
      return later()
    }
    // Typed while we waited.
    if (!isFirst && keepsMine) {
      base = theirText
      return later()
    }
    base = theirText
    const isSame = mine !== undefined && textOf(mine) === theirText
    if (isFirst || !isSame) Object.assign(draft, keepsMine || isSame ? mine : theirs)
    if (keepsMine) later()
  }

  async function choosesMine() {
    const { confirm } = await dialogs.modal({
      title: '内容有两个版本',
      content: '这个作品在别处也修改过。要保留这台手机上的修改，还是使用最新保存的版本？',
      confirmText: '保留本机修改',
      cancelText: '使用最新版本',
    })
    return confirm
  }

  /** Resolves when the service has this very draft, or could not take any now. */
  function saveNow(): Promise<void> {
    clearTimeout(waiting)
    waiting = undefined
    keep()
    return inTurn(name, async () => {
      if (!save || hasEnded || !hasChanged() || !mayBeSaved()) return
      const saved = copyOf(draft)
      const sent = body(saved)
      await save(sent)
      knownAt = Date.now()
      if (texts) from = saved
      base = JSON.stringify(sent)
      keep()
    })
  }

  /** A refusal is told, and the next change tries again. What was lost on its way goes out once more by itself. */
  function saveSoon() {
    saveNow().catch((error: unknown) => {
      console.warn('[草稿]', error)
      // The service has said no, or the login has ended.
      if (error instanceof ApiError && (error.ret || error.isLoginExpired)) showFailure(error, '草稿保存失败')
      else if (!hasLeft) waiting ??= setTimeout(saveSoon, 5000)
    })
  }
  function later() {
    clearTimeout(waiting)
    waiting = setTimeout(saveSoon, 800)
  }

  watch(
    () => textOf(draft),
    () => {
      if (!hasChanged() || !isTouched()) return
      // A page that nobody has touched for a while may lie there while another device goes on. Where versions can be
      // joined, asking disturbs nobody.
      if (save && Date.now() - knownAt > (texts ? 5000 : 30_000)) {
        knownAt = Date.now()
        readAgain().catch(() => undefined)
      }
      later()
    },
  )
  const leave = () => (waiting || isTouched()) && hasChanged() && saveSoon()
  onPageHide(leave)
  onUnmounted(() => {
    clearTimeout(waiting)
    hasLeft = true
  })

  /** Its film is finished, or the work is gone. `last` waits for a save that is under way; no other one follows. */
  function end(last: () => Promise<unknown> = async () => {}): Promise<unknown> {
    hasEnded = true
    clearTimeout(waiting)
    note.remove()
    return inTurn(name, last)
  }
  return { open, saveNow, end }
}
