/*
 * Brings the tenant's theme to the screen in two steps: first the stored one, then, if the service
 * names another version, a fetched one that is stored in turn. The version and the promise are
 * shared by the whole module, so the cache must be applied before the service is asked.
 */
import { rawServiceGet } from '@/service/rawServiceGet'
import { storage } from '@/shell/storage'
import { asNumber, asRecord, isRecord } from '@/utils/values'
import { applyTheme, getThemeTokens, resetTheme, type ThemeTokens } from './tokens'

export { brandVars, fittingGround, isThemeDark, themeCssVars, themePageStyle } from './pageStyle'
export { applyTheme, getThemeTokens, resetTheme, themeDefaults, themePrimaryColor } from './tokens'

const cacheKey = 'miniapp_style'

let version = 0
let loaded: Promise<ThemeTokens> | undefined

/** Shows the theme of the last run at once; a newer one replaces it as soon as it arrives. */
export function loadTheme(): Promise<ThemeTokens> {
  if (!loaded) {
    applyCache()
    // Resolves with the cached or built-in tokens and does not wait for the service.
    loaded = Promise.resolve(getThemeTokens())
    void refreshTheme()
  }
  return loaded
}

function applyCache() {
  const cache = storage.get(cacheKey)
  if (!isRecord(cache)) return
  // Older versions of the app stored the style alone.
  const style = isRecord(cache.style) ? cache.style : cache
  if (Object.keys(style).length > 0) applyTheme(style)
  else resetTheme()
  version = asNumber(cache.version)
}

async function refreshTheme() {
  const latest = await rawServiceGet('MinialStyle.GetVersion')
  if (!latest) return
  const latestVersion = asNumber(asRecord(latest).version)
  // Version 0 means that none is known, so the style is then fetched at each start.
  if (latestVersion !== 0 && latestVersion === version) return

  const answer = await rawServiceGet('MinialStyle.GetStyle')
  if (!answer) return
  const theme = asRecord(answer)
  const isDefault = Boolean(theme.is_default)
  if (isDefault) resetTheme()
  else applyTheme(theme.style)
  version = asNumber(theme.version) || latestVersion
  saveCache(isDefault)
}

function saveCache(isDefault: boolean) {
  // An empty style stands for the built-in look; applyCache turns it back into a reset.
  const style = isDefault ? {} : { ...getThemeTokens() }
  storage.set(cacheKey, { style, version, isDefault, savedAt: Date.now() })
}
