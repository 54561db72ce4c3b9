import { type Page, pageStack } from '.'

/** What one page leaves for the next, by the name of its slot. */
export interface HandOffs {
  $promptTemplate: { prompt: string; image_url?: string } & Record<string, unknown>
  $remakeData: { prompt?: string; image?: string } & Record<string, unknown>
  /** The assistant's request to a studio; answered by `$createResult` once a submit there succeeds. */
  $createContext: { from: string; module_code: string; module_title: string }
  $createResult: Record<string, unknown>
  /** The topic in the assistant's address was tapped on a board: the question may go out, and be paid for. */
  $topicTapped: boolean
  /** A text for the page is on the clipboard. */
  $isTextCopied: boolean
  $worksTab: string
  $worksNav: string
  $forceRefreshWorks: boolean
  $worksDetailData: Record<string, unknown>
  $hotcopyTaskId: string
  /** Address of a video to copy. */
  $hotcopyUrl: string
  /** Address of an earlier picture that was chosen for a form. */
  $material: string
  $uploadTplData: Record<string, unknown>
  $editTplData: Record<string, unknown>
}

interface Slot {
  value: unknown
  /** Route, without leading "/", of the page that it is for. */
  target: string
  /** That page, once it is open. */
  pageId?: string
}

const slots = new Map<keyof HandOffs, Slot>()

/** A slot follows its page: it finds it when it opens, and ends with it or when another page opens in its place. */
function followPages() {
  const top = pageStack.top
  for (const [name, slot] of slots) {
    if (!slot.pageId && top?.route === slot.target) slot.pageId = top.id
    else if (!slot.pageId || !isStillWaiting(slot.pageId)) slots.delete(name)
  }
}

/** A tab page lives on unseen, so what it was given ends when another tab takes its place. */
const isStillWaiting = (pageId: string) => pageStack.pages.some((page) => page.id === pageId)

pageStack.onChange(followPages)

const isFor = (slot: Slot | undefined, page: Page | undefined) =>
  slot !== undefined &&
  page !== undefined &&
  (slot.pageId ? slot.pageId === page.id : slot.target === page.route)

export const handOffs = {
  /** Call it just before the target opens, such as `write('$remakeData', work, '/pages/image/banana')`. */
  write<Name extends keyof HandOffs>(name: Name, value: HandOffs[Name], target: string) {
    slots.set(name, { value, target: target.replace(/^\/|\?.*$/g, '') })
  },
  /** What was left for this page (`usePage()`, or the one on top), without taking it. */
  read<Name extends keyof HandOffs>(
    name: Name,
    page: Page | undefined = pageStack.top,
  ): HandOffs[Name] | undefined {
    const slot = slots.get(name)
    return isFor(slot, page) ? (slot!.value as HandOffs[Name]) : undefined
  },
  take<Name extends keyof HandOffs>(
    name: Name,
    page: Page | undefined = pageStack.top,
  ): HandOffs[Name] | undefined {
    const value = handOffs.read(name, page)
    if (value !== undefined) slots.delete(name)
    return value
  },
}
