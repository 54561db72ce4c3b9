import { apiClient, ApiError } from '@/service/http'
import { useWebConfigStore, type WebConfig } from '@/service/tenant/webconfig'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { localStore } from '@/utils/localStore'
import { checkAppUpdate } from './appUpdate'

const freshFor = 600_000
const pauseBetweenTries = 60_000

let hasFetched = false
let timedRetries = 0
let lastTry = 0

const ask = () => apiClient.get<WebConfig>('Tenant.GetPublicInfo', {}, { silent: true })
let asking: ReturnType<typeof ask> | undefined
let askedAt = 0

/** Whoever asks while an answer is on its way gets the same one. */
function request() {
  if (!asking) askedAt = Date.now()
  asking ??= ask().finally(() => (asking = undefined))
  return asking
}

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
  hasFetched = true
  void tryFetch()
}

async function tryFetch() {
  try {
    useWebConfigStore().initWebConfig()
    const { data } = await request()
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
    end()
    void tryFetch()
    events.emit('reloadPageData')
  })
}

async function retrySoon() {
  if (timedRetries >= 2 || (await device.networkType()) === 'none') return
  timedRetries++
  setTimeout(tryFetch, 2000 * timedRetries)
}

/**
 * Takes over the newest configuration, unless it was asked for in the last `fresh` milliseconds. When the service does
 * not answer, the present one stays.
 */
export async function refreshPublicConfig(fresh = 0) {
  const isKnown = useWebConfigStore().WEBCONFIG !== null
  if (isKnown && !asking && Date.now() - askedAt < fresh) return
  const reply = await request().catch(() => undefined)
  useWebConfigStore().setWebConfig(reply?.data ?? null)
}

/** Reloads the configuration when it is missing or older than 10 minutes. */
export async function ensurePublicConfig(force = false) {
  const age = Date.now() - Number(localStore.get('WEBCONFIG_TS') ?? 0)
  if (asking || (localStore.get('WEBCONFIG') && age < freshFor)) return
  if (!force && Date.now() - lastTry < pauseBetweenTries) return

  lastTry = Date.now()
  console.warn('[App] 公共配置缺失或过期，重新获取')
  try {
    const { data } = await request()
    if (!data) return
    useWebConfigStore().setWebConfig(data)
    events.emit('initConfig')
    events.emit('reloadPageData')
  } catch (error) {
    console.error('[App] 获取公共配置失败', error)
    lastTry = 0
  }
}
