/*
 * Runs submitCopies against a scripted service and checks what is sent and what is told.
 * serveCopies lines up one answer for each submit request, sentCopies reads back the bodies that
 * went out, and the clock is faked because copies in the background wait between requests. The
 * first group covers the outcome that the caller receives, the second the copies that go on after
 * that outcome has been returned.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ShellFailure } from '@/shell/failure'
import { useUserStore } from '@/stores/user'
import { refuse, sentRequests, serve, success, toast } from '@/utils/http/testing'
import { asRecord } from '@/utils/values'
import type { Job, StudioForm, Submit } from './studio'
import { submitCopies } from './submitCopies'

const job = (count: number): Job<StudioForm> => ({
  form: { prompt: '海边的猫', count },
  copyPrice: 10,
  total: count * 10,
  media: () => [],
})
const submit = (copies: Submit<StudioForm>['copies']): Submit<StudioForm> => ({
  method: 'Video.Submit',
  loading: '提交中...',
  copies,
  silent: true,
  body: ({ form }) => ({ prompt: form.prompt }),
})
const sentCopies = () =>
  sentRequests()
    .filter(({ url }) => url.includes('Video.Submit'))
    .map(({ data }) => asRecord(data))

/** The service takes or refuses the copies in turn; the balance stays the same. */
function serveCopies(answers: ReturnType<typeof success>[], balance = 100) {
  // Each submit request uses up one answer, so a test must list at least as many as it expects
  // requests. Balance requests leave the list alone.
  serve((method) => (method === 'Video.Submit' ? answers.shift()! : success({ balance })))
}
const taken = (id: string) => success({ data: { task_id: id } })
const refused = (msg = '余额不足') => refuse(500, msg)

beforeEach(() => {
  useUserStore().setToken('me')
  vi.useFakeTimers()
})

describe('the copies of a submit', () => {
  it('go out together as one group', async () => {
    serveCopies([taken('a'), refused(), taken('c')])
    const outcome = await submitCopies(submit('together'), job(3))
    expect(outcome).toMatchObject({ accepted: 2, taskId: 'a', refusals: [{ message: '余额不足' }] })
    const copies = sentCopies()
    const [first] = copies
    // Measured from the first copy, since only the steps between the indexes matter here, not
    // where they start.
    expect(copies.map(({ batch_index }) => Number(batch_index) - Number(first!.batch_index))).toEqual([
      0, 1, 2,
    ])
    expect(new Set(copies.map(({ group_id }) => group_id)).size).toBe(1)
  })

  // An ordinary refusal does not stop the row, an expired login does: a is refused, b taken, the
  // third gets 401, and the answer "d" is left unused.
  it('go out one after another until the login ends', async () => {
    serveCopies([refused(), taken('b'), refuse(401, '登录已过期'), taken('d')])
    const outcome = await submitCopies(submit('oneByOne'), job(4))
    expect(outcome).toMatchObject({ accepted: 1, taskId: 'b' })
    expect(sentCopies()).toHaveLength(3)
  })

  it('a copy whose answer is lost may have been paid for', async () => {
    serve(new ShellFailure('request', 'timeout'))
    const { refusals } = await submitCopies(submit('together'), job(1))
    expect(refusals).toMatchObject([{ message: '网络中断，任务可能已提交，请先到作品中查看' }])
  })

  it('a refused first copy sends no others', async () => {
    serveCopies([refused()])
    expect(await submitCopies(submit('background'), job(3))).toMatchObject({ accepted: 0 })
    await vi.advanceTimersByTimeAsync(5000)
    expect(sentCopies()).toHaveLength(1)
  })
})

describe('the copies that follow in the background', () => {
  // The first pause is 500 ms, so after 600 ms the second copy is out and `meanwhile` falls into
  // the pause before the third. The 5000 ms after it cover all remaining pauses.
  const follow = async (meanwhile?: () => void) => {
    await submitCopies(submit('background'), job(4))
    await vi.advanceTimersByTimeAsync(600)
    meanwhile?.()
    await vi.advanceTimersByTimeAsync(5000)
    return sentCopies().length
  }

  it('tell once how many were refused, and why', async () => {
    serveCopies([taken('a'), refused('排队已满'), taken('c'), refused('排队已满')])
    expect(await follow()).toBe(4)
    // Comparing the whole list of toasts proves that two refusals make one message.
    expect(toast.mock.calls.map(([{ title }]) => title)).toEqual(['2 个任务提交失败：排队已满'])
  })

  it('stop when the points no longer cover one copy', async () => {
    // 9.9 is just below the copy price of 10, so only the first copy, which is sent without this
    // balance check, goes out.
    serveCopies([taken('a'), taken('b')], 9.9)
    expect(await follow()).toBe(1)
    expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '余额不足，已停止批量创建' }))
  })

  it('are not charged to whoever signs in next', async () => {
    serveCopies([taken('a'), taken('b'), taken('c')])
    // The second copy left under the old token; the check before the third sees the new one and
    // ends the row, which makes 2.
    expect(await follow(() => useUserStore().setToken('somebody else'))).toBe(2)
  })
})
