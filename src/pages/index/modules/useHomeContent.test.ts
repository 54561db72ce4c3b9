/*
 * Mounts the home content in a bare app against a simulated service, and checks when the page
 * counts as failed and whether lost answers are asked for again.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { refuse, serve, success } from '@/service/http/testing'
import { useHomeContent } from './useHomeContent'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

async function openHome() {
  let content!: ReturnType<typeof useHomeContent>
  createApp({
    setup() {
      content = useHomeContent()
      return () => null
    },
  }).mount(document.createElement('div'))
  void content.loadAll()
  // Six seconds go past both the five of isStarting and the first retry after three.
  await vi.advanceTimersByTimeAsync(6000)
  return content
}

it('has failed when nothing came', async () => {
  serve(refuse(500, '忙'))
  expect((await openHome()).hasFailed.value).toBe(true)
})

it('has not failed while a tenant with nothing but templates loads another category', async () => {
  serve((method) => success(method.startsWith('PromptTemplate') ? { list: [{ id: 1 }], total: 1 } : []))
  const { feed, hasFailed } = await openHome()
  // This request never gets an answer, so the feed stays in loading.
  serve(new Promise(() => {}))
  feed.show(7)
  expect([feed.state.value, hasFailed.value]).toEqual(['loading', false])
})

it('asks again for what one lost answer has left out', async () => {
  let losses = 1
  // Only the first request for the grid is refused. A second one brings losses to -1, which proves
  // the retry.
  serve((method) =>
    method === 'Tenant.GetGridMenus' && losses-- > 0 ? refuse(502, '') : success({ list: [] }),
  )
  const { tools } = await openHome()
  expect([losses < 0, tools.hasFailed.value]).toEqual([true, false])
})
