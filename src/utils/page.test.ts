/*
 * Runs pageNav against the real page stack with three small pages, two of them tabs. The table
 * makes single moves from the home page and compares the addresses left on the stack. The later
 * tests start from a lone page and use its id to tell a page that stayed from one that was
 * replaced.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { pageStack } from '@/shell/pages'
import { pageNav } from './page'

vi.spyOn(console, 'error').mockImplementation(() => undefined)
const settings = { page: () => Promise.resolve({ default: {} }) }
pageStack.start({
  'pages/index/index': { ...settings, tab: 0 },
  'pages/works/index': { ...settings, tab: 1 },
  'pages/image/banana': settings,
})
const open = () => pageStack.pages.map(({ fullPath }) => fullPath)
const studio = '/pages/image/banana'

describe('from the home page', () => {
  beforeEach(() => pageStack.relaunch('/pages/index/index'))

  it.each([
    ['open', '/pages/index/index?x=1', ['/pages/index/index']],
    ['open', '/pages/works/index?x=1', ['/pages/works/index']],
    ['open', `${studio}?x=1`, ['/pages/index/index', `${studio}?x=1`]],
    ['open', '/pages/nowhere', ['/pages/index/index']],
    ['redirect', studio, [studio]],
    ['reLaunch', '/pages/works/index', ['/pages/works/index']],
    ['switch', '/pages/works/index', ['/pages/works/index']],
  ] as const)('%s %s leads to %j', (move, target, pages) => {
    // Nothing is awaited before the stack is read, so a move has to change it within the call
    // itself.
    pageNav[move](target)
    expect(open()).toEqual(pages)
  })
})

it('gives the page on top a new query, and goes home from the only page', async () => {
  await pageStack.relaunch(studio)
  const first = pageStack.top!.id
  pageNav.open(studio)
  expect(pageStack.top!.id).toBe(first)
  // Same path but a different address: the page is replaced, not stacked, which leaves back()
  // without a page beneath.
  pageNav.open(`${studio}?x=1`)
  expect(open()).toEqual([`${studio}?x=1`])
  pageNav.back()
  expect(open()).toEqual(['/pages/index/index'])
})

it('begins the page on top afresh when the stack is full', async () => {
  await pageStack.relaunch(`${studio}?x=1`)
  const first = pageStack.top!.id
  // The word "limit" in the message is what makes pageNav replace the page on top; another error
  // would just be logged and reported.
  vi.spyOn(pageStack, 'open').mockRejectedValueOnce(new Error('open:fail page limit'))
  const complete = vi.fn()
  pageNav.open({ url: '/pages/user/login', complete })
  await vi.waitFor(() => expect(complete).toHaveBeenCalled())
  expect(open()).toEqual([`${studio}?x=1`])
  // The address is unchanged, so the new id is the proof of a fresh start.
  expect(pageStack.top!.id).not.toBe(first)
})
