import type { Outcome, Round } from './round'

/**
 * What ends a round. "done" and "limit" are the service's own ends, as is "broken", a failure that it knows of. "lost" is
 * one on the way: the answer may have been made and paid. "leave" is the user's way to another conversation, and "reload"
 * the end of this run of the app.
 */
export type Ending = 'done' | 'limit' | 'broken' | 'lost' | 'refused' | 'stop' | 'leave' | 'reload'

/** How far it had come: nothing had gone out, nothing had come back, or a part of the answer stood there. */
type Stage = 'asked' | 'waiting' | 'answering'

const outcomes: Record<Ending, Record<Stage, Outcome>> = {
  done: { asked: 'failed', waiting: 'failed', answering: 'complete' },
  limit: { asked: 'failed', waiting: 'failed', answering: 'cut' },
  broken: { asked: 'failed', waiting: 'failed', answering: 'cut' },
  lost: { asked: 'failed', waiting: 'lost', answering: 'cut' },
  refused: { asked: 'refused', waiting: 'refused', answering: 'refused' },
  stop: { asked: 'stopped', waiting: 'stopped', answering: 'complete' },
  leave: { asked: 'unsent', waiting: 'stopped', answering: 'cut' },
  reload: { asked: 'unsent', waiting: 'lost', answering: 'cut' },
}

/** What stands in the place of an answer when nobody has told a reason. */
const sentences: Partial<Record<Outcome, string>> = {
  refused: '你发送的内容我不太方便处理，我们聊点别的吧～',
  stopped: '已停止生成',
  unsent: '问题还没有发出，可以重新生成',
}
const failures: Partial<Record<Ending, string>> = {
  done: '暂时没有获得回复，请稍后重试',
  limit: '暂时没有获得回复，请稍后重试',
}
const brokenOff = '回复连接中断，请稍后再试'

const stageOf = ({ outcome, reply, actionData }: Round): Stage =>
  outcome === 'asked' ? 'asked' : reply || actionData ? 'answering' : 'waiting'

/** What a running round leaves when it ends like this. `reason` stands in the place of an answer. */
export function endOf(round: Round, ending: Ending, reason = ''): Pick<Round, 'outcome' | 'reply' | 'shown'> {
  const outcome = outcomes[ending][stageOf(round)]
  const isAnswer = outcome === 'complete' || outcome === 'cut'
  const reply = isAnswer ? round.reply : reason || (sentences[outcome] ?? failures[ending] ?? brokenOff)
  return { outcome, reply, shown: reply.length }
}
