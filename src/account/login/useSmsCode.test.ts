/*
 * Drives the code button with fake timers and counts the requests that really go out. The clock
 * and the interval are moved separately, which shows that the label follows the time of day and
 * not the number of ticks.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import { refuse, sentMethods, serve, toast } from '@/service/http/testing'
import { sendSmsCode } from './login'
import { useSmsCode } from './useSmsCode'

const scope = effectScope()
const newButton = () => scope.run(() => reactive(useSmsCode()))!
const ask = () => sendSmsCode('13800138000')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('a code can be asked for once a minute, also when the app slept meanwhile', async () => {
  const button = newButton()
  // The second send finds isSending set and returns, so one request leaves.
  await Promise.all([button.send(ask), button.send(ask)])
  expect(button.label).toBe('60s后重发')

  vi.setSystemTime(Date.now() + 40_000)
  // One tick after a jump of 40 seconds: 60 - 40 - 1 leaves 19.
  vi.advanceTimersByTime(1000)
  expect(button.label).toBe('19s后重发')
  await button.send(ask)
  expect(sentMethods()).toHaveLength(1)

  vi.advanceTimersByTime(19_000)
  expect(button.label).toBe('获取验证码')
  await button.send(ask)
  expect(sentMethods()).toHaveLength(2)
})

it('after a failure the user reads why and can ask again at once', async () => {
  const button = newButton()
  serve(refuse(400, '今日发送次数已用完'))
  await button.send(ask)
  expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ title: '今日发送次数已用完' }))
  // A failure starts no countdown, so this request goes out.
  await button.send(ask)
  expect(sentMethods()).toHaveLength(2)
})
