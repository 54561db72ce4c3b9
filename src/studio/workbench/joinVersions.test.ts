import { expect, it } from 'vitest'
import { joinVersions } from './joinVersions'

const base = { idea: '海', shots: [{ text: '猫' }, { text: '狗', clip: '' }], seconds: 4 }
const shot = (place: number, changes: object) => ({
  ...base,
  shots: base.shots.map((shot, index) => (index === place ? { ...shot, ...changes } : shot)),
})

it.each([
  {
    when: 'one has written while the other was paying',
    mine: shot(0, { text: '橘猫' }),
    theirs: shot(1, { clip: 'dog.mp4' }),
    joined: { ...base, shots: [{ text: '橘猫' }, { text: '狗', clip: 'dog.mp4' }] },
    clashes: false,
  },
  {
    when: 'both have got a clip for the same shot',
    mine: shot(1, { clip: 'mine.mp4' }),
    theirs: shot(1, { clip: 'saved.mp4' }),
    joined: shot(1, { clip: 'saved.mp4' }),
    clashes: false,
  },
  {
    when: 'both have written the same text, and one has paid',
    mine: shot(1, { text: '黑狗' }),
    theirs: shot(1, { text: '白狗', clip: 'dog.mp4' }),
    joined: shot(1, { text: '黑狗', clip: 'dog.mp4' }),
    clashes: true,
  },
  {
    when: 'one has removed a shot that the other rewrote',
    mine: { ...base, shots: [base.shots[0]] },
    theirs: shot(1, { text: '白狗' }),
    joined: { ...base, shots: [base.shots[0]] },
    clashes: true,
  },
])('two versions are joined when $when', ({ mine, theirs, joined, clashes }) => {
  expect(joinVersions<object>(base, mine, theirs, ['idea', 'text'])).toEqual({ joined, clashes })
})
