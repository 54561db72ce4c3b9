import { beforeEach, describe, expect, it, vi } from 'vitest'
import { refuse, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import { asRecord } from '@/utils/values'
import { sendCopies } from './sendCopies'
import type { Job } from './studio'
import { unsentCopies } from './unsentCopies'

const request = { method: 'Video.Submit', body: { prompt: '海边的猫' }, silent: true, grouped: true }
const send = (copies: number, sends: Job['sends']) => sendCopies(request, { copies, sends, price: 10 })
const sentCopies = () =>
  sentRequests()
    .filter(({ url }) => url.includes('Video.Submit'))
    .map(({ data }) => asRecord(data))

/** The service takes or refuses the copies in turn; the balance stays the same. */
function serveCopies(answers: (ReturnType<typeof success> | ShellFailure)[], balance = 100) {
  serve((method) => (method === 'Video.Submit' ? answers.shift()! : success({ balance })))
}
const taken = (id: string) => success({ data: { task_id: id } })
const refused = (msg = '余额不足') => refuse(500, msg)
const lost = new ShellFailure('request', 'timeout')
const told = () => toast.mock.calls.map(([{ title }]) => title)

beforeEach(() => {
  useUserStore().setToken('me')
  vi.useFakeTimers()
})

describe('the copies of a submit', () => {
  it('go out together as one group', async () => {
    serveCopies([taken('a'), refused(), taken('c')])
    const outcome = await send(3, 'together')
    expect(outcome).toMatchObject({ taken: [{ id: 'a' }, { id: 'c' }], refused: [{ message: '余额不足' }] })
    const copies = sentCopies()
    const places = copies.map(({ batch_index }) => Number(batch_index) - Number(copies[0]!.batch_index))
    expect(places).toEqual([0, 1, 2])
    expect(new Set(copies.map(({ group_id }) => group_id)).size).toBe(1)
  })

  it('go out one after another until the login ends', async () => {
    serveCopies([refused(), taken('b'), refuse(401, '登录已过期'), taken('d')])
    expect(await send(4, 'oneByOne')).toMatchObject({ taken: [{ id: 'b' }] })
    expect(sentCopies()).toHaveLength(3)
  })

  it('a copy whose answer is lost is neither taken nor refused', async () => {
    serveCopies([lost, refused()])
    expect(await send(2, 'together')).toMatchObject({ taken: [], lost: [{}], refused: [{}] })
  })

  it('a refused first copy sends no others', async () => {
    serveCopies([refused()])
    expect(await send(3, 'background')).toMatchObject({ taken: [] })
    await vi.advanceTimersByTimeAsync(5000)
    expect(sentCopies()).toHaveLength(1)
  })
})

describe('the copies that follow in the background', () => {
  const follow = async (meanwhile?: () => void) => {
    await send(4, 'background')
    await vi.advanceTimersByTimeAsync(600)
    meanwhile?.()
    await vi.advanceTimersByTimeAsync(5000)
    return sentCopies().length
  }

  it.each([
    {
      when: 'two are refused',
      answers: [taken('a'), refused('排队已满'), taken('c'), refused('排队已满')],
      sent: 4,
      tells: '2 个任务提交失败：排队已满',
    },
    {
      when: 'an answer is lost',
      answers: [taken('a'), lost, taken('c'), taken('d')],
      sent: 4,
      tells: '1 个任务结果未知，请到作品中查看',
    },
    {
      when: 'the login ends',
      answers: [taken('a'), taken('b'), refuse(401, '登录已过期')],
      sent: 3,
      tells: '登录已失效，其余 2 个任务未提交',
    },
  ])('tell it once when $when', async ({ answers, sent, tells }) => {
    serveCopies(answers)
    expect(await follow()).toBe(sent)
    expect(told()).toEqual([tells])
  })

  it('that a reload has ended are told at the next start', async () => {
    serveCopies([taken('a'), taken('b')])
    await send(4, 'background')
    await vi.advanceTimersByTimeAsync(600)
    unsentCopies.tell()
    expect(told()).toEqual(['页面刷新前还有 2 个任务未提交，可重新提交'])
  })

  it('stop when the points no longer cover one copy', async () => {
    serveCopies([taken('a'), taken('b')], 9.9)
    expect(await follow()).toBe(1)
    expect(told()).toEqual(['余额不足，已停止批量创建'])
  })

  it('are not charged to whoever signs in next', async () => {
    serveCopies([taken('a'), taken('b'), taken('c')])
    expect(await follow(() => useUserStore().setToken('somebody else'))).toBe(2)
    expect(told()).toEqual(['登录已变更，其余 2 个任务未提交'])
  })
})
