/*
 * Stores a value, makes localStorage fail in one of three ways and expects the same answers each
 * time: `set` says false, while `get`, `keys` and `remove` go on working from memory. The
 * browser's stores are emptied before each test, but the copies that `storage` holds in memory are
 * not, so a test must leave none behind.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { storage, visitStorage } from './storage'

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  // Otherwise the next `localStorage.clear()` would meet the stub, which may be null.
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('keeps a visit apart from what the phone remembers', () => {
  visitStorage.set('form', { prompt: '海边的猫' })
  expect([storage.get('form'), visitStorage.get('form')]).toEqual([undefined, { prompt: '海边的猫' }])
  expect(sessionStorage.getItem('form')).toBe('{"prompt":"海边的猫"}')
})

/** The browser gives its storage, which takes nothing more. */
function fill() {
  const methods = {
    getItem: () => null,
    removeItem: () => undefined,
    setItem() {
      throw new DOMException('full', 'QuotaExceededError')
    },
  }
  // As in a browser, the methods are inherited: `Object.keys` finds none of them, and
  // `storage.keys()` lists only what lies in memory.
  vi.stubGlobal('localStorage', Object.create(methods))
}

describe.each([
  {
    when: 'the browser blocks storage',
    disturb: () =>
      vi.spyOn(globalThis, 'localStorage', 'get').mockImplementation(() => {
        throw new DOMException('blocked', 'SecurityError')
      }),
  },
  { when: 'the web view has none', disturb: () => vi.stubGlobal('localStorage', null) },
  { when: 'it is full', disturb: fill },
])('when $when', ({ disturb }) => {
  it('values live until the app is closed', () => {
    expect(storage.set('tab', 'old')).toBe(true)
    disturb()
    expect(storage.set('tab', 'new')).toBe(false)
    expect([storage.get('tab'), storage.keys()]).toEqual(['new', ['tab']])
    storage.remove('tab')
    expect([storage.get('tab'), storage.keys()]).toEqual([undefined, []])
  })
})

it('a value that fits again takes the place of the one in memory', () => {
  fill()
  storage.set('tab', 'image')
  vi.unstubAllGlobals()
  storage.set('tab', 'music')
  // `get` asks memory first, so a copy of "image" left there would hide this value.
  localStorage.setItem('tab', '"works"') // Another tab of the browser.
  expect(storage.get('tab')).toBe('works')
})
