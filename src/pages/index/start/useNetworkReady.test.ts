/*
 * Mounts the composable in a tiny app under fake timers and moves the clock by hand to count its
 * looks at the network.
 */
import { createApp } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { device } from '@/shell/device'
import { useNetworkReady } from './useNetworkReady'

vi.mock('@/shell/pages/hooks', () => ({ onPageShow: () => undefined }))
const networkType = vi.spyOn(device, 'networkType')
/**
 * Read before `info` is mocked, so that only the platform differs.
 */
const usual = device.info()
afterEach(() => vi.useRealTimers())

function openOn(platform: typeof usual.platform) {
  vi.useFakeTimers()
  vi.spyOn(device, 'info').mockReturnValue({ ...usual, platform })
  const onReady = vi.fn()
  let network!: ReturnType<typeof useNetworkReady>
  createApp({
    setup() {
      network = useNetworkReady(onReady)
      return () => null
    },
  }).mount(document.createElement('div'))
  return { ...network, onReady }
}

it('shows an iPhone without a network the way after 12 looks, and begins once there is one', async () => {
  networkType.mockResolvedValue('none')
  const { isReady, needsGuide, onReady } = openOn('ios')
  // The first look is at 0 s, so 10.5 s make 11 looks; the twelfth comes at 11 s.
  await vi.advanceTimersByTimeAsync(10_500)
  expect(needsGuide.value).toBe(false)
  await vi.advanceTimersByTimeAsync(1000)
  expect(needsGuide.value).toBe(true)
  // Anything but "none" counts as usable.
  networkType.mockResolvedValue('unknown')
  await vi.advanceTimersByTimeAsync(5000)
  expect([isReady.value, needsGuide.value]).toEqual([true, false])
  expect(onReady).toHaveBeenCalledTimes(1)
})

it('does not wait on other phones', () => {
  // Holds without advancing the clock, because other platforms never reach the `await`.
  expect(openOn('android').onReady).toHaveBeenCalledTimes(1)
})
