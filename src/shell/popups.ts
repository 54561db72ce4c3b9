import {
  computed,
  inject,
  type InjectionKey,
  onUnmounted,
  provide,
  type Ref,
  shallowReactive,
  watch,
} from 'vue'
import { usePage } from './hooks'
import { coverOf } from './loading'
import { type Page, pageStack } from './pages'

/** Something that lies open above its page, or above every page. */
interface Popup {
  page?: Page
  /** The highest one lies on top. */
  level: number
}
const openPopups = shallowReactive<Popup[]>([])

/** What lies on top of a page. Nothing beneath it can be used, neither by finger nor by key. */
export const popupOn = (page: Page | undefined): Popup | undefined =>
  openPopups
    .filter((popup) => !popup.page || popup.page.id === page?.id)
    .sort((one, other) => other.level - one.level)[0]

/** The page is on top, and no running work covers it. */
export const isInUse = (page: Page) => pageStack.top?.id === page.id && !coverOf(page)

/** Tells at once when it opens and closes, so that whoever closes it can go on in the same moment. */
export function usePopup(isOpen: () => boolean, popup: Popup, place = () => {}) {
  const remove = () => {
    const index = openPopups.indexOf(popup)
    if (index >= 0) openPopups.splice(index, 1)
  }
  function follow(isNowOpen: boolean) {
    remove()
    if (!isNowOpen) return
    place()
    openPopups.push(popup)
  }
  watch(isOpen, follow, { flush: 'sync', immediate: true })
  onUnmounted(remove)
}

/** Popups are drawn beside the content of their page, which cannot be used meanwhile. */
interface Surroundings {
  layer: Readonly<Ref<HTMLElement | null>>
  /** The one that holds this component. */
  popup?: Popup
}
const key: InjectionKey<Surroundings> = Symbol('popups')

export const providePopupLayer = (layer: Surroundings['layer']) => provide(key, { layer })

/** A popup of this component's page. It lies above the popup that holds it, and above older ones of its own level. */
export function usePagePopup(isOpen: () => boolean, ownLevel: () => number) {
  const page = usePage()
  const around = inject(key, undefined)
  const popup: Popup = shallowReactive({ page, level: ownLevel() })
  if (around) provide(key, { layer: around.layer, popup })

  usePopup(isOpen, popup, () => {
    popup.level = Math.max(ownLevel(), (around?.popup?.level ?? 0) + 1)
    while (openPopups.some((other) => other.page?.id === page.id && other.level === popup.level))
      popup.level++
  })
  const isOnTop = computed(() => popupOn(page) === popup)
  return { popup, layer: around?.layer, isOnTop, isUsable: () => isOnTop.value && isInUse(page) }
}
