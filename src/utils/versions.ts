/** The last one, and those before it, the newest first. */
export type Versions<Item> = Item & { earlier?: Item[] }
const mostEarlier = 20

/** Puts another one in front. It takes the place of the last, if it holds all of that. */
export function putInFront<Item extends object>(
  next: Item,
  { earlier = [], ...last }: Partial<Versions<Item>>,
) {
  const isHeld = Object.entries(last).every(([name, value]) => !value || next[name as keyof Item] === value)
  const before = isHeld ? earlier : [last as Item, ...earlier]
  return { ...next, earlier: before.slice(0, mostEarlier) }
}

/** Brings back the one before, and puts the last behind all others. */
export function turnBack<Item extends object>({ earlier = [], ...last }: Versions<Item>): Versions<Item> {
  const [before, ...others] = earlier
  if (!before) return last as Item
  const hasLast = Object.values(last).some(Boolean)
  return { ...before, earlier: hasLast ? [...others, last as Item] : others }
}
