/*
 * Checks how `createTask` reads the service's answer to a paid job, and what its errors tell the
 * caller: whether the job may have run, whether asking again is useless, and whether points are
 * short. A test sets the next answer with `serve`, then submits, mostly through `submit` or
 * `failure`. The client's own messages have to stay silent throughout.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { mayHaveRun, saysNo } from './http'
import { ShellFailure } from '@/shell/failure'
import { http, modal, refuse, serve, success, toast } from './http/testing'
import { createTask, isShortOfPoints, pointsNeeded } from './tasks'

const submit = () => createTask({ method: 'Imitate.Submit', body: { prompt: '海边的猫' } })
/**
 * Turns the rejection into a value to look at. A submit that succeeds fails the test, since the
 * second handler does not catch what the first one throws.
 */
const failure = (): Promise<unknown> =>
  submit().then(
    () => expect.unreachable(),
    (error) => error,
  )

// The first id that is not empty wins, in the order `search_id`, `task_id`, `data.task_id`, `id`.
// So an empty `task_id` gives way to the `id` 5, which becomes the text "5".
it.each([
  { answer: { task_id: 7, id: 1 }, id: '7' },
  { answer: { data: { task_id: 't1' }, id: 1 }, id: 't1' },
  { answer: { task_id: '', id: 5 }, id: '5' },
  { answer: { search_id: 's1', task_id: 't1' }, id: 's1' },
  { answer: null, id: '' },
])('the id of the task in $answer is "$id"', async ({ answer, id }) => {
  serve(success(answer))
  expect(await submit()).toMatchObject({ id })
})

it('a job that nobody could follow counts as refused, with the reason that the service gives', async () => {
  const request = { method: 'Imitate.Submit', body: {}, needsId: true }
  // The call itself succeeds; for want of an id, the `msg` inside its data becomes the error.
  serve(success({ msg: '排队已满' }))
  await expect(createTask(request)).rejects.toThrow('排队已满')
  serve(success({ task_id: 7 }))
  expect(await createTask(request)).toHaveProperty('id', '7')
})

describe('a job whose submit fails', () => {
  // Only what the user has seen succeed once is spoken of when it fails.
  beforeEach(async () => void (await submit()))

  // In these cases nobody knows whether the service took the job. Asking again could pay for it
  // twice, so the user is sent to the works first.
  it.each([
    { when: 'the connection broke', reply: new ShellFailure('request', 'Failed to fetch') },
    { when: 'the phone lost its network', reply: new ShellFailure('request', 'not connected') },
    { when: 'it took too long', reply: new ShellFailure('request', 'timeout') },
    { when: 'a gateway answered', reply: http(502, '<html>Bad Gateway</html>') },
    { when: 'a gateway answered with its own JSON', reply: http(504, { message: 'timeout' }) },
    { when: 'a web page came', reply: http(200, '<html></html>') },
    { when: 'half an answer came', reply: http(200, '{"ret":200,"data":{"task') },
    { when: 'no words came', reply: http(200, '') },
    { when: 'success came with an odd status', reply: http(500, { ret: 200, data: {} }) },
  ])('may have run when $when', async ({ reply }) => {
    serve(reply)
    const error = await failure()
    expect(mayHaveRun(error)).toBe(true)
    expect(error).toHaveProperty('message', expect.stringContaining('任务可能已提交，请先到作品中查看'))
    // The client's own words would say "try again".
    for (const feedback of [toast, modal]) expect(feedback).not.toHaveBeenCalled()
  })

  // A gateway's 504 counts as unknown above, but a 503 that carries the service's own `ret` and
  // `msg` is a clear refusal. `isFinal` is true where the same job would be refused again, as with
  // 400, and false where waiting may help, as with 429.
  it.each([
    {
      when: 'there was no network',
      reply: new ShellFailure('request', 'offline'),
      says: '设备未连接网络',
      isFinal: false,
    },
    {
      when: 'nobody answered',
      reply: new ShellFailure('request', 'refused'),
      says: '服务器拒绝连接',
      isFinal: false,
    },
    { when: 'the service is busy', reply: refuse(500, '排队已满'), says: '排队已满', isFinal: false },
    { when: 'it gets too much', reply: refuse(429, '请求过多'), says: '请求过多', isFinal: false },
    {
      when: 'it refused with an HTTP error',
      reply: http(503, { ret: 503, msg: '维护中' }),
      says: '维护中',
      isFinal: false,
    },
    {
      when: 'it refused for good with one',
      reply: http(400, { ret: 400, msg: '参数错误' }),
      says: '参数错误',
      isFinal: true,
    },
    {
      when: 'it refused within',
      reply: success({ ret: 400, msg: '参数错误' }),
      says: '参数错误',
      isFinal: true,
    },
  ])('has not run when $when; asked again, it would fail: $isFinal', async ({ reply, says, isFinal }) => {
    serve(reply)
    const error = await failure()
    // Both answers are compared at once, so that a failing row shows them together.
    expect([mayHaveRun(error), saysNo(error)]).toEqual([false, isFinal])
    expect(error).toHaveProperty('message', expect.stringContaining(says))
    // Whoever has ordered tells it.
    for (const feedback of [toast, modal]) expect(feedback).not.toHaveBeenCalled()
  })

  // Either the number 402 or the words for a lack of points will do: "约需 40" has only the number,
  // "需要：25" comes with 500 and needs the words. A need of 0 is given as undefined, like a missing
  // one.
  it.each([
    { reply: success({ ret: 402, msg: '积分不足，约需35.5积分' }), short: true, needed: 35.5 },
    { reply: http(402, { ret: 402, msg: '约需 40' }), short: true, needed: 40 },
    { reply: refuse(500, '积分不足，需要：25 积分'), short: true, needed: 25 },
    { reply: refuse(500, '余额不足，本次消耗 12.5 积分'), short: true, needed: 12.5 },
    { reply: refuse(402, '约需0'), short: true, needed: undefined },
    { reply: refuse(500, '余额不足'), short: true, needed: undefined },
    { reply: refuse(500, '排队已满'), short: false, needed: undefined },
  ])('with $reply.data is short of points: $short, and needs $needed', async ({ reply, short, needed }) => {
    serve(reply)
    const error = await failure()
    expect([isShortOfPoints(error), pointsNeeded(error)]).toEqual([short, needed])
  })

  it('is short of points by a number of its own, which elsewhere means refused content', async () => {
    // These words are not among those that `isShortOfPoints` knows, so the number alone decides.
    serve(success({ ret: 2002, msg: '余额不够' }))
    expect(isShortOfPoints(await failure())).toBe(false)
    // With `shortCode`, `createTask` replaces 2002 by 402 in the error, and later checks need to
    // know just one number.
    const submitted = createTask({ method: 'AiPhoto.Generate', body: {}, shortCode: 2002 })
    expect(isShortOfPoints(await submitted.catch((error: unknown) => error))).toBe(true)
  })

  it('stays on the phone when its caller stops it at the last moment', async () => {
    const service = vi.fn(() => success())
    serve(service)
    const cancel = new ShellFailure('submit', 'cancel')
    const onLeave = () => {
      throw cancel
    }
    // It must be the very same object: `explain` passes on what is neither unclear nor an HTTP
    // refusal, so the caller can recognise its own cancel.
    await expect(createTask({ method: 'Imitate.Submit', body: {}, onLeave })).rejects.toBe(cancel)
    expect(service).not.toHaveBeenCalled()
  })
})
