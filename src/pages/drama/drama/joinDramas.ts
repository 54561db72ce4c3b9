import { joinVersions } from '@/studio/workbench/joinVersions'
import { type Drama, isSameScript } from './drama'

const job = ['imageTaskId', 'imageTaskStatus', '_submitTime', '_failReason', 'error']
const picture = ['photo', 'photoAngles', 'image']
const clip = ['videoUrl', '_tailFrameUrl', 'taskId', 'generating', '_localPoll', '_queue', '_transferFails']
const rules = {
  texts: ['idea', 'prompt', 'description', '_editDesc', 'content', 'dialogue'],
  results: [...job, ...picture, ...clip],
  identity: '_originalIdx',
}

/**
 * Joins what two phones have made of a drama; what was paid for stays with its shot, its person or its place. People and
 * shots belong to their script: where one phone has a new one, `left` is the drama that gives way with all its parts.
 */
export function joinDramas(base: Drama, mine: Drama, theirs: Drama, prefersMine = true) {
  if (isSameScript(mine.script, theirs.script)) return joinVersions(base, mine, theirs, rules, prefersMine)
  const [isMineNew, isTheirsNew] = [mine, theirs].map(({ script }) => !isSameScript(base.script, script))
  const clashes = isMineNew! && isTheirsNew!
  const [newer, left] = isMineNew && (prefersMine || !clashes) ? [mine, theirs] : [theirs, mine]
  const { script, people, shots, episodes } = newer
  const parts = { script, people, shots, episodes }
  const [from, my, their] = [base, mine, theirs].map((drama) => ({ ...drama, ...parts }))
  return { ...joinVersions(from!, my!, their!, rules, prefersMine), left, clashes }
}
