/*
 * Opens tool routes on the page stack itself, filled with stub pages, and looks at which page ends
 * up on top. Each case starts from the index page with a new store, so neither a login nor an
 * opened page carries over to the next.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import { uiKit } from '@/utils/uiKit'
import { openToolRoute } from './openToolRoute'

const page = () => Promise.resolve({ default: {} })
const routes = ['user/login', 'dealer/team', 'minitools/hot'].map((name) => [`pages/${name}`, { page }])
pageStack.start({
  'pages/index/index': { page, tab: 0 },
  'pages/works/index': { page, tab: 1 },
  ...Object.fromEntries(routes),
})

describe('a tool', () => {
  const toast = vi.spyOn(uiKit, 'toast').mockImplementation(() => undefined)
  beforeEach(async () => {
    setActivePinia(createPinia())
    vi.spyOn(console, 'error').mockImplementation(() => undefined)
    // The spy is made once for the whole block, so its calls would otherwise add up from case to
    // case.
    toast.mockClear()
    await pageStack.relaunch('/pages/index/index')
  })

  it.each([
    { url: '/pages/minitools/hot?tab=2', opens: '/pages/minitools/hot?tab=2' },
    { url: '/pages/works/index', opens: '/pages/works/index' },
    { url: '/pages/dealer/team', opens: '/pages/user/login' },
    { url: '/pages/dealer/team?from=a', opens: '/pages/dealer/team?from=a' },
    { url: '/pages/dealer/team', isSignedIn: true, opens: '/pages/dealer/team' },
    { url: '', opens: '/pages/index/index' },
  ])('with the route "$url" opens $opens (signed in: $isSignedIn)', ({ url, opens, isSignedIn = false }) => {
    // Works because openToolRoute asks for the store itself and gets this same one from the active
    // Pinia.
    vi.spyOn(useUserStore(), 'hasLogin').mockReturnValue(isSignedIn)
    openToolRoute(url)
    expect(pageStack.top!.fullPath).toBe(opens)
    expect(toast).not.toHaveBeenCalled()
  })

  // The toast comes from the `fail` callback, which may run after openToolRoute has returned,
  // hence the wait.
  it('says so when its page does not exist', async () => {
    openToolRoute('/pages/nowhere')
    await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('页面不存在或未上线'))
  })
})
