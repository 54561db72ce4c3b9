import { ownNote } from '@/service/session/ownNote'
import { useSession } from '@/service/session/session'
import { app } from '@/shell/app'
import { running } from '@/shell/running'
import { type Ending, endOf } from './endings'
import { hasAnswer, isRunning, newRound, type Round } from './round'

/** A round that the service does not have, as far as the phone knows. */
export interface KeptRound {
  conversationId: string
  round: Round
  /** Nothing of its conversation had been stored when it was asked. */
  isFirst: boolean
  /** Its answer is complete, and only the last characters are still to be typed. */
  ending?: Ending
  /** It was sent to be stored, and the answer to that was lost. */
  mayBeStored?: boolean
}

/** What the service does not store of an answer: when it was asked by the phone's clock, whether it was cut short, its card. */
type Remark = Pick<Round, 'replyId' | 'askedAt' | 'outcome' | 'action' | 'actionData'>

const note = ownNote<{ rounds: KeptRound[]; remarks: Remark[] }>('ASSISTANT_ROUNDS')

let kept: KeptRound[] | undefined
let remarks: Remark[] = []
let waiting: ReturnType<typeof setTimeout> | undefined
/** What runs in this tab, with what tells the others of its end, and what is over here. Of the rest, the phone knows best. */
const own = new Map<string, () => void>()
const over = new Set<string>()
/** What runs in another tab, as that one would leave it. */
const elsewhere = new Map<string, KeptRound>()

const lockOf = (id: string) => `ASSISTANT_ROUND_${id}`
const isSame = (one: KeptRound) => (other: KeptRound) => one.round.id === other.round.id

/** Takes in what another tab has added, and lets go what has ended there. */
function join(rounds: KeptRound[] = [], known: Remark[] = []) {
  const here = (kept ?? []).filter((entry) => own.has(entry.round.id) || rounds.some(isSame(entry)))
  const added = rounds
    .filter((entry) => !over.has(entry.round.id) && !here.some(isSame(entry)))
    .map(({ round, ...entry }) => ({ ...entry, round: newRound(round.question, round.media, round) }))
  kept = [...here, ...added].sort((a, b) => a.round.askedAt.localeCompare(b.round.askedAt))
  for (const entry of rounds) if (elsewhere.has(entry.round.id)) elsewhere.set(entry.round.id, entry)
  kept.forEach(showRunning)
  const others = known.filter(({ replyId }) => !remarks.some((remark) => remark.replyId === replyId))
  remarks = [...others, ...remarks].slice(-50)
}
/** A round of another tab looks as it does there. */
function showRunning({ round }: KeptRound) {
  const left = elsewhere.get(round.id)?.round
  if (!left) return
  const reply = hasAnswer(left) ? left.reply : ''
  Object.assign(round, { outcome: 'running', reply, shown: reply.length })
}
function read() {
  const { rounds, remarks } = note.read()
  join(rounds, remarks)
}
note.follow(() => kept && read())

function load(): KeptRound[] {
  if (!kept) read()
  return kept!
}
const all = () => (useSession().isOwner ? load() : [])

function release({ round }: KeptRound) {
  own.get(round.id)?.()
  own.delete(round.id)
}
function drop(gone: KeptRound[]) {
  gone.forEach(release)
  for (const { round } of gone) over.add(round.id)
  kept = load().filter((entry) => !gone.includes(entry))
}

/** As it must come back after a reload. */
const asLeft = ({ round, ending, ...entry }: KeptRound): KeptRound =>
  elsewhere.get(round.id) ?? {
    ...entry,
    round: isRunning(round) ? { ...round, ...endOf(round, ending ?? 'reload') } : { ...round },
  }

function write() {
  clearTimeout(waiting)
  waiting = undefined
  note.change(({ rounds, remarks: known }) => {
    join(rounds, known)
    return { rounds: load().map(asLeft), remarks }
  })
}
app.onHide(() => waiting && write())

/** Rounds that only the phone knows: on their way, not stored yet, or without an answer. They outlive a reload. */
export const keptRounds = {
  /** Oldest first. */
  all,
  of: (conversationId: string) => all().filter((entry) => entry.conversationId === conversationId),
  /** The service has nothing of this conversation, as far as the phone knows. */
  isNew: (conversationId: string) => keptRounds.of(conversationId).some(({ isFirst }) => isFirst),
  /** It runs here, and is left alone by other tabs, until it is stored or released. */
  add(entry: KeptRound) {
    const others = keptRounds.of(entry.conversationId)
    if (others.length >= 50) drop([others[0]!])
    own.set(entry.round.id, running.start(lockOf(entry.round.id)))
    kept = [...load(), entry]
    write()
  },
  release,
  /** Finds what runs in other tabs. Until it ends there, it counts as running here, too. */
  async findOthers() {
    const names = await running.names()
    read()
    for (const entry of all()) {
      const { id } = entry.round
      if (own.has(id) || elsewhere.has(id) || !names.has(lockOf(id))) continue
      elsewhere.set(id, { ...entry, round: { ...entry.round } })
      showRunning(entry)
      void running.inTurn(lockOf(id), async () => {
        read()
        Object.assign(entry.round, elsewhere.get(id)!.round)
        elsewhere.delete(id)
      })
    }
  },
  remove(isGone: (entry: KeptRound) => boolean) {
    drop(all().filter(isGone))
    write()
  },
  write,
  /** Soon enough for what grows many times a second. */
  writeSoon() {
    waiting ??= setTimeout(write, 2000)
  },

  /** The service has it. What was asked before it in vain is past. */
  noteStored(entry: KeptRound) {
    const { replyId, askedAt, outcome, action, actionData } = entry.round
    remarks.push({ replyId, askedAt, outcome, action, actionData })
    const place = all().indexOf(entry)
    const isPast = ({ conversationId, round }: KeptRound, index: number) =>
      index < place && conversationId === entry.conversationId && !hasAnswer(round)
    drop(all().filter((other, index) => other === entry || isPast(other, index)))
    for (const other of keptRounds.of(entry.conversationId)) other.isFirst = false
    write()
  },
  /** When an answer that the service has was asked for, if that was here. Its clock may differ from the phone's. */
  askedAt: (replyId: number) => remarks.find((remark) => remark.replyId === replyId)?.askedAt,
  /** Rounds that come from the service, with what only the phone knows of them. */
  withRemarks(rounds: Round[]): Round[] {
    all()
    for (const round of rounds) {
      const remark = round.replyId && remarks.find(({ replyId }) => replyId === round.replyId)
      if (remark) Object.assign(round, remark)
    }
    return rounds
  },
}
