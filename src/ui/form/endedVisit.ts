import { app } from '@/shell/app'
import { visitStorage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { asRecord } from '@/utils/values'

type Entry = [key: string, record: unknown]
interface Copy {
  /** Marks what no cache may lose. Each record names its own owner. */
  owner: ''
  records: Entry[]
}

const name = 'ENDED_VISIT'
const day = 86_400
const open = new Set<() => Entry | undefined>()

/** These records of a visit wait for a page that opens later. Those that the user has left last come last. */
const waiting = (): Entry[] =>
  ['sent:', 'draft:'].flatMap((kind) =>
    visitStorage
      .keys()
      .filter((key) => key.startsWith(kind))
      .map((key): Entry => [key, visitStorage.get(key)]),
  )

/**
 * Another tab may be the next visit, while this one goes on: an order on its way is then only a form, and whoever sends it
 * again is asked. What a visitor has written stays in the tab, since the phone may be somebody else's.
 */
const forNextVisit = (entries: Entry[]): Entry[] =>
  entries
    .filter(([, record]) => asRecord(record).owner)
    .map(([key, record]) => [key.replace(/^sent:/, 'draft:'), { ...asRecord(record), stage: '' }])

function takeUp() {
  const isReload = visitStorage.get('visit') !== undefined
  visitStorage.set('visit', true)
  const { records = [] } = localStore.getNow<Copy>(name) ?? {}
  localStore.remove(name)
  if (!isReload) for (const [key, record] of records) visitStorage.set(key, record)
}
takeUp()

app.onHide(() => {
  const left = [...open].map((remains) => remains()).filter((entry) => entry !== undefined)
  const records = forNextVisit([...waiting(), ...left])
  if (records.length) localStore.set(name, { owner: '', records } satisfies Copy, day)
  else localStore.remove(name)
})

/**
 * Phones end apps that nobody looks at, and the visit with them. From the moment the app is out of sight, a copy of what
 * was written in its forms lies on the phone, for the next visit.
 */
export const endedVisit = {
  /** `remains` tells what a page would leave if it ended now. Answers how to end that. */
  remember(remains: () => Entry | undefined) {
    open.add(remains)
    return () => void open.delete(remains)
  },
}
