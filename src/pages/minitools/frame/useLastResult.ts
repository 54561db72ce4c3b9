import {
  computed,
  type InjectionKey,
  nextTick,
  onUnmounted,
  provide,
  type Ref,
  ref,
  shallowRef,
  watch,
} from 'vue'
import { sharedNote } from '@/service/session/sharedNote'
import { fileOf, forgetFile, handleOf } from '@/shell/files'
import { keptFiles } from '@/shell/keptFiles'
import { onPageShow, usePage } from '@/shell/pages/hooks'

/** What a tool has made of an input, which stands here as a text. */
export interface Made<Result> {
  input: string
  result: Result
  /** The page that has shown it first; none as long as nobody has seen it. */
  page?: string
  /** Milliseconds. */
  until: number
}

/** The result is a text here. It names its files, which lie beside the note. */
type Kept = Made<string> & { files: string[] }
const note = sharedNote<{ results: Record<string, Kept> }>('TOOL_RESULTS', {
  seconds: 86_400,
  join: (own, begun) => ({ results: { ...own.results, ...begun.results } }),
})
const keptOf = (tool: string): Kept | undefined => note.read().results?.[tool]
const put = (tool: string, kept: Kept) =>
  note.change(({ results }) => ({ results: { ...results, [tool]: kept } }))

/** The files of the phone that a result stands for, by their handles. */
function filesIn(value: unknown): [handle: string, file: File][] {
  if (typeof value === 'object' && value) return Object.values(value).flatMap(filesIn)
  const file = typeof value === 'string' && fileOf(value)
  return file ? [[value, file]] : []
}
const forgetFiles = (result: unknown) => filesIn(result).forEach(([handle]) => forgetFile(handle))

/**
 * Keeps the files of a result in place of others: there may be no room for both. Answers nothing where the phone has
 * none even so.
 */
async function write(
  result: unknown,
  others: string[] = [],
): Promise<Pick<Kept, 'result' | 'files'> | undefined> {
  const found = filesIn(result)
  await Promise.all(others.map(keptFiles.remove))
  const files = await Promise.all(found.map(([, file]) => keptFiles.write(file)))
  if (files.includes(undefined)) return undefined
  const names = new Map<unknown, string | undefined>(found.map(([handle], index) => [handle, files[index]]))
  const text = JSON.stringify(result, (_, value) => (names.has(value) ? { file: names.get(value) } : value))
  return { result: text, files: files as string[] }
}
/** Nothing where a file is missing. */
async function read({ result, files }: Kept): Promise<unknown> {
  const contents = await Promise.all(files.map(keptFiles.read))
  if (contents.includes(undefined)) return undefined
  const handles = new Map(
    contents.map((content, index) => {
      const name = content!.type === 'image/png' ? 'picture.png' : 'picture.jpg'
      return [files[index], handleOf(new File([content!], name, { type: content!.type }))]
    }),
  )
  return JSON.parse(result, (_, value) => handles.get(value?.file) ?? value)
}

/** For what shows a result: whether it has just been made or asked for, and not only found when the page opened. */
export const isNewResult: InjectionKey<Readonly<Ref<boolean>>> = Symbol('new result')

/**
 * The last result of a tool. It may be paid for, so it outlives its page, and the app, for a day. After a reload it is
 * there again. At another visit, one that nobody has seen yet is shown at once, and any other when the user asks for it
 * or it belongs to what stands there.
 */
export function useLastResult<Result>(tool: string, input: () => string) {
  /** The last one that is worth something. */
  const last = shallowRef<Made<Result>>()
  /** The one in view. */
  const shown = shallowRef<Made<Result>>()
  const isNew = ref(false)
  provide(isNewResult, isNew)
  const { id: page } = usePage()
  /** The user is at something else here. */
  let hasBegun = false
  let hasLeft = false
  /** When this page was the first to show one. Milliseconds. */
  let firstShown = 0

  function noteSeen(made: Made<Result>, isSeen: boolean) {
    const kept = keptOf(tool)
    if (!kept || kept.until !== made.until || Boolean(kept.page) === isSeen) return
    if (isSeen) firstShown = Date.now()
    put(tool, { ...kept, page: isSeen ? page : undefined })
  }
  function take(nextLast?: Made<Result>, nextShown?: Made<Result>) {
    for (const made of new Set([last.value, shown.value]))
      if (made !== nextLast && made !== nextShown) forgetFiles(made?.result)
    last.value = nextLast
    shown.value = nextShown
    if (nextShown) noteSeen(nextShown, true)
  }
  /**
   * Also takes in what another page has made since. One that was made here or is in view only gives way to one that nobody
   * has seen.
   */
  async function load() {
    const kept = keptOf(tool)
    if (!kept || kept.until === last.value?.until || kept.until < Date.now()) return
    const stays = () => kept.page && (shown.value !== undefined || last.value?.page === page)
    if (stays()) return
    const result = (await read(kept)) as Result | undefined
    if (hasLeft || stays() || kept.until !== keptOf(tool)?.until) return forgetFiles(result)
    if (result === undefined) return
    const made = { ...kept, result }
    isNew.value = !kept.page
    const isWanted = kept.page ? kept.page === page : !hasBegun
    take(made, isWanted || kept.input === input() ? made : shown.value)
  }
  /** Call it when the user turns to something else: what nobody has seen then waits beside it. */
  const begin = () => void (hasBegun = true)
  function hide() {
    begin()
    take(last.value)
  }
  void load()
  watch(() => keptOf(tool)?.until, load)
  onPageShow(() => {
    if (last.value && last.value.until < Date.now()) take()
  })
  onUnmounted(() => {
    hasLeft = true
    // Whoever leaves at that moment has not seen it.
    if (shown.value && Date.now() - firstShown < 1000) noteSeen(shown.value, false)
    take()
  })

  return {
    result: computed(() => shown.value?.result),
    isNew,
    /** There is one that the page does not show. */
    isAside: computed(() => last.value !== undefined && last.value !== shown.value),
    /** What was made of that which stands on the page now. */
    current: computed(() => [shown.value, last.value].find((made) => made?.input === input())),
    /** The one in view was made of it. */
    isCurrent: computed(() => shown.value?.input === input()),
    /** One that nobody has seen: another must not take its place. */
    unseen() {
      const kept = keptOf(tool)
      return kept && !kept.page && kept.until === last.value?.until ? last.value : undefined
    },
    begin,
    hide,
    /** Hides one that belongs to something else than what stands on the page now. */
    hideOld: () => void (shown.value?.input !== input() && hide()),
    async show(made = last.value) {
      // Shown anew, it comes into view.
      shown.value = undefined
      await nextTick()
      isNew.value = true
      take(last.value, made)
    },
    /**
     * One that is worth nothing is shown, and takes the place of no other. Answers whether the result outlives its page.
     */
    async keep(given: Omit<Made<Result>, 'page'>, isWorthless: boolean): Promise<boolean> {
      const made = { ...given, page }
      isNew.value = true
      if (!hasLeft) take(isWorthless ? last.value : made, made)
      if (isWorthless) return false
      const kept = await write(given.result, keptOf(tool)?.files)
      firstShown = Date.now()
      if (kept) put(tool, { ...given, ...kept, page: hasLeft ? undefined : page })
      if (hasLeft) forgetFiles(made.result)
      return kept !== undefined
    },
  }
}
