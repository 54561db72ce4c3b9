/*
 * Checks expiry, the key prefix and the interplay of memory and storage in `localStore`, with a
 * faked clock where a value must run out.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/shell/storage'
import { localStore } from './localStore'

// The memory map lives as long as the module, so clearing the browser's storage alone would carry
// values from one test into the next.
beforeEach(() => {
  localStorage.clear()
  localStore.clearMemoryCache()
})

it('forgets a value when its time is over, in memory and in storage', () => {
  vi.useFakeTimers()
  localStore.set('SHORT', 1, 60)
  localStore.set('LONG', 0, 0)
  // The end itself still counts: after 60,000 ms the value is there, one millisecond later it is
  // gone.
  vi.advanceTimersByTime(60_000)
  expect(localStore.get('SHORT')).toBe(1)
  vi.advanceTimersByTime(1)
  expect(localStore.get('SHORT')).toBeNull()
  expect(storage.keys()).toEqual(['KEY_BOT_LONG'])
  expect(localStore.get('LONG')).toBe(0)

  localStore.set('SHORT', 1, 60)
  // With the memory empty, the end must come from the stored entry.
  localStore.clearMemoryCache()
  vi.advanceTimersByTime(60_001)
  expect(localStore.get('SHORT')).toBeNull()
  vi.useRealTimers()
})

it('keeps one value under a name, with or without its prefix', () => {
  localStore.set('TOKEN', 'a')
  localStore.set('KEY_BOT_TOKEN', 'b')
  expect(localStore.get('TOKEN')).toBe('b')
  localStore.remove('KEY_BOT_TOKEN')
  expect(localStore.get('TOKEN')).toBeNull()
})

it('sees what was stored directly once its memory is cleared', () => {
  localStore.set('PID', 1)
  storage.set('KEY_BOT_PID', { data: 2, expiresAt: null })
  expect(localStore.get('PID')).toBe(1)
  localStore.clearMemoryCache()
  expect(localStore.get('PID')).toBe(2)
})

it.each([null, 'plain text', 7, {}])('finds no value in %j, which it did not write', (foreign) => {
  storage.set('KEY_BOT_ODD', foreign)
  expect(localStore.get('ODD')).toBeNull()
})

it('goes on with what a full storage does not take', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  // The memory is written before the storage, so the value is there although `setItem` throws.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  localStore.set('TOKEN', 'a')
  expect(localStore.get('TOKEN')).toBe('a')
  full.mockRestore()
})
