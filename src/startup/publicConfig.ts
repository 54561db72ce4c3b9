/*
 * Fetches the tenant's configuration, stores it and only then emits `initConfig`, so that
 * listeners find the new values. The first load goes through `tryFetch`, which arranges its own
 * retries; `ensurePublicConfig` may be called at any time and decides by the age of the stored
 * copy. The flags and counters below last for one run of the app.
 */
import { ApiError } from '@/service/http'
import { askPublicConfig, isAskingPublicConfig } from '@/service/tenant/publicConfig'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { localStore } from '@/utils/localStore'
import { checkAppUpdate } from './appUpdate'

const freshFor = 600_000
const pauseBetweenTries = 60_000

let hasFetched = false
let timedRetries = 0
let lastTry = 0

export const hasFetchedPublicConfig = () => hasFetched

/** Pages draw at once with what the last start has learned. */
export function applyCachedConfig() {
  if (!localStore.get('WEBCONFIG')) return
  useWebConfigStore().initWebConfig()
  events.emit('initConfig')
}

/** Loads the tenant's public configuration, once in a run of the app; goes on by itself after a failure. */
export function fetchPublicConfig() {
  if (hasFetched) return
  // Set before the answer is there and kept after a failure: from then on the retries of
  // `tryFetch` are responsible.
  hasFetched = true
  void tryFetch()
}

async function tryFetch() {
  try {
    useWebConfigStore().initWebConfig()
    const { data } = await askPublicConfig()
    useWebConfigStore().setWebConfig(data)
    events.emit('initConfig')
    timedRetries = 0
    void checkAppUpdate(data ?? {})
  } catch (error) {
    retryWhenConnected()
    if (!(error instanceof ApiError && error.statusCode)) void retrySoon()
    applyCachedConfig()
  }
}

function retryWhenConnected() {
  const end = device.onNetworkChange(({ isConnected }) => {
    if (!isConnected) return
    // Ends first, because a failing try registers a listener of its own.
    end()
    void tryFetch()
    events.emit('reloadPageData')
  })
}

async function retrySoon() {
  // Two timed retries, after 2000 and 4000 ms; a success starts the count again.
  if (timedRetries >= 2 || (await device.networkType()) === 'none') return
  timedRetries++
  setTimeout(tryFetch, 2000 * timedRetries)
}

/** Reloads the configuration when it is missing or older than 10 minutes. */
export async function ensurePublicConfig(force = false) {
  const age = Date.now() - Number(localStore.get('WEBCONFIG_TS') ?? 0)
  if (isAskingPublicConfig() || (localStore.get('WEBCONFIG') && age < freshFor)) return
  // `force` skips only this pause, not the check of the age above.
  if (!force && Date.now() - lastTry < pauseBetweenTries) return

  lastTry = Date.now()
  console.warn('[App] 公共配置缺失或过期，重新获取')
  try {
    const { data } = await askPublicConfig()
    if (!data) return
    useWebConfigStore().setWebConfig(data)
    events.emit('initConfig')
    events.emit('reloadPageData')
  } catch (error) {
    console.error('[App] 获取公共配置失败', error)
    // After a failure the next call need not wait out the minute.
    lastTry = 0
  }
}
