/** A character of the user's own, whom a story can name. */
export interface Actor {
  id: string
  name: string
}

/** Where a story names an actor: from the "@" to the end of the name. */
export interface Naming {
  start: number
  end: number
  actor: Actor
}

/** Where names begin alike, the longer one counts; of two equal ones, the one picked last. */
const namedAt = (story: string, start: number, picked: Actor[]) =>
  picked
    .filter(({ name }) => name && story.startsWith(name, start + 1))
    .reduce<Actor | undefined>(
      (best, actor) => (best && best.name.length > actor.name.length ? best : actor),
      undefined,
    )

export function namingsIn(story: string, picked: Actor[]): Naming[] {
  const namings: Naming[] = []
  for (let start = story.indexOf('@'); start >= 0;) {
    const actor = namedAt(story, start, picked)
    const end = start + 1 + (actor?.name.length ?? 0)
    if (actor) namings.push({ start, end, actor })
    start = story.indexOf('@', end)
  }
  return namings
}

/** Who of the picked actors is named in a story, in the order of the text. Whoever is named twice comes twice. */
export const namedIn = (story: string, picked: Actor[]): Actor[] =>
  namingsIn(story, picked).map(({ actor }) => actor)

function sameStart(before: string, after: string) {
  let length = 0
  while (length < after.length && before[length] === after[length]) length++
  return length
}

/**
 * A deletion that cuts into a name takes all of it: what it leaves, and where the cursor then stands. Nothing for any
 * other edit.
 */
export function cutNames(before: string, after: string, picked: Actor[]) {
  const length = before.length - after.length
  let at = sameStart(before, after)
  if (length <= 0 || before.slice(at + length) !== after.slice(at)) return undefined

  const namings = namingsIn(before, picked)
  const cut = () => namings.filter(({ start, end }) => start < at + length && end > at)
  const isClean = () => cut().every(({ start, end }) => start >= at && end <= at + length)
  // Of two equal letters side by side nobody can tell which one is gone: if possible, the one outside of the name.
  while (!isClean() && at > 0 && before[at - 1] === before[at - 1 + length]) at--
  if (isClean()) return undefined

  const cursor = Math.min(at, ...cut().map(({ start }) => start))
  const end = Math.max(at + length, ...cut().map((naming) => naming.end))
  return { text: before.slice(0, cursor) + before.slice(end), cursor }
}
