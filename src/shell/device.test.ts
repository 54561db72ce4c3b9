/*
 * Checks the platform and model that device.info() reads from the browser's user agent.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { device } from './device'

afterEach(() => vi.restoreAllMocks())

// The model ends at " Build", ";" or ")". In the third agent, the language "zh-cn" before it is
// skipped. Agents without "Android" give an empty model.
it.each([
  ['Mozilla/5.0 (Linux; Android 13; OPPO PHB110 Build/TP1A) Chrome/120', 'android', 'OPPO PHB110'],
  ['Mozilla/5.0 (Linux; Android 14; OnePlus 12; wv) Chrome/120', 'android', 'OnePlus 12'],
  ['Mozilla/5.0 (Linux; U; Android 9; zh-cn; realme X Build/PKQ1) Browser/12', 'android', 'realme X'],
  ['Mozilla/5.0 (Linux; Android 10; K) Chrome/120 Mobile', 'android', 'K'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) Safari/604', 'ios', ''],
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/120', 'windows', ''],
])('%s is known as %s "%s"', (agent, platform, manufacturer) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent)
  expect(device.info()).toMatchObject({ platform, manufacturer })
})
