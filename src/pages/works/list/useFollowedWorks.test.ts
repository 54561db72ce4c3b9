/*
 * Checks when the list asks the service again about unfinished works. Each test opens a list
 * through openList, which mounts a bare component on the top page, and then moves a fake clock
 * forward. What the service was asked is read from the recorded requests, and what it answers can
 * be changed in between.
 */
import { createApp, h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { refuse, sentMethods, sentRequests, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { useFollowedWorks } from '@/works/useFollowedWorks'
import { asRecord } from '@/utils/values'
import { viewOf } from './tabs'
import { useWorksList } from './useWorksList'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const loads = () => sentMethods().filter((method) => method === 'Video.History').length
/**
 * Repeated questions about a task stay in the result, so its length counts the questions.
 */
const askedTasks = () =>
  sentRequests()
    .map(({ url }) => new URL(url).searchParams)
    .filter((query) => query.get('s') === 'App.Video.Query')
    .map((query) => query.get('task_id'))

/** A list on a page in view. The tasks on the service have the given states. */
async function openList(view: string, works: object[], states: Record<string, string>) {
  serve((method) => {
    if (method === 'Video.History') return success({ list: works })
    if (method !== 'Video.Query') return success({ list: [] })
    // The handler is told only the method. It takes the task from the newest recorded request,
    // which is the one being answered.
    const task = askedTasks().at(-1)!
    return success({ status: states[task], result_url: `/uploads/${task}.webp` })
  })
  useUserStore().setToken('anna')
  const page = pageStack.top!
  let list!: ReturnType<typeof useWorksList>
  const Works = {
    setup() {
      list = useWorksList(() => true)
      useFollowedWorks(list, () => undefined)
      return () => null
    },
  }
  const app = createApp({
    // The page is provided by a parent of Works, because in Vue what a component provides reaches
    // its descendants and not itself.
    setup() {
      providePage(page)
      return () => h(Works)
    },
  })
  app.mount(document.createElement('div'))
  pageStack.setReady(page)
  list.show(viewOf(view))
  // The async form also lets pending promises settle between timers, so the first load and the
  // first questions are over when the list is returned.
  await vi.advanceTimersByTimeAsync(100)
  return list
}

const stage = (id: number) => ({
  id,
  task_id: `t${id}`,
  status: 'processing',
  project_code: 'slim_process',
  request_params: { group_id: 'g', batch_index: id },
})

it('follows each stage of a series, and loads the list once when the last one has ended', async () => {
  const states = { t1: 'success', t2: 'running' }
  const list = await openList('image', [stage(1), stage(2)], states)
  await vi.advanceTimersByTimeAsync(20_000)
  // The ended stage shows its new status at once, but the list is not loaded again while the other
  // one runs.
  expect(list.works.value[0]!._groupItems!.map(({ status }) => status)).toEqual(['success', 'processing'])
  expect(loads()).toBe(1)

  // The handler reads this same object, so the next question gets the new state.
  states.t2 = 'success'
  await vi.advanceTimersByTimeAsync(8000)
  expect(loads()).toBe(2)
})

it('asks about the five newest works, and about none while the page is hidden', async () => {
  const works = [1, 2, 3, 4, 5, 6, 7].map((id) => ({ id, task_id: `t${id}`, status: 'pending' }))
  await openList('works', works, {})
  // Seven works are open; t6 and t7 are not asked about.
  expect(askedTasks()).toEqual(['t1', 't2', 't3', 't4', 't5'])

  pageStack.setForeground(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(askedTasks()).toHaveLength(5)
  // Coming back asks at once about the same number of works: five before and five now make ten.
  pageStack.setForeground(true)
  await vi.advanceTimersByTimeAsync(100)
  expect(askedTasks()).toHaveLength(10)
})

it('finds out within a minute which films another phone has gone on with, and which it has deleted', async () => {
  const filmOf = (id: number, film_status: string) => ({
    id,
    task_id: `t${id}`,
    status: 'success',
    project_code: 'hotcopy',
    film_status,
  })
  const list = await openList('works', [filmOf(1, 'failed'), filmOf(2, 'failed')], {})
  let now = filmOf(1, 'running')
  // From here on the history no longer has film 2, and a question about it is refused with 404.
  serve((method, body) => {
    if (method !== 'Generate.QueryHotcopyTask')
      return success({ list: method === 'Video.History' ? [now] : [] })
    return asRecord(body).task_id === 't1' ? success(now) : refuse(404, '任务不存在')
  })
  const states = () => list.works.value.map(({ task_id, film_status }) => [task_id, film_status])
  await vi.advanceTimersByTimeAsync(60_000)
  // The service's "running" reads as "pending" in the list. Film 2 may still be there at this
  // moment, so only film 1 is checked.
  expect(states()).toContainEqual(['t1', 'pending'])
  await vi.advanceTimersByTimeAsync(2500)
  expect(states()).toEqual([['t1', 'pending']])
  // Both methods answer with the current value of this variable, so the change is seen at the next
  // question.
  now = filmOf(1, 'needs_check')
  await vi.advanceTimersByTimeAsync(5000)
  expect(states()).toEqual([['t1', 'needs_check']])
})
