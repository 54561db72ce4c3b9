/*
 * Checks which answers the list of works accepts when loads overlap, fail or change their user.
 * Every test mounts the list in a bare component over a service that holds its requests open, then
 * answers them by their place in the order of sending. The places run on through a whole test, so
 * a reload continues the count of the load before it. What counts in the end is the works shown,
 * the requests sent, the toast or the loading flag.
 */
import { createApp, nextTick } from 'vue'
import { expect, it, vi } from 'vitest'
import { refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { viewOf } from './tabs'
import { useWorksList } from './useWorksList'

/**
 * The token is set first, since a load without an account returns before it asks the service. The
 * list is made inside `setup` because it registers a watcher and an unmount hook.
 */
function openList() {
  useUserStore().setToken('anna')
  let list!: ReturnType<typeof useWorksList>
  createApp({
    setup() {
      list = useWorksList(() => true)
      return () => null
    },
  }).mount(document.createElement('div'))
  return list
}

type Reply = ReturnType<typeof success>

/** A service whose answers come when the test sends them. */
function slowService() {
  const waiting: ((reply: Reply) => void)[] = []
  serve(() => new Promise<Reply>((resolve) => waiting.push(resolve)))
  return {
    async answer(place: number, reply: Reply) {
      waiting[place]!(reply)
      // The list reads its records in turns.
      for (let turn = 0; turn < 10; turn++) await new Promise((resolve) => setTimeout(resolve))
    },
  }
}

const songs = success({ list: [{ id: 1, status: 'success', audio_url: '/uploads/1.mp3' }] })
const dramas = success({ list: [{ id: 2, status: 'success' }] })

it('drops the late answer for the tab that was left', async () => {
  const service = slowService()
  const list = openList()
  list.show(viewOf('music'))
  list.show(viewOf('drama'))
  // Place 1 is the drama request, answered first. The songs at place 0 then find that the run
  // counter has moved on and are dropped.
  await service.answer(1, dramas)
  await service.answer(0, songs)
  expect(list.works.value.map(({ id }) => id)).toEqual(['drama_2'])
})

it('loads once more after a load in which it was asked again, however often', async () => {
  const service = slowService()
  const list = openList()
  list.show(viewOf('music'))
  list.reload()
  list.reload()
  await service.answer(0, songs)
  // Two requests: the first load and one more for both reloads, which only set the same flag.
  expect(sentMethods()).toHaveLength(2)
  await service.answer(1, songs)
  expect(sentMethods()).toHaveLength(2)
})

it('keeps what is shown when it cannot be loaded again', async () => {
  const service = slowService()
  const list = openList()
  list.show(viewOf('music'))
  await service.answer(0, songs)
  list.reload()
  // The toast appears only because a song is already shown; a failure with an empty list sets
  // `hasFailed` without one.
  await service.answer(1, refuse(500, '繁忙'))
  expect(list.works.value).toHaveLength(1)
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '加载失败，请重试' }))
})

it('shows what is new and drops what was deleted, but keeps comics when their history does not answer', async () => {
  const service = slowService()
  const list = openList()
  // The id doubles as the day, so it must stay a single digit: 4 becomes 2026-01-04.
  const video = (id: number) => ({ id, project_code: 'jimeng', created_at: `2026-01-0${id} 12:00:00` })
  const comics = success({ list: [{ task_id: 2, created_at: '2026-01-02 12:00:00' }] })
  list.show(viewOf('works'))
  await service.answer(0, comics)
  await service.answer(1, success({ list: [video(4), video(1)] }))
  list.reload()
  await service.answer(2, refuse(500, '繁忙'))
  // Video 4 is absent from a history that did answer, so it goes. Comic 2 stays because its own
  // history was refused, and sorting the rest gives 3, 2, 1.
  await service.answer(3, success({ list: [video(3), video(1)] }))
  expect(list.works.value.map(({ created_at }) => created_at.slice(0, 10))).toEqual([
    '2026-01-03',
    '2026-01-02',
    '2026-01-01',
  ])
})

it('empties itself for another user, and an answer for the first one comes too late', async () => {
  const service = slowService()
  const list = openList()
  list.show(viewOf('music'))
  await service.answer(0, songs)
  list.reload()
  useUserStore().setToken('ben')
  // The watcher on the account runs with the next tick; it empties the list and sends the request
  // for ben, which gets place 2.
  await nextTick()
  expect(list.works.value).toEqual([])
  await service.answer(1, songs)
  expect(list.works.value).toEqual([])
  await service.answer(2, success({ list: [] }))
  expect(list.isLoading.value).toBe(false)
})

it('loads an old list anew, and no other', async () => {
  const service = slowService()
  const list = openList()
  list.show(viewOf('music'))
  await service.answer(0, songs)
  await list.renew()
  expect(sentMethods()).toHaveLength(1)
  const now = Date.now()
  // Ten minutes on, past the five that `renew` allows; the call before it found the list fresh and
  // sent nothing.
  vi.spyOn(Date, 'now').mockReturnValue(now + 600_000)
  await list.renew()
  await service.answer(1, success({ list: [] }))
  expect(list.works.value).toEqual([])
})
