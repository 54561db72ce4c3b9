type Fields = Record<string, unknown>
const textOf = (value: unknown) => JSON.stringify(value)
const isNested = (value: unknown): value is Fields => typeof value === 'object' && value !== null

/**
 * Joins what two phones have made of the same version. Where both have changed one field, theirs holds, which is saved;
 * but in a field of `texts` somebody has written: mine holds there, and `clashes` says that the user should be asked.
 */
export function joinVersions<Draft extends object>(
  base: Draft,
  mine: Draft,
  theirs: Draft,
  texts: readonly string[],
) {
  let clashes = false
  function join(was: unknown, my: unknown, their: unknown, name: string): unknown {
    const [wasText, myText, theirText] = [textOf(was), textOf(my), textOf(their)]
    if (myText === wasText) return their
    if (theirText === wasText || theirText === myText) return my
    if (isNested(my) && isNested(their) && isNested(was)) {
      const isList = Array.isArray(my) && Array.isArray(their)
      const isSameList = isList && my.length === their.length
      if (isSameList) return my.map((item, index) => join(was[index], item, their[index], name))
      if (!isList) {
        const names = Object.keys({ ...their, ...my })
        return Object.fromEntries(names.map((key) => [key, join(was[key], my[key], their[key], key)]))
      }
    }
    const isWritten = texts.includes(name) || isNested(my)
    clashes ||= isWritten
    return isWritten ? my : their
  }
  return { joined: join(base, mine, theirs, '') as Draft, clashes }
}
