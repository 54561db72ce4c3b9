import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { app } from '../app'
import { type Entry, followStack } from '../pages/address'
import { storage, visitStorage } from '../storage'

/** What lies in one of the web view's two storages. */
type Items = Record<string, string>

/** The newest copies: of what the app remembers on this phone, and of the visit. */
const copies: Record<'stored' | 'visit', Items> = { stored: {}, visit: {} }
type Name = keyof typeof copies

const fileOf = (name: Name) => ({
  path: `last-${name}.json`,
  directory: Directory.Library,
  encoding: Encoding.UTF8,
})

/** There is none at the first start, and half of one when the phone was full. */
const read = (name: Name): Promise<Items> =>
  Filesystem.readFile(fileOf(name))
    .then(({ data }) => JSON.parse(String(data)))
    .catch(() => ({}))

let lastWrite: Promise<unknown> = Promise.resolve()
function write(name: Name, items: Items) {
  copies[name] = items
  const file = { ...fileOf(name), data: JSON.stringify(items) }
  // Two at a time would mix their texts.
  lastWrite = lastWrite.then(() => Filesystem.writeFile(file)).catch((error) => console.warn('[存储]', error))
}

const isCopied = (name: Name, items: Items) =>
  Object.keys({ ...copies[name], ...items }).every((key) => items[key] === copies[name][key])

/** Under it lie the number of the copy, and what else belongs to the visit. */
const mark = 'last-visit'
const numberOf = (stored: Items) => Number(stored[mark] ?? 0)
const thisHour = () => Math.floor(Date.now() / 3_600_000)

function copyStored() {
  if (isCopied('stored', { ...localStorage })) return
  storage.set(mark, numberOf({ ...localStorage }) + 1)
  write('stored', { ...localStorage })
}
function copyVisit() {
  const rest = { pages: history.state?.pages ?? [], hour: thisHour() }
  const items: Items = Object.assign({ ...sessionStorage }, { [mark]: JSON.stringify(rest) })
  if (!isCopied('visit', items)) write('visit', items)
}

function fill(place: Storage, items: Items) {
  place.clear()
  for (const [key, text] of Object.entries(items)) place.setItem(key, text)
}

async function takeUp() {
  const [stored, visit] = await Promise.all([read('stored'), read('visit')])
  // The web view may have kept something newer than the copy, or something older.
  if (numberOf(stored) > numberOf({ ...localStorage })) fill(localStorage, stored)
  const { pages, hour }: { pages: Entry[]; hour: number } = JSON.parse(visit[mark] ?? '{"pages":[]}')
  if (!pages.length || hour < thisHour() - 6) return
  write('visit', {}) // A page that ends the app by itself must not come back again and again.
  fill(sessionStorage, visit)
  followStack(pages)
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

  function copy() {
    if (app.isHidden || navigator.userActivation?.hasBeenActive) copyVisit()
    copyStored()
  }
  setInterval(copy, 2000)
  // What is being ordered must not be ordered again, should the app end in the next moment.
  for (const place of [storage, visitStorage]) {
    const { set } = place
    place.set = (key, value) => {
      if (key !== mark) setTimeout(copy)
      return set(key, value)
    }
  }
  // The window hears of it last, when the pages have put away what was typed.
  window.addEventListener('visibilitychange', copy)
}
