import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { app } from '../app'
import { type Entry, followStack } from '../pages/address'

interface Copies {
  /** All that the app remembers on this phone, with the number of the copy. */
  stored: Record<string, string>
  visit: { items: Record<string, string>; pages: Entry[]; hour: number }
}

/** Numbers the copies of what is stored. The web view may have kept a newer state than the last copy, or an older one. */
const mark = 'last-visit'

const fileOf = (name: keyof Copies) => ({
  path: `last-${name}.json`,
  directory: Directory.Library,
  encoding: Encoding.UTF8,
})

/** There is none after the first start, and half a file when the phone was full. */
async function read<Name extends keyof Copies>(name: Name): Promise<Copies[Name] | undefined> {
  try {
    return JSON.parse(String((await Filesystem.readFile(fileOf(name))).data))
  } catch {
    return undefined
  }
}

const copied: { [Name in keyof Copies]?: string } = {}
let lastWrite: Promise<unknown> = Promise.resolve()

function write(name: keyof Copies, data: string) {
  copied[name] = data
  // Two at a time would mix their texts.
  lastWrite = lastWrite
    .then(() => Filesystem.writeFile({ ...fileOf(name), data }))
    .catch((error) => console.warn('[存储]', error))
}

const thisHour = () => Math.floor(Date.now() / 3_600_000)

function copyVisit() {
  const pages: Entry[] = history.state?.pages ?? []
  const visit: Copies['visit'] = { items: { ...sessionStorage }, pages, hour: thisHour() }
  const data = JSON.stringify(visit)
  if (data !== copied.visit) write('visit', data)
}

function copyStored() {
  if (JSON.stringify(localStorage) === copied.stored) return
  try {
    localStorage.setItem(mark, String(Number(localStorage.getItem(mark)) + 1))
  } catch {
    // There is no room. What the web view keeps then counts more than its copy.
  }
  write('stored', JSON.stringify(localStorage))
}

function fill(place: Storage, items: Record<string, string>) {
  place.clear()
  for (const [key, text] of Object.entries(items)) place.setItem(key, text)
}

async function takeUp() {
  const [stored, visit] = await Promise.all([read('stored'), read('visit')])
  if (stored && Number(stored[mark]) > Number(localStorage.getItem(mark))) fill(localStorage, stored)
  if (!visit?.pages.length || visit.hour < thisHour() - 6) return
  write('visit', '') // A page that ends the app by itself must not come back again and again.
  fill(sessionStorage, visit.items)
  followStack(visit.pages)
}

/**
 * Phones end apps that nobody looks at, such as while WeChat is open. For the web view the visit is then over, with its
 * open pages and what was typed there, and what was stored in the last minute has not even reached the disk. The next
 * start takes all this up again. Call it before anything else reads what is stored.
 */
export async function takeUpLastVisit() {
  const isReload = sessionStorage.getItem(mark) !== null
  sessionStorage.setItem(mark, '')
  if (!isReload) await takeUp().catch((error) => console.warn('[存储]', error))

  /** In sight, only the visit is copied: what is stored may be large. */
  function copy() {
    if (app.isHidden || navigator.userActivation?.hasBeenActive) copyVisit()
    if (app.isHidden) copyStored()
  }
  setInterval(copy, 2000)
  // The window hears of it last, when the pages have put away what was typed.
  window.addEventListener('visibilitychange', copy)
}
