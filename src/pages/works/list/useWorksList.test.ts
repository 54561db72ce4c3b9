import { createApp, nextTick } from 'vue'
import { expect, it, vi } from 'vitest'
import { refuse, sentMethods, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { viewOf } from './tabs'
import { useWorksList } from './useWorksList'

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
  await service.answer(1, refuse(500, '繁忙'))
  expect(list.works.value).toHaveLength(1)
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '加载失败，请重试' }))
})

it('empties itself for another user, and an answer for the first one comes too late', async () => {
  const service = slowService()
  const list = openList()
  list.show(viewOf('music'))
  await service.answer(0, songs)
  list.reload()
  useUserStore().setToken('ben')
  await nextTick()
  expect(list.works.value).toEqual([])
  await service.answer(1, songs)
  expect(list.works.value).toEqual([])
  await service.answer(2, success({ list: [] }))
  expect(list.isLoading.value).toBe(false)
})

it('asks only about films that somebody else may have gone on with, and about all works once one is gone or all are old', async () => {
  const film = { id: 1, status: 'success', project_code: 'hotcopy', film_status: 'failed' }
  const ordered = { id: 3, status: 'success', project_code: 'hotcopy', created_at: '2026-05-01 12:00:00' }
  let history: object[] = [{ id: 2, status: 'success', project_code: 'jimeng' }, film]
  serve((method) => success({ list: method === 'Video.History' ? history : [] }))
  const askedKinds = () =>
    sentRequests()
      .map(({ url }) => new URL(url).searchParams)
      .flatMap((query) => (query.get('s') === 'App.Video.History' ? [query.get('project')] : []))
  const list = openList()
  list.show(viewOf('works'))
  await vi.waitFor(() => expect(list.isLoading.value).toBe(false))

  history = [{ ...film, film_status: 'running' }, ordered]
  await list.renew()
  expect(list.works.value.map(({ id, film_status }) => [id, film_status])).toEqual([
    [3, ''],
    [2, ''],
    [1, 'pending'],
  ])
  history = [{ ...film, film_status: 'running' }]
  list.remove(list.works.value.slice(0, 1).map(({ key }) => key))
  await list.renew()
  expect(askedKinds()).toEqual([null, 'hotcopy'])

  history = [film]
  list.reload()
  await vi.waitFor(() => expect(list.isLoading.value).toBe(false))
  history = []
  await list.renew()
  await vi.waitFor(() => expect(list.works.value).toEqual([]))
  expect(askedKinds()).toEqual([null, 'hotcopy', null, 'hotcopy', null])

  history = [{ id: 4, status: 'success' }]
  const now = Date.now()
  await list.renew()
  expect(list.works.value).toEqual([])
  vi.spyOn(Date, 'now').mockReturnValue(now + 600_000)
  await list.renew()
  await vi.waitFor(() => expect(list.works.value.map(({ id }) => id)).toEqual([4]))
})

it('keeps away what was deleted while it asked about others', async () => {
  const films = [1, 2].map((id) => ({
    id,
    status: 'success',
    project_code: 'hotcopy',
    film_status: 'failed',
  }))
  serve((method) => success({ list: method === 'Video.History' ? films : [] }))
  const list = openList()
  list.show(viewOf('works'))
  await vi.waitFor(() => expect(list.works.value).toHaveLength(2))
  const renewal = list.renew()
  list.remove([list.works.value.find(({ id }) => id === 2)!.key])
  await renewal
  expect(list.works.value.map(({ id }) => id)).toEqual([1])
})
