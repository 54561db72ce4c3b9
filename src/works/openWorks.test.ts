/*
 * Follows a request for a list of works from the page that makes it to the works tab that takes
 * it. `noteWorks` and `openWorks` write it to a slot and to the storage, and `takeWorksHandOff`
 * reads both and empties them. The tests set one way against the other to show which counts.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { pageStack } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { noteWorks, openWorks, takeWorksHandOff } from './openWorks'

const home = '/pages/index/index'
pageStack.start({ 'pages/index/index': { tab: 0 }, 'pages/works/index': { tab: 1 } })

beforeEach(() => pageStack.relaunch(home))
// Keys left behind would be taken as a request by the next test.
afterEach(() => localStorage.clear())

describe('the works tab shows what another page asked for, once', () => {
  it.each([
    [
      { nav: 'image', refresh: true },
      { name: 'image', refresh: true },
    ],
    [
      { nav: 'works', refresh: true },
      { name: 'works', refresh: true },
    ],
    [
      { nav: 'image', tab: 'product_note' },
      { name: 'product_note', refresh: false },
    ],
    // A link leaves the user where they were.
    [{ nav: 'works' }, { name: '', refresh: false }],
  ])('%j', async (view, expected) => {
    openWorks(view)
    await Promise.resolve()
    expect(takeWorksHandOff()).toEqual(expected)
    // The first call has emptied the slots and removed the stored keys, so showing the tab again
    // changes nothing.
    expect(takeWorksHandOff()).toEqual({ name: '', refresh: false })
  })
})

it('a workbench that is closed says which list waits in the works, wherever the user goes first', async () => {
  const film = { nav: 'works', tab: 'hotcopy_work', refresh: true }
  noteWorks(film)
  expect(pageStack.top?.route).toBe('pages/index/index')
  // A detour through another page must not use up the request, which is meant for the works page.
  await pageStack.relaunch(home)
  await pageStack.switchTab('/pages/works/index')
  expect(takeWorksHandOff()).toEqual({ name: 'hotcopy_work', refresh: true })
})

it('a full storage does not change what is shown', () => {
  storage.set('worksNav', 'music')
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  vi.spyOn(console, 'warn').mockReturnValueOnce()
  // No key can be written, so the storage still says `music`; the slot has to win.
  openWorks({ nav: 'image', refresh: true })
  full.mockRestore()
  expect(takeWorksHandOff()).toEqual({ name: 'image', refresh: true })
})

it('an empty tab hides one that was stored earlier', () => {
  openWorks({ nav: 'image' })
  storage.set('worksTab', 'hotcopy')
  // The slot holds an empty text, which `??` keeps. With `||` the stored `hotcopy` would come
  // through.
  expect(takeWorksHandOff().name).toBe('image')
})

it('what was stored is found after the app has started anew', async () => {
  // Only the key is set and no slot, as after a reload.
  storage.set('worksTab', 'hotcopy')
  await pageStack.switchTab('/pages/works/index')
  expect(takeWorksHandOff()).toEqual({ name: 'hotcopy', refresh: false })
})
