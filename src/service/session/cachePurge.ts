import { app } from '@/shell/app'
import { keptFiles } from '@/shell/keptFiles'
import { storage, visitStorage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { clearableKeys, clearStored } from './ownThings'

/** What outlives an update: the session, the consent, the caches the home page opens with, and favourite tools. */
export const cacheKeepKeys = [
  'KEY_BOT_TOKEN',
  'KEY_BOT_USERINFO',
  'KEY_BOT_OWNER',
  'KEY_BOT_PRIVACY_POLICY_AGREED',
  'KEY_BOT_TENANT_CODE',
  'KEY_BOT_PID',
  'KEY_BOT_WEBCONFIG',
  'KEY_BOT_APP_CACHE_VERSION',
  'TOKEN',
  'userInfo',
  'TOKEN_INFO',
  'KEY_BOT_home_hero_cards_cache',
  'home_hero_cards_cache',
  'KEY_BOT_home_prompt_list_cache',
  'home_prompt_list_cache',
  'KEY_BOT_home_grid_menus_cache',
  'home_grid_menus_cache',
  'KEY_BOT_home_category_list_cache',
  'home_category_list_cache',
  'CACHED_TAB_LIST',
  'CACHED_TAB_LIST_VERSION',
  'KEY_BOT_PENDING_MINIAPP_LOGIN_SCENE',
  'KEY_BOT_PENDING_MINIAPP_LOGIN_SCENE_AT',
  'PENDING_MINIAPP_LOGIN_SCENE_RAW',
  'PENDING_MINIAPP_LOGIN_SCENE_RAW_AT',
  'toolbox_favorites',
]

/** Caches of an older version may not fit the new code. */
export function purgeCachesOnVersionChange() {
  try {
    const version = app.version.name
    const before = localStore.get('APP_CACHE_VERSION')
    if (!version || before === version) return

    const old = clearableKeys(cacheKeepKeys)
    clearStored(old)
    localStore.set('APP_CACHE_VERSION', version)
    console.info(`[App] 版本 ${before ?? '(首次)'} → ${version}，清理缓存 ${old.length} 项`)
  } catch (error) {
    console.warn('[App] 清理缓存失败', error)
  }
}

/** For what must not get lost: on a full phone, caches make room for it. Answers whether it outlives a reload. */
export function setWithRoom(key: string, data: unknown, seconds?: number): boolean {
  if (localStore.set(key, data, seconds)) return true
  clearStored(clearableKeys(cacheKeepKeys))
  return localStore.set(key, data, seconds)
}

/** Removes what has run out, and the files that no stored value names any more. */
export function sweepStored() {
  for (const key of storage.keys()) localStore.getNow(key)
  // A full phone has left the name to the visit.
  const isNamed = (name: string) =>
    [storage, visitStorage].some((place) =>
      place.keys().some((key) => JSON.stringify(place.get(key)).includes(name)),
    )
  return keptFiles.sweep(isNamed)
}
