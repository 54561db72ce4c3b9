/*
 * Joins pairs of small drafts and checks what is left of each shot. The cases of the first table
 * have to join without a question to the user. The last test lets both sides rewrite one text and
 * gives both answers, to show that the answer decides on the text but not on what was paid for.
 */
import { expect, it } from 'vitest'
import { joinVersions } from './joinVersions'

const cat = { id: 0, text: '猫', job: '', clip: '' }
const dog = { id: 1, text: '狗', job: '', clip: '' }
const added = { id: 2, text: '新', job: '', clip: '' }
const base = { idea: '海', shots: [cat, dog], seconds: 4 }
/**
 * Idea and seconds are the same in every version, so whatever differs in a case comes from its
 * shots.
 */
const having = (...shots: object[]) => ({ ...base, shots })
/**
 * `why` follows the side whose job and clip are taken: "网络异常" is dropped where the other side has
 * job "1".
 */
const rules = { texts: ['idea', 'text'], results: ['job', 'clip'], remarks: ['why'], identity: 'id' }

// Shots are matched by id, and their order comes first: with 3 added by them and 2 by me, the ids
// end as 0, 1, 3, 2. A removed shot stays away only if the other side has left it as it was; one
// with a new job comes back.
it.each([
  {
    when: 'one has written while the other was paying',
    mine: having({ ...cat, text: '橘猫' }, dog),
    theirs: having(cat, { ...dog, clip: 'dog.mp4' }),
    joined: having({ ...cat, text: '橘猫' }, { ...dog, clip: 'dog.mp4' }),
  },
  {
    when: 'both have got a clip for the same shot, and one has ordered the next',
    mine: having(cat, { ...dog, clip: 'mine.mp4' }),
    theirs: having(cat, { ...dog, clip: 'saved.mp4', job: '2' }),
    joined: having(cat, { ...dog, clip: 'saved.mp4', job: '2' }),
  },
  {
    when: 'one has added a shot while the other was paying',
    mine: having(cat, dog, added),
    theirs: having({ ...cat, job: '1' }, { ...dog, clip: 'dog.mp4' }),
    joined: having({ ...cat, job: '1' }, { ...dog, clip: 'dog.mp4' }, added),
  },
  {
    when: 'both have added a shot',
    mine: having(cat, dog, added),
    theirs: having(cat, dog, { ...added, id: 3 }),
    joined: having(cat, dog, { ...added, id: 3 }, added),
  },
  {
    when: 'one has removed a shot while the other was paying for another one',
    mine: having(dog),
    theirs: having(cat, { ...dog, job: '1' }),
    joined: having({ ...dog, job: '1' }),
  },
  {
    when: 'the other has saved at the same moment, without knowing of the clip that was sent',
    bases: [base, having(cat, { ...dog, job: '1' })],
    mine: having(cat, { ...dog, job: '1' }),
    theirs: having({ ...cat, text: '橘猫' }, dog),
    joined: having({ ...cat, text: '橘猫' }, { ...dog, job: '1' }),
  },
  {
    when: 'one has saved an old version in which the clips of the other are missing',
    bases: [having({ ...cat, clip: 'cat.mp4' }, dog)],
    mine: having({ ...cat, clip: 'cat.mp4' }, dog),
    theirs: having(cat, { ...dog, text: '黑狗' }),
    joined: having({ ...cat, clip: 'cat.mp4' }, { ...dog, text: '黑狗' }),
  },
  {
    when: 'one could not order what the other has ordered',
    mine: having({ ...cat, job: '1', why: '' }, dog),
    theirs: having({ ...cat, why: '网络异常' }, dog),
    joined: having({ ...cat, job: '1', why: '' }, dog),
  },
  {
    when: 'one has removed a shot that the other has paid for',
    mine: having(cat),
    theirs: having(cat, { ...dog, job: '1' }),
    joined: having(cat, { ...dog, job: '1' }),
  },
])('two versions are joined when $when', ({ bases = [base], mine, theirs, joined }) => {
  // A case without `bases` goes back to the one common version.
  expect(joinVersions<object>(bases, mine, theirs, rules)).toEqual({ joined, clashes: false })
})

it.each([
  { prefersMine: true, text: '黑狗' },
  { prefersMine: false, text: '白狗' },
])('where both have written, the user chooses the text, and keeps what was paid for', (row) => {
  // The first shot has a job only in mine and the second a clip only in theirs, so results have to
  // be taken from both sides, shot by shot, whichever text wins.
  const mine = having({ ...cat, job: '1' }, { ...dog, text: '黑狗' })
  const theirs = having(cat, { ...dog, text: '白狗', clip: 'dog.mp4' })
  const joined = having({ ...cat, job: '1' }, { ...dog, text: row.text, clip: 'dog.mp4' })
  expect(joinVersions<object>([base], mine, theirs, rules, row.prefersMine)).toEqual({
    joined,
    clashes: true,
  })
})
