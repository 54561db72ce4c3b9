/*
 * Checks when usePrice shows the service's quote and when it falls back to the studio's own price.
 * The composable runs in a mounted component with a reactive form, and `choose` changes an option
 * and lets the faked clock pass the delay before the request.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, reactive } from 'vue'
import { useUserStore } from '@/stores/user'
import { refuse, sentMethods, serve, success } from '@/utils/http/testing'
import { defineStudio } from './studio'
import { usePrice } from './usePrice'

const { form, ...settings } = defineStudio({
  title: '示例',
  form: { prompt: '', seconds: 5, count: 2 },
  prompt: { title: '描述', placeholder: '' },
  options: [],
  // The local price of a copy equals its seconds, so with two copies 5 seconds cost 10. The quote
  // of 90 can therefore not be mistaken for it.
  price: ({ seconds }) => seconds,
  quote: { method: 'Video.GetPointsCost', body: ({ seconds }) => ({ seconds }) },
  checks: [],
  submit: { method: 'Video.Submit', loading: '', copies: 'together', body: () => ({}) },
  works: { nav: 'works' },
  result: { module_code: '', module_title: '', module_icon: '' },
})

function start() {
  const chosen = reactive({ ...form })
  let price!: ReturnType<typeof usePrice<typeof form>>
  const setup = () => {
    price = usePrice({ ...settings, form }, chosen)
    return () => null
  }
  createApp({ setup }).mount(document.createElement('div'))
  return { chosen, price }
}
/**
 * 200 ms are enough for the 100 ms that usePrice waits before it asks.
 */
const choose = (chosen: typeof form, seconds: number) => {
  chosen.seconds = seconds
  return vi.advanceTimersByTimeAsync(200)
}

beforeEach(() => {
  vi.useFakeTimers()
  serve((_, body) => {
    const { seconds } = body as { seconds: number }
    return seconds === 15 ? refuse(500, '服务器错误') : success({ single_cost: 50, points_cost: 90 })
  })
})

// The start shows the local 10, as nothing has been asked yet. Ten seconds bring the quoted 90.
// The quote for 15 is refused, so the local 15 × 2 = 30 counts and the 90 is not carried over.
it('the quoted price holds only for the options that were asked about', async () => {
  useUserStore().setToken('me')
  const { chosen, price } = start()
  expect(price.total.value).toBe(10)
  await choose(chosen, 10)
  expect(price.total.value).toBe(90)
  await choose(chosen, 15)
  expect(price.total.value).toBe(30)
})

it('a visitor who is not signed in is not sent to the login by choosing options', async () => {
  const { chosen, price } = start()
  await choose(chosen, 10)
  expect(price.total.value).toBe(20)
  expect(sentMethods()).toEqual([])
})
