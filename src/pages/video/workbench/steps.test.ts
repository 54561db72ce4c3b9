/*
 * Checks which next step each workbench offers for a film in a given state, with its label, note,
 * price and request. Raw records go through the same readers as answers of the service, and
 * `filmStep`, `copyStep` or `retryStep` is then called directly, so nothing is sent. A case
 * without a label expects no step at all.
 */
import { expect, it } from 'vitest'
import { readTask } from '@/works/records'
import { normalizeWorkItem } from '@/works/readWork'
import { copyStep } from './copyStep'
import { filmedOf, filmStep } from './filmStep'
import { type FilmWork, retryStep } from './filmWork'
import { filmRates } from './options'
import { emptySlots } from './references'
import { emptyBoard, readResults } from './storyboard'

const shot = {
  seconds: 5,
  prompt: '海',
  dialogue: '',
  emotion: '',
  first_frame: '',
  camera: '',
  lighting: '',
}
/**
 * Two shots of 5 seconds at 6 points a second: the 60 points that the cases below expect.
 */
const board = { ...emptyBoard(), shots: [1, 2].map((filmedAs) => ({ ...shot, filmedAs })) }
/**
 * `filmed` has the resolution of the film itself, which lets a retry name its price: one shot of 5
 * seconds at 6 points, 30.
 */
const copied = {
  filmed: { resolution: '720P', words: '' },
  script: '',
  emotion: '',
  prompt: '海',
  slots: emptySlots(),
  resolution: '720P',
  aspect: '9:16',
  isChained: false,
  voice: '',
  shots: [1, 2].map((shot_no) => ({
    ...shot,
    shot_no,
    start_time: '',
    end_time: '',
    summary: '海',
    color: '',
  })),
}
/**
 * Out of order, and with shot 1 refused: only shot 2 can be made again. With the refused one alone
 * there is nothing to retry, though its status is failed.
 */
const failed = [
  { shot_no: 2, status: 'failed' },
  { shot_no: 1, status: 'failed', blocked: 1 },
]

/**
 * The fields of a case go over those of a finished task with two shots.
 */
function film(model_code: string, record: object): FilmWork {
  const task = {
    task_id: 't1',
    project_code: 'hotcopy',
    model_code,
    status: 'success',
    shots: board.shots.map(({ filmedAs }) => ({ shot_no: filmedAs, seconds: 5 })),
    film_resolution: '720P',
    ...record,
  }
  const work = normalizeWorkItem(readTask(task))
  // The shots are read from the raw record, so a case can replace them. The 60 points are what a
  // failed film says it has given back.
  return { ...work, results: readResults(task.shots), points: 60, filmError: '' }
}

it.each([
  { film_status: 'draft', label: '立即生成', note: '预计消耗 60 积分 · 共 2 镜 · 10 秒' },
  {
    film_status: 'failed',
    label: '重新生成',
    note: '上次 60 积分已退还 · 预计消耗 60 积分 · 共 2 镜 · 10 秒',
  },
  { film_status: 'needs_check', shots: failed, label: '重试第 2 镜', note: '30 积分 · 补齐后自动合成成片' },
  { film_status: 'needs_check', shots: [failed[1]!], label: '重试失败镜头', fault: '没有可重试的镜头' },
  { status: 'failed', shots: [], label: '重新排分镜', method: 'Generate.ReplanWorkDraft' },
  { film_status: 'draft', shots: [], label: 'AI 正在排分镜…', isIdle: true },
  // Nothing to pay for: whoever taps just now, perhaps a second time, must not order another film.
  { film_status: 'pending' },
  { film_status: 'success' },
  { film_status: 'success', film_url: 'a.mp4' },
  { film_status: 'draft', blocked: 1 },
])(
  'a film of its own with $film_status goes on with "$label"',
  ({ label, note, fault, method, ...record }) => {
    // `filmStep` looks for shots on the board and not in the work, so a case without shots has to
    // empty both.
    const shots = record.shots?.length === 0 ? [] : board.shots
    const step = filmStep(film('hotcopy_work', record), { ...board, shots })
    if (!label) return expect(step).toBeUndefined()
    // Note and fault are compared only where the case names them.
    expect(step).toMatchObject({ label, ...(note && { note }), ...(fault && { fault }) })
    if (method) expect(step?.paid?.request.method).toBe(method)
  },
)

it.each([
  { film_status: '', label: '立即生成', method: 'Generate.CreateHotcopyShotFilm', price: 60 },
  { film_status: 'failed', label: '重新生成', method: 'Generate.CreateHotcopyShotFilm', price: 60 },
  {
    film_status: 'needs_check',
    shots: [failed[0]!],
    label: '重试第 2 镜',
    method: 'Generate.RetryHotcopyShot',
    price: 30,
  },
  { film_status: 'pending' },
  { film_status: 'success' },
  { film_status: 'success', film_url: 'a.mp4' },
  { film_status: '', blocked: 1 },
])('a copied film with "$film_status" goes on with "$label"', ({ label, method, price, ...record }) => {
  const step = copyStep(film('hotcopy', record), copied)
  // Without a step all three are undefined, just like the fields that such a case leaves out.
  expect([step?.label, step?.paid?.request.method, step?.paid?.price]).toEqual([label, method, price])
})

it('a copied film needs a prompt, and no description of each shot', () => {
  // A blank instead of nothing: the summaries must raise no fault even so, while a prompt of one
  // blank counts as missing.
  const shots = copied.shots.map((shot) => ({ ...shot, summary: ' ' }))
  const stepWith = (prompt: string) =>
    copyStep(film('hotcopy', { film_status: '' }), { ...copied, shots, prompt })
  expect([stepWith('海')?.fault, stepWith(' ')?.fault]).toEqual(['', '请填写生成提示词'])
})

it('offers to make a shot again only as long as it has failed', () => {
  const methodFor = (status: string) => {
    // The film is still pending, since a retry goes by the status of the shot and not by that of
    // the film. The number is given, so the first failed shot is not looked for.
    const work = film('hotcopy_work', { film_status: 'pending', shots: [{ shot_no: 1, status }] })
    return retryStep(work, filmedOf(work), filmRates, 1).paid?.request.method
  }
  expect(['failed', 'running', 'success'].map(methodFor)).toEqual([
    'Generate.RetryHotcopyShot',
    undefined,
    undefined,
  ])
})
