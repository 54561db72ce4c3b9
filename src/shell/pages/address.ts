import { device } from '../device'

/**
 * Keeps the browser's history in line with the page stack: one history entry for each page. The stack is the
 * truth and changes at once; the browser follows in steps, since going back takes it a moment.
 */
export interface Entry {
  id: string
  fullPath: string
}

interface Mark {
  pages: Entry[]
}

type Mover = (pages: Entry[] | undefined, byGesture: boolean) => void

/** What the history entries show, from the first page's on. Those behind `position` lie ahead of the user. */
let entries: Entry[] = []
let position = 0
let wanted: Entry[] = []
let isCatchingUp = false
let arrived: (() => void) | undefined

const same = (a: Entry | undefined, b: Entry | undefined) => a?.id === b?.id && a?.fullPath === b?.fullPath

/** The path behind "#", such as "/pages/works/index?x=1", still encoded. */
export const typedPath = () => location.hash.replace(/^#/, '')

/** Returns the pages that this history entry stood on before a reload. */
export function startAddress(onMove: Mover): Entry[] {
  entries = (history.state as Mark | null)?.pages ?? []
  position = Math.max(0, entries.length - 1)

  window.addEventListener('popstate', (event) => {
    if (arrived) return arrived()
    const mark = event.state as Mark | null
    if (mark?.pages) {
      position = mark.pages.length - 1
      mark.pages.forEach((page, index) => (entries[index] = page))
    } else {
      // A typed address or a plain link: the browser has made an entry that we do not know yet.
      position++
      entries.length = position
    }
    // An iPhone moves the page with the finger; the older ones do not tell.
    onMove(mark?.pages, event.hasUAVisualTransition ?? device.info().platform === 'ios')
  })
  return [...entries]
}

export function followStack(pages: Entry[]) {
  wanted = pages.map(({ id, fullPath }) => ({ id, fullPath }))
  void catchUp()
}

async function catchUp() {
  if (isCatchingUp) return
  isCatchingUp = true
  try {
    while (!isCaughtUp()) {
      const step = nextStep()
      if (step !== position) await travel(step)
      else write()
    }
  } catch (error) {
    console.warn('[地址]', error)
    setTimeout(catchUp, pauseAfterRefusal)
  } finally {
    isCatchingUp = false
  }
}

/** iPhones allow 100 changes of the history within 10 seconds (older ones: 30). */
const pauseAfterRefusal = 5000

const firstWrong = () => wanted.findIndex((page, index) => !same(page, entries[index]))
const isCaughtUp = () => firstWrong() < 0 && position === wanted.length - 1

/** Where to stand for the next change: on the wrong entry itself, or right before a missing one. */
function nextStep() {
  const wrong = firstWrong()
  if (wrong < 0) return wanted.length - 1
  return wrong > position ? wrong - 1 : wrong
}

function write() {
  const wrong = firstWrong()
  const pages = wanted.slice(0, wrong + 1)
  const url = `${location.pathname}#${wanted[wrong]!.fullPath}`
  if (wrong > position) history.pushState({ pages } satisfies Mark, '', url)
  else history.replaceState({ pages } satisfies Mark, '', url)
  if (wrong > position) entries.length = wrong
  entries[wrong] = wanted[wrong]!
  position = wrong
}

async function travel(to: number) {
  const moved = new Promise<boolean>((resolve) => {
    arrived = () => resolve(true)
    setTimeout(resolve, 500, false)
  })
  history.go(to - position)
  const found = await moved
  arrived = undefined
  position = found ? to : 0
  // The browser has forgotten the entries (a restored or copied tab): begin anew on the one we stand on.
  if (!found) entries = []
}
