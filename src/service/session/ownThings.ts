import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { asRecord, type Fields } from '@/utils/values'

/** By this the phone app knows how old the stored things are. */
const storedAge = 'last-visit'

/** What belongs to the phone or to the tenant, and the login itself. Every other stored key is an account's own. */
const sharedKeys = [
  'TOKEN',
  'USERINFO',
  'userInfo',
  'TOKEN_INFO',
  'OWNER',
  'GLOBAL',
  'PRIVACY_POLICY_AGREED',
  'APP_CACHE_VERSION',
  'TENANT_CODE',
  'PID',
  'WEBCONFIG',
  'WEBCONFIG_TS',
  'EMAIL_LOGIN_ENABLED',
  'KLING_CHANNEL',
  'miniapp_style',
  'CACHED_TAB_LIST_V3',
  'CACHED_TAB_LIST_V3_VERSION',
  'home_hero_cards_cache',
  'home_grid_menus_cache',
  'home_category_list_cache',
  'home_feed_ads_cache',
  'toolbox_favorites',
  storedAge,
  'PENDING_SCAN_LOGIN_TICKET',
  'PENDING_MINIAPP_LOGIN_SCENE',
  'PENDING_MINIAPP_LOGIN_SCENE_AT',
  'PENDING_MINIAPP_LOGIN_SCENE_RAW',
  'PENDING_MINIAPP_LOGIN_SCENE_RAW_AT',
]
const isShared = (key: string) => sharedKeys.includes(key.replace(/^KEY_BOT_/, ''))
/** What an account has written in forms, such as its phone number, doesn't stay on the phone of somebody else. */
const isForm = (key: string) => key.startsWith('KEY_BOT_FORMS_')
/** What names its owner stays: it is shown to them alone, and may have been paid for. */
const namesOwner = (key: string) => asRecord(asRecord(storage.get(key)).data).owner !== undefined
const isOptions = (key: string) => /_prefs?(_v\d+)?$/.test(key)

/** Among the remembered options of a studio, these are the user's own words. */
export const typedOptions = ['prompt', 'brandName', 'keywords']

/** A studio's remembered options are kept as a text of their own. */
export function readOptions(key: string): Fields {
  try {
    const value = storage.get(key)
    return asRecord(typeof value === 'string' ? JSON.parse(value) : value)
  } catch {
    return {}
  }
}
export const writeOptions = (key: string, options: Fields) => storage.set(key, JSON.stringify(options))

/** Leaves the phone to the next account. Options stay, without the words that were typed among them. */
export function removeOwnThings() {
  for (const key of storage.keys()) {
    if (isOptions(key)) {
      const options = Object.entries(readOptions(key)).filter(([field]) => !typedOptions.includes(field))
      writeOptions(key, Object.fromEntries(options))
    } else if (!isShared(key) && (isForm(key) || !namesOwner(key))) storage.remove(key)
  }
}

/** What a cache may lose: everything but these keys. What names its owner may have been paid for. */
export const clearableKeys = (kept: readonly string[]) =>
  storage.keys().filter((key) => ![...kept, storedAge].includes(key) && !namesOwner(key))

/** Removes them with their copies in memory. */
export function clearStored(keys: string[]) {
  keys.forEach(storage.remove)
  localStore.clearMemoryCache()
}
