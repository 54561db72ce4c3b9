/*
 * Serves sendCopies a queue of answers and checks both how it sorts them and what really went out.
 * Each test fills the queue in sending order, and the recorded requests tell how many copies left
 * and with which group fields.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { refuse, sentRequests, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import { asRecord } from '@/utils/values'
import { sendCopies } from './sendCopies'
import type { Job } from './studio'

const request = { method: 'Video.Submit', body: { prompt: '海边的猫' }, grouped: true }
const send = (copies: number, sends: Job['sends']) => sendCopies(request, { copies, sends })
const sentCopies = () =>
  sentRequests()
    .filter(({ url }) => url.includes('Video.Submit'))
    .map(({ data }) => asRecord(data))

/** The service takes or refuses the copies in turn. */
const serveCopies = (answers: (ReturnType<typeof success> | ShellFailure)[]) => serve(() => answers.shift()!)
const taken = (id: string) => success({ data: { task_id: id } })
const refused = (msg = '余额不足') => refuse(500, msg)
/**
 * A timeout leaves open whether the service has run the request, so this one must land in `lost`,
 * not in `refused`.
 */
const lost = new ShellFailure('request', 'timeout')

beforeEach(() => useUserStore().setToken('me'))

describe('the copies of a submit', () => {
  it('go out together as one group', async () => {
    serveCopies([taken('a'), refused(), taken('c')])
    const outcome = await send(3, 'together')
    expect(outcome).toMatchObject({ taken: [{ id: 'a' }, { id: 'c' }], refused: [{ message: '余额不足' }] })
    const copies = sentCopies()
    // Places are counted from the first copy's index, so the test holds whatever number a batch
    // starts with. The refused copy keeps its place 1.
    const places = copies.map(({ batch_index }) => Number(batch_index) - Number(copies[0]!.batch_index))
    expect(places).toEqual([0, 1, 2])
    expect(new Set(copies.map(({ group_id }) => group_id)).size).toBe(1)
  })

  it('go out one after another until the login ends', async () => {
    // A plain refusal does not stop the row, but the 401 does: three requests leave, and the
    // answer for "d" stays in the queue.
    serveCopies([refused(), taken('b'), refuse(401, '登录已过期'), taken('d')])
    expect(await send(4, 'oneByOne')).toMatchObject({ taken: [{ id: 'b' }] })
    expect(sentCopies()).toHaveLength(3)
  })

  it('a copy whose answer is lost is neither taken nor refused', async () => {
    serveCopies([lost, refused()])
    expect(await send(2, 'together')).toMatchObject({ taken: [], lost: [{}], refused: [{}] })
  })
})
