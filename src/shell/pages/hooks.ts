import {
  type InjectionKey,
  inject,
  onBeforeMount,
  onMounted,
  onUnmounted,
  provide,
  type Ref,
  watch,
} from 'vue'
import type { LivePage, Page, PageHooks, Query } from '.'

/**
 * What happens to the page that a component stands on. Each hook also works in components inside the page, and
 * ends with the component that set it. A component made while its page is in view is loaded and shown at once.
 */
const pageKey: InjectionKey<LivePage> = Symbol('page')

export const providePage = (page: LivePage) => provide(pageKey, page)

function livePage(): LivePage {
  const page = inject(pageKey)
  if (!page) throw new Error('Only a component inside a page has page hooks')
  return page
}

/** The page that this component stands on. */
export const usePage = (): Page => livePage()

function addHook<Name extends keyof PageHooks>(name: Name, hook: PageHooks[Name]): LivePage {
  const page = livePage()
  page.hooks[name].add(hook)
  onUnmounted(() => page.hooks[name].delete(hook))
  return page
}

/** Before the first drawing, with the decoded query. */
export function onPageLoad(hook: (query: Query) => unknown) {
  const page = livePage()
  onBeforeMount(() => hook(page.query))
}

/** In view: after loading, when the page above closes, and when the app comes back to the foreground. */
export function onPageShow(hook: PageHooks['show']) {
  const page = addHook('show', hook)
  const isLate = page.shown
  onMounted(() => isLate && hook())
}

export const onPageHide = (hook: PageHooks['hide']) => void addHook('hide', hook)
export const onPageUnload = (hook: PageHooks['unload']) => void addHook('unload', hook)
export const onPageScroll = (hook: PageHooks['scroll']) => void addHook('scroll', hook)
export const onPullDown = (hook: PageHooks['pullDown']) => void addHook('pullDown', hook)

/** The phone's or the browser's back button. Return true to stay, for example after closing a popup. */
export const onSystemBack = (hook: PageHooks['systemBack']) => void addHook('systemBack', hook)

/** While something lies open above the page, the back button closes that and not the page. */
export function closeOnBack(isOpen: Ref<boolean>, close: () => void) {
  const { systemBack } = livePage().hooks
  const closeFirst = () => {
    close()
    return true
  }
  watch(isOpen, (isNowOpen) => (isNowOpen ? systemBack.add(closeFirst) : systemBack.delete(closeFirst)), {
    immediate: true,
  })
  onUnmounted(() => systemBack.delete(closeFirst))
}

/** Changes the card that the page offers for sharing. */
export const onPageShare = (hook: PageHooks['share']) => void addHook('share', hook)
