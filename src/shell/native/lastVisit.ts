import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { type Entry, followStack } from '../pages/address'

/** What the app leaves behind when it gets out of sight. */
interface Copy {
  /** Counts the copies. What is stored knows the newest, unless it is older than that. */
  number: number
  stored: Record<string, string>
  /** Without these, only what is stored is worth keeping. */
  visit?: { items: Record<string, string>; pages: Entry[]; leftAt: number }
}

const file = { path: 'last-visit.json', directory: Directory.Library, encoding: Encoding.UTF8 }
const mark = 'last-visit'
const halfAnHour = 1_800_000

const readCopy = () =>
  Filesystem.readFile(file).then(
    ({ data }) => JSON.parse(String(data)) as Copy,
    () => undefined,
  )

function writeCopy(visit?: Copy['visit']) {
  let number = Number(localStorage.getItem(mark))
  try {
    localStorage.setItem(mark, String(number + 1))
    number++
  } catch {
    // There is no room. What is stored then counts more than its copy.
  }
  const copy: Copy = { number, stored: { ...localStorage }, visit }
  Filesystem.writeFile({ ...file, data: JSON.stringify(copy) }).catch((error) =>
    console.warn('[存储]', error),
  )
}

function fill(place: Storage, items: Record<string, string>) {
  place.clear()
  for (const [key, text] of Object.entries(items)) place.setItem(key, text)
}

function takeUp(copy: Copy | undefined) {
  if (!copy) return
  if (copy.number > Number(localStorage.getItem(mark))) fill(localStorage, copy.stored)
  if (!copy.visit?.pages.length || copy.visit.leftAt < Date.now() - halfAnHour) return
  fill(sessionStorage, copy.visit.items)
  followStack(copy.visit.pages)
  writeCopy() // A page that ends the app by itself must not come back again and again.
}

/**
 * Phones end apps that nobody looks at, such as while WeChat is open. For the web view the visit is then over, with its
 * open pages and what was typed there, and what was stored in the last minutes has not even reached the disk. The next
 * start takes all this up again. Call it before anything else reads what is stored.
 */
export async function takeUpLastVisit() {
  try {
    const isReload = sessionStorage.getItem(mark) !== null
    if (!isReload) takeUp(await readCopy())
    sessionStorage.setItem(mark, '')
  } catch (error) {
    console.warn('[存储]', error)
  }

  const now = () => JSON.stringify([localStorage, sessionStorage, history.state])
  let copied = ''
  function leave() {
    writeCopy({ items: { ...sessionStorage }, pages: history.state?.pages ?? [], leftAt: Date.now() })
    copied = now()
  }
  let timer: ReturnType<typeof setInterval> | undefined
  // The window hears of it last, when the pages have put away what was typed.
  window.addEventListener('visibilitychange', () => {
    clearInterval(timer)
    if (document.visibilityState !== 'hidden') return
    leave()
    // What was begun goes on out of sight.
    timer = setInterval(() => now() !== copied && leave(), 2000)
  })
}
