import { computed, type Ref, shallowRef } from 'vue'
import { useReviewMode } from '@/service/tenant/useReviewMode'
import { storage } from '@/shell/storage'
import { asRecord, rowsOf } from '@/utils/values'
import { type Tool, type ToolSection, toTool } from './useToolConfig'

const storageKey = 'toolbox_favorites'
export const mostFavorites = 8

type Favorite = Tool & { _key: string }

/** A tool with another name, route or icon is another tool. */
export const keyOf = ({ name, url, icon }: Tool) => `${name}|${url}|${icon}`
const toFavorite = (tool: Tool): Favorite => ({ ...tool, _key: keyOf(tool) })

const toolsOf = (sections: ToolSection[]) => sections.flatMap(({ items }) => items)
const keysOf = (sections: ToolSection[]) => new Set(toolsOf(sections).map(keyOf))

function readFavorites(): Favorite[] {
  try {
    const stored: unknown = JSON.parse(String(storage.get(storageKey) || '[]'))
    const { version, items } = asRecord(stored)
    // Older versions of the app kept the list alone.
    const list = version === 1 ? items : stored
    if (Array.isArray(list)) return rowsOf(list).map(toTool).map(toFavorite)
    storage.remove(storageKey)
  } catch (error) {
    console.warn('加载常用失败:', error)
  }
  return []
}

/**
 * The tools that the user has put in front, kept on this phone. Those that the service does not offer now are only
 * hidden: they may be back with its next answer, or after a review.
 */
export function useFavorites(sections: Ref<ToolSection[]>) {
  const { isAppReview } = useReviewMode()
  const stored = shallowRef(readFavorites())

  function keep(items: Favorite[]) {
    stored.value = items
    storage.set(storageKey, JSON.stringify({ version: 1, items, savedAt: Date.now() }))
  }

  const favorites = computed(() => {
    const keys = keysOf(sections.value)
    // The tools are not there yet.
    if (!keys.size && !isAppReview.value) return stored.value
    return stored.value.filter(({ _key }) => keys.has(_key))
  })
  const isFavorite = (tool: Tool) => stored.value.some(({ _key }) => _key === keyOf(tool))
  const addableItems = computed(() => toolsOf(sections.value).filter((tool) => !isFavorite(tool)))
  const isFull = computed(() => favorites.value.length >= mostFavorites)

  function add(tool: Tool) {
    if (isFull.value || isFavorite(tool)) return
    const hidden = stored.value.filter((favorite) => !favorites.value.includes(favorite))
    // A hidden one gives way when there is no room for both.
    const others = stored.value.length < mostFavorites ? stored.value : without(hidden.at(-1)!)
    keep([...others, toFavorite(tool)])
  }
  const without = (favorite: Favorite) => stored.value.filter((other) => other !== favorite)
  const remove = (favorite: Favorite) => keep(without(favorite))
  /** Changes places with the one before it (-1) or after it (1). */
  function move(favorite: Favorite, step: -1 | 1) {
    const neighbour = favorites.value[favorites.value.indexOf(favorite) + step]
    if (!neighbour) return
    const place = stored.value.indexOf(neighbour)
    const others = without(favorite)
    keep([...others.slice(0, place), favorite, ...others.slice(place)])
  }
  return { favorites, addableItems, isFull, add, remove, move }
}
