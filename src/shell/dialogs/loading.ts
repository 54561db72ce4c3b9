import { shallowReactive, shallowRef, type ShallowRef } from 'vue'
import { dialogs } from '.'
import { ShellFailure } from '../failure'
import { type LivePage, type Page, pageStack } from '../pages'

/** The hold that running work has on the page it covers. */
export interface Hold {
  /** Aborted when the user goes back: the work is cancelled, and the page stays. */
  readonly signal: AbortSignal
  /** From here on the work cannot be taken back: the back button leaves the page, and the work goes on. */
  letGo(): void
}

export interface Cover {
  title: string
  /** Stands in place of the title while there is something to tell. */
  progress: ShallowRef<string>
  signal: AbortSignal
  page: LivePage | undefined
  /** Questions that the page itself is asking at the moment. */
  questions: ShallowRef<number>
}

/** What covers the pages now. `ShellDialogs.vue` draws the newest one of the page on top. */
export const covers = shallowReactive<Cover[]>([])

export const coverOf = (page: Page | undefined) =>
  covers.filter((cover) => cover.page?.id === page?.id && !cover.questions.value).at(-1)

const livePage = (page?: Page) => (page ? pageStack.pages.find(({ id }) => id === page.id) : pageStack.top)

/**
 * Covers a page, by default the one on top, while `work` runs: nothing there can be changed or left by accident. The
 * cover ends with its page. Going back cancels the work, says so and keeps the page, until the work has let go; the
 * promise then rejects like a picker that was cancelled, and what `work` still answers is ignored.
 */
export async function withLoading<Result>(
  title: string,
  work: (hold: Hold) => Promise<Result>,
  { page, cancelled = '已取消' }: { page?: Page; cancelled?: string } = {},
): Promise<Result> {
  const covered = livePage(page)
  const cancellation = new AbortController()
  const { signal } = cancellation
  const cover: Cover = { title, progress: shallowRef(''), signal, page: covered, questions: shallowRef(0) }
  let canCancel = true

  function cancel() {
    if (!canCancel) return false
    cancellation.abort()
    dialogs.toast({ title: cancelled, duration: 2000 })
    return true
  }
  const isCancelled = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(new ShellFailure('loading', 'cancel')))
  })

  covers.push(cover)
  covered?.hooks.systemBack.add(cancel)
  try {
    return await Promise.race([work({ signal, letGo: () => void (canCancel = false) }), isCancelled])
  } finally {
    covers.splice(covers.indexOf(cover), 1)
    covered?.hooks.systemBack.delete(cancel)
  }
}

/** Says on the cover of the work with this signal how far it has come; without a text, the title stands there again. */
export function showProgress(signal: AbortSignal | undefined, text = '') {
  const cover = covers.find((candidate) => candidate.signal === signal)
  if (cover) cover.progress.value = text
}

/** Lifts the cover while the page itself asks the user something, such as for a consent. */
export async function askUncovered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const lifted = covers.filter(({ page }) => page === pageStack.top)
  for (const { questions } of lifted) questions.value++
  return ask().finally(() => lifted.forEach(({ questions }) => questions.value--))
}
