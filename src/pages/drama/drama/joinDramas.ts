import { joinVersions } from '@/studio/workbench/joinVersions'
import { type Drama, isSameScript } from './drama'
import { paidFields } from './parts'

const rules = {
  texts: ['idea', 'prompt', 'description', '_editDesc', 'content', 'dialogue'],
  results: paidFields,
  remarks: ['_failReason', 'error'],
  identity: '_originalIdx',
}

/**
 * Joins what two phones have made of a drama; what was paid for stays with its shot, its person or its place. People and
 * shots belong to their script: where one phone has a new one, `left` is the drama that gives way with all its parts.
 */
export function joinDramas(bases: Drama[], mine: Drama, theirs: Drama, prefersMine = true) {
  if (isSameScript(mine.script, theirs.script)) return joinVersions(bases, mine, theirs, rules, prefersMine)
  const isKnown = ({ script }: Drama) => bases.some((base) => isSameScript(base.script, script))
  const clashes = !isKnown(theirs) && !isKnown(mine)
  const [newer, left] = isKnown(theirs) || (clashes && prefersMine) ? [mine, theirs] : [theirs, mine]
  const { script, people, shots, episodes } = newer
  const withParts = (drama: Drama): Drama => ({ ...drama, script, people, shots, episodes })
  const others = joinVersions(bases.map(withParts), withParts(mine), withParts(theirs), rules, prefersMine)
  return { ...others, left, clashes }
}
