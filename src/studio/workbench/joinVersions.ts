type Fields = Record<string, unknown>

export interface JoinRules {
  /** The fields in which somebody writes. */
  texts?: readonly string[]
  /** The fields that tell of one job and what it has made: all of them come from the same phone. */
  results?: readonly string[]
  /** The field that tells the items of a list apart, wherever they stand. Other lists keep theirs in their places. */
  identity?: string
}

const textOf = (value: unknown) => JSON.stringify(value)
const isNested = (value: unknown): value is Fields => typeof value === 'object' && value !== null

/**
 * Joins what two phones have made of the same version. Where both have changed one field, theirs holds, which is saved.
 * But in some somebody has written: there `clashes` says that the user should be asked, and `prefersMine` is the answer.
 */
export function joinVersions<Draft extends object>(
  base: Draft,
  mine: Draft,
  theirs: Draft,
  { texts = [], results = [], identity = '' }: JoinRules,
  prefersMine = true,
) {
  let clashes = false

  function join(was: unknown, my: unknown, their: unknown, name = ''): unknown {
    const [wasText, myText, theirText] = [textOf(was), textOf(my), textOf(their)]
    if (myText === wasText) return their
    if (theirText === wasText || theirText === myText) return my
    if (Array.isArray(my) && Array.isArray(their)) {
      const old = Array.isArray(was) ? was : []
      if ([...my, ...their].every((item) => isNested(item) && identity in item))
        return joinItems(old, my, their)
      if (my.length === their.length)
        return my.map((item, index) => join(old[index], item, their[index], name))
    } else if (isNested(my) && isNested(their)) return joinFields(isNested(was) ? was : {}, my, their)
    const isWritten = texts.includes(name) || isNested(my)
    clashes ||= isWritten
    return isWritten && prefersMine ? my : their
  }

  function joinFields(was: Fields, my: Fields, their: Fields): Fields {
    const resultOf = (fields: Fields) => textOf(results.map((name) => fields[name]))
    const made = resultOf(their) === resultOf(was) ? my : their
    const joined = (name: string) =>
      results.includes(name) ? made[name] : join(was[name], my[name], their[name], name)
    return Object.fromEntries(Object.keys({ ...their, ...my }).map((name) => [name, joined(name)]))
  }

  /** What one has removed is gone, unless the other has changed it. What both have added under one number are two. */
  function joinItems(was: Fields[], my: Fields[], their: Fields[]): Fields[] {
    const find = (items: Fields[], { [identity]: id }: Fields) => items.find((item) => item[identity] === id)
    const isNew = (item: Fields) => textOf(item) !== textOf(find(was, item))
    const joined = their.flatMap((item) => {
      const [old, own] = [find(was, item), find(my, item)]
      if (own && old) return [join(old, own, item) as Fields]
      return own || isNew(item) ? [item] : []
    })
    const added = my.filter((item) => (find(their, item) ? !find(was, item) : isNew(item)))
    for (const item of added) {
      const twin = find(joined, item)
      if (!twin) joined.push(item)
      else if (textOf(twin) !== textOf(item)) {
        const number = Math.max(...joined.map((other) => Number(other[identity]))) + 1
        joined.push({ ...item, [identity]: number })
      }
    }
    return joined
  }

  return { joined: join(base, mine, theirs) as Draft, clashes }
}
