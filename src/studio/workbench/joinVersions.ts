type Fields = Record<string, unknown>

export interface JoinRules {
  /** The fields in which somebody writes. */
  texts?: readonly string[]
  /** The fields that tell of one job and what it has made: all of them come from the same phone. */
  results?: readonly string[]
  /** What was said of a job. It goes along with the result, and is none by itself. */
  remarks?: readonly string[]
  /** The field that tells the items of a list apart, wherever they stand. Other lists keep theirs in their places. */
  identity?: string
}

const textOf = (value: unknown) => JSON.stringify(value)
const isNested = (value: unknown): value is Fields => typeof value === 'object' && value !== null
const fieldsOf = (value: unknown) => (isNested(value) ? value : {})
const itemsOf = (value: unknown): Fields[] => (Array.isArray(value) ? value : [])

/**
 * Joins what two phones have made of the same work. `bases` are the versions that mine goes back to: the one that was
 * read, and the one that was sent last. Whoever saves at the same moment knows only the first, and changes nothing by it.
 *
 * Where both have changed one field, theirs holds, which is saved. But in some somebody has written: there `clashes` says
 * that the user should be asked, and `prefersMine` is the answer.
 */
export function joinVersions<Draft extends object>(
  bases: readonly Draft[],
  mine: Draft,
  theirs: Draft,
  { texts = [], results = [], remarks = [], identity = '' }: JoinRules,
  prefersMine = true,
) {
  let clashes = false

  function join(was: unknown[], my: unknown, their: unknown, name = ''): unknown {
    const [myText, theirText] = [textOf(my), textOf(their)]
    const known = was.map(textOf)
    if (theirText === myText || known.includes(theirText)) return my
    if (!isNested(my) && known.every((text) => text === myText)) return their
    if (Array.isArray(my) && Array.isArray(their)) {
      if ([...my, ...their].every((item) => isNested(item) && identity in item))
        return joinItems(was.map(itemsOf), my, their)
      if (my.length === their.length)
        return my.map((item, index) =>
          join(
            was.map((list) => itemsOf(list)[index]),
            item,
            their[index],
            name,
          ),
        )
    } else if (isNested(my) && isNested(their)) return joinFields(was.map(fieldsOf), my, their)
    if (known.includes(myText)) return their
    const isWritten = texts.includes(name) || isNested(my)
    clashes ||= isWritten
    return isWritten && prefersMine ? my : their
  }

  function joinFields(was: Fields[], my: Fields, their: Fields): Fields {
    const resultOf = (fields: Fields) => textOf(results.map((name) => fields[name]))
    // Results are replaced and never taken away: who has none has not heard of them.
    const isBare = !results.flatMap((name) => their[name]).some(Boolean)
    const made = isBare || was.some((fields) => resultOf(fields) === resultOf(their)) ? my : their
    const joined = (name: string) =>
      results.includes(name) || remarks.includes(name)
        ? made[name]
        : join(
            was.map((fields) => fields[name]),
            my[name],
            their[name],
            name,
          )
    return Object.fromEntries(Object.keys({ ...their, ...my }).map((name) => [name, joined(name)]))
  }

  /** What one has removed is gone, unless the other has changed it. */
  function joinItems(was: Fields[][], my: Fields[], their: Fields[]): Fields[] {
    const find = (items: Fields[], { [identity]: id }: Fields) => items.find((item) => item[identity] === id)
    const versions = (item: Fields) => was.map((items) => find(items, item))
    const isSame = (item: Fields) => (old?: Fields) => textOf(old) === textOf(item)

    const joined = their.flatMap((item) => {
      const own = find(my, item)
      if (own) return [join(versions(item), own, item) as Fields]
      return versions(item).some(isSame(item)) ? [] : [item]
    })
    const added = my.filter((item) => !find(their, item) && !versions(item).every(isSame(item)))
    return [...joined, ...added]
  }

  return { joined: join([...bases], mine, theirs) as Draft, clashes }
}
