/*
 * Compares the price that a workbench step names with the points that the local service takes for
 * the same request. Work is begun, read back through `askFilm`, turned into a step, and the step's
 * request is sent; the change in the balance is the true price. All cases share one account and
 * one clock, which has to be moved on between orders so that the work gets done.
 */
import { expect, it } from 'vitest'
import { refuse, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { runMethod } from '../../../../stand-in/methods'
import { Refusal } from '../../../../stand-in/service'
import { clientNamed, createAccount } from '../../../../stand-in/state'
import { buildHotcopyFilmRequest, type CopyBoard, parseHotcopyAnalysis } from './analysis'
import { copyStep } from './copyStep'
import { filmStep } from './filmStep'
import { askFilm } from './filmWork'
import { emptySlots } from './references'
import { buildWorkDraft, emptyBoard, readBoard } from './storyboard'

// What a workbench says that it costs is what the local service takes, whatever else lies on this phone.

const client = clientNamed('film prices')
/**
 * Plenty of points, so that the balance does not stop an order.
 */
const account = createAccount(client, { points: 1e6 })
let now = Date.now()
function ask(method: string, parameters: unknown) {
  // Goes through JSON as a real request would: undefined fields drop out, and the service holds no
  // reference to the board of the test.
  const body = JSON.parse(JSON.stringify(parameters))
  return runMethod(method, { client, account, body, now, site: 'http://127.0.0.1' })
}
async function begin(method: string, order: object) {
  useUserStore().setToken('me')
  // `askFilm` asks over the http layer, which is answered by the same local service and the same
  // account as the direct calls.
  serve(async (name, body) => {
    const answer = await ask(name, body)
    return answer instanceof Refusal ? refuse(answer.code, answer.text) : success(answer)
  })
  const { task_id } = (await ask(method, order)) as { task_id: string }
  // Ten minutes in milliseconds, passed without waiting.
  now += 600_000
  return task_id
}
/**
 * The balance is read again before the clock moves on, so only what the order itself takes is
 * counted, not what happens to the film later.
 */
async function taken(step: { paid?: { request: { method: string; body: object } } } | undefined) {
  const before = account.points
  const { method, body } = step!.paid!.request
  await ask(method, body)
  const points = before - account.points
  now += 600_000
  return points
}

it.each([
  { phone: 'the phone that has ordered it', filmedIn: '1080P', resolution: '1080P', retry: 60 },
  { phone: 'a second phone', filmedIn: '', resolution: '720P', retry: undefined },
  { phone: 'one that had ordered an earlier film', filmedIn: '720P', resolution: '720P', retry: undefined },
])('a copied film, on $phone', async ({ filmedIn, resolution, retry }) => {
  const task_id = await begin('Generate.SubmitHotcopy', { video_url: 'https://v.test/cat' })
  const analysis = parseHotcopyAnalysis((await askFilm(task_id, 'hotcopy')).prompt)!
  // These words make the second shot fail in the local service, which leaves one shot to retry.
  analysis.shots[1]!.summary += '，生成失败'
  const board: CopyBoard = {
    ...analysis,
    prompt: '海',
    slots: emptySlots(),
    resolution: '1080P',
    aspect: '9:16',
    isChained: false,
    voice: '',
  }
  const order = copyStep(await askFilm(task_id, 'hotcopy'), board)
  expect(order?.paid?.request.body).toEqual(buildHotcopyFilmRequest(task_id, board))
  expect(await taken(order)).toBe(order?.paid?.price)

  const again = copyStep(await askFilm(task_id, 'hotcopy'), {
    ...board,
    resolution,
    filmed: filmedIn ? { resolution: filmedIn, words: '' } : undefined,
  })
  expect(again?.paid?.price).toBe(retry)
  // The service takes 5 seconds at 12 points whichever phone asks. Only the phone that ordered the
  // film can name that price beforehand; the others leave it open.
  expect(await taken(again)).toBe(60)
})

it('a film of its own, also where a second phone has written another version', async () => {
  const task_id = await begin('Generate.CreateWorkDraft', { idea: '海边的猫', duration: 15 })
  const board = readBoard(await askFilm(task_id, 'hotcopy_work'))
  Object.assign(board, { resolution: '1080P' })
  Object.assign(board.shots[1]!, { prompt: '海，生成失败', seconds: 8 })
  // The step is priced from the board and the service charges for what it has stored, so the board
  // is saved first.
  await ask('Generate.SaveWorkDraft', buildWorkDraft(task_id, board))
  const order = filmStep(await askFilm(task_id, 'hotcopy_work'), board)
  expect(await taken(order)).toBe(order?.paid?.price)

  // A version that was not filmed: one shot fewer, and 5 seconds each. The retry must still cost 8
  // seconds at 12 points, 96, because its price comes from the film as the service has it.
  const other = { ...emptyBoard(), shots: board.shots.map((shot) => ({ ...shot, seconds: 5 })).slice(1) }
  const again = filmStep(await askFilm(task_id, 'hotcopy_work'), other)
  expect(again?.paid?.price).toBe(96)
  expect(await taken(again)).toBe(96)
})
