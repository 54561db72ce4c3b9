import { computed, inject, type InjectionKey, provide, type Ref, shallowReactive, watch } from 'vue'
import { type Page, pageStack } from '../pages'
import { usePage } from '../pages/hooks'
import { coverOf } from './loading'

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

/** While it is open, this lies above what was there before on its own level. */
export function usePopup(isOpen: () => boolean, ownLevel: () => number, page?: Page) {
  const popup: Popup = shallowReactive({ page, level: ownLevel() })
  watch(
    isOpen,
    (isNowOpen, _, onCleanup) => {
      if (!isNowOpen) return
      popup.level = ownLevel()
      while (openPopups.some(({ level }) => level === popup.level)) popup.level++
      openPopups.push(popup)
      onCleanup(() => openPopups.splice(openPopups.indexOf(popup), 1))
    },
    { immediate: true },
  )
  return popup
}

/** Popups are drawn beside the content of their page, which cannot be used meanwhile. */
interface Surroundings {
  layer: Readonly<Ref<HTMLElement | null>>
  /** The one that holds this component. */
  popup?: Popup
}
const key: InjectionKey<Surroundings> = Symbol('popups')

export const providePopupLayer = (layer: Surroundings['layer']) => provide(key, { layer })

/** A popup of this component's page, above the popup that holds it. */
export function usePagePopup(isOpen: () => boolean, ownLevel: () => number) {
  const page = usePage()
  const around = inject(key, undefined)
  const popup = usePopup(isOpen, () => Math.max(ownLevel(), (around?.popup?.level ?? 0) + 1), page)
  if (around) provide(key, { layer: around.layer, popup })

  const isOnTop = computed(() => popupOn(page) === popup)
  return { popup, layer: around?.layer, isOnTop, isUsable: () => isOnTop.value && isInUse(page) }
}
