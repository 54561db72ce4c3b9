/*
 * Sends views through openWorks and reads them back with takeWorksHandOff. A read uses the view
 * up, so the next one finds it empty. The last two tests set the slot against the stored key, then
 * use the stored key alone.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { pageStack } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { openWorks, takeWorksHandOff } from './openWorks'

const home = '/pages/index/index'
pageStack.start({ 'pages/index/index': { tab: 0 }, 'pages/works/index': { tab: 1 } })

beforeEach(() => pageStack.relaunch(home))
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
    // openWorks returns nothing to wait for, so this lets queued promise callbacks run before the
    // read.
    await Promise.resolve()
    expect(takeWorksHandOff()).toEqual(expected)
    expect(takeWorksHandOff()).toEqual({ name: '', refresh: false })
  })
})

it('an empty tab hides one that was stored earlier', () => {
  openWorks({ nav: 'image' })
  // Stored after openWorks, which removes this key itself. The slot's empty tab still counts as
  // written, so the name comes from nav.
  storage.set('worksTab', 'hotcopy')
  expect(takeWorksHandOff().name).toBe('image')
})

it('what was stored is found after the app has started anew', async () => {
  storage.set('worksTab', 'hotcopy')
  await pageStack.switchTab('/pages/works/index')
  expect(takeWorksHandOff()).toEqual({ name: 'hotcopy', refresh: false })
})
