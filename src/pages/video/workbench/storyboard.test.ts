/*
 * Checks how a storyboard is read from a work, written back, judged before filming, priced,
 * measured and joined with the version of a second phone. One untidy record serves as the source
 * of shots for most tests, so a change to it reaches far beyond the first one. `joinBoards` gets
 * the common base, the own board and the other one, and tells the joined board and whether the two
 * clash.
 */
import { expect, it } from 'vitest'
import { applyWorkPrice, filmPrice, filmRates, formatClock, planPoints } from './options'
import {
  buildCreateDraftRequest,
  buildWorkDraft,
  dialogueCap,
  dialogueLength,
  emptyBoard,
  faultOf,
  joinBoards,
  readBoard,
  shotCountForDuration,
} from './storyboard'

/**
 * Each odd value tries one rule of reading: an unknown resolution falls back to 720P while the
 * unusual aspect stays, 0 seconds become 5, and numbers written as text are taken as numbers.
 */
const work = {
  film_resolution: '4K',
  film_aspect: '21:9',
  film_facts: { product: '杯'.repeat(350) },
  film_image_roles: { role: ['a', '', 7], scene: 's', other: ['x'] },
  shots: [
    { shot_no: 7, seconds: 0, summary: ' 海 ', camera: ' 推近 ' },
    { shot_no: '3', seconds: '7.5', prompt: '猫', dialogue: ' 早 ' },
  ],
}

it('a storyboard goes back as it came, in the order in which it stands', () => {
  const board = readBoard(work)
  const saved = buildWorkDraft('t1', board)
  expect(saved).toMatchObject({
    task_id: 't1',
    resolution: '720P',
    aspect_ratio: '21:9',
    first_frame_mode: 0,
  })
  // Shots are numbered anew by their place, so 7 and 3 go out as 1 and 2.
  expect(JSON.parse(saved.shots)).toMatchObject([
    { shot_no: 1, seconds: 5, prompt: '海', summary: '海', camera: ' 推近 ' },
    { shot_no: 2, seconds: 7.5, prompt: '猫', dialogue: '早' },
  ])
  // A scene that is no list is dropped, and so is a kind that nobody knows.
  expect(saved.image_roles).toBe('{"role":["a"],"product":[],"scene":[]}')
  expect(JSON.parse(saved.facts).product).toHaveLength(300)
  // A clip finds its shot by the number under which it was filmed.
  expect(board.shots.map(({ filmedAs }) => filmedAs)).toEqual([7, 3])
})

it('a new storyboard is asked for with all pictures, people first', () => {
  const slots = { role: ['r1', 'r2'], product: ['p'], scene: ['s'] }
  const request = buildCreateDraftRequest('海'.repeat(50), 180, { slots, facts: emptyBoard().facts })
  expect(request).toMatchObject({
    shots: '[]',
    images: '["r1","r2","p","s"]',
    duration: 180,
    voice_id: 'longxiaochun_v2',
  })
  // The title comes from the idea and is cut, here from 50 characters to 40.
  expect(request.title).toHaveLength(40)
})

const shots = (count: number, prompt = '海') =>
  Array.from({ length: count }, () => ({ ...readBoard(work).shots[0]!, prompt }))
// 60 shots are still allowed and 61 are not. A prompt of one blank counts as missing, and the
// fault counts places from 1.
it.each([
  { board: { shots: [] }, fault: '还没有分镜，请先排分镜' },
  { board: { shots: shots(61) }, fault: '分镜数量不能超过 60 个' },
  { board: { shots: [...shots(2), ...shots(1, ' ')] }, fault: '第 3 个镜头还没有画面描述' },
  { board: { shots: shots(60) }, fault: '' },
])('says "$fault" before it is filmed', ({ board, fault }) =>
  expect(faultOf({ ...emptyBoard(), ...board })).toBe(fault),
)

it('the service names its own prices where it has some', () => {
  // The text '8' is taken as a number, the 0 leaves the old 12 in place, and 4K is passed over
  // because only known resolutions are updated.
  applyWorkPrice({ unit_points: { '720P': '8', '1080P': 0, '4K': 3 }, plan_points: 12 })
  expect(planPoints.value).toBe(12)
  expect(filmRates).toEqual({ '480P': 3, '720P': 8, '1080P': 12 })
  // 7.5 seconds at 3 points are 22.5, rounded up.
  expect(filmPrice([{ seconds: 7.5 }], '480P', filmRates)).toBe(23)
  expect(applyWorkPrice(null)).toBeUndefined()
})

it('counts what is spoken', () => {
  // Four characters and two letters; punctuation and the space do not count.
  expect(dialogueLength('早上，好啊！ OK')).toBe(6)
  // Four characters a second; a length of 0 counts as the usual 5 seconds and so gives 20.
  expect([0, 1, 7.5].map(dialogueCap)).toEqual([20, 4, 30])
  expect([15, 30, 60, 180].map(shotCountForDuration)).toEqual([3, 6, 12, 36])
  // 59.6 is rounded before it is split, which gives 01:00 and not 00:60. Hours stay in the
  // minutes.
  expect([-3, 59.6, 3600].map(formatClock)).toEqual(['00:00', '01:00', '60:00'])
})

const [sea, cat] = shots(2).map((shot, place) => ({ ...shot, prompt: '海猫'[place]!, filmedAs: place + 1 }))
const having = (...list: object[]) => ({ ...emptyBoard(), shots: list as ReturnType<typeof shots> })
/**
 * Shots from the other phone have 0 as `filmedAs`, so the join can't match them to the base by
 * that number.
 */
const saved = (shot: object, changes = {}) => ({ ...shot, filmedAs: 0, ...changes })
const [mine, theirs] = [{ ...sea, prompt: '我的海' }, saved(cat!, { prompt: '别处的猫' })]
it.each([
  {
    when: 'each has written in a shot of its own',
    my: [mine, cat],
    their: [saved(sea!), theirs],
    joined: [mine, theirs],
  },
  { when: 'only the other one has removed a shot', my: [sea, cat], their: [theirs], joined: [theirs] },
  {
    when: 'only this one has moved a shot',
    my: [cat, sea],
    their: [saved(sea!), saved(cat!)],
    joined: [cat, sea],
  },
  {
    when: 'one has moved what the other has rewritten',
    my: [cat, sea],
    their: [saved(sea!), theirs],
    joined: [cat, sea],
    clashes: true,
  },
  {
    when: 'both have rewritten one shot, and the other one a second one',
    my: [mine, cat],
    their: [saved(sea!, { prompt: '别处的海' }), theirs],
    joined: [mine, theirs],
    clashes: true,
  },
])('two phones go on with one storyboard when $when', ({ my, their, joined, clashes = false }) => {
  const [base, own, other] = [having(sea!, cat!), having(...(my as object[])), having(...(their as object[]))]
  // Each side also changes one setting that the other left alone; both changes must survive, and
  // neither counts as a clash.
  const told = joinBoards([base], { ...own, voice: 'longwan_v2' }, { ...other, resolution: '1080P' })
  expect(told).toMatchObject({ joined: { voice: 'longwan_v2', resolution: '1080P' }, clashes })
  // Compares order, words and `filmedAs`: an unchanged shot keeps the number of this phone, and
  // where both have rewritten a shot, the own words stay.
  expect(told.joined.shots).toEqual(joined)
})
