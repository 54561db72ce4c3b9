import { apiClient } from '../http'
import { useWebConfigStore, type WebConfig } from './webconfig'

/** Whoever orders something waits for it. */
const ask = () => apiClient.get<WebConfig>('Tenant.GetPublicInfo', {}, { silent: true, timeout: 30_000 })
let asking: ReturnType<typeof ask> | undefined
let askedAt = 0

export const isAskingPublicConfig = () => asking !== undefined

/** Asks for the tenant's public settings. Questions at the same time share one answer. */
export function askPublicConfig() {
  if (!asking) askedAt = Date.now()
  asking ??= ask().finally(() => (asking = undefined))
  return asking
}

/**
 * Takes over the newest configuration, unless it was asked for in the last `fresh` milliseconds. When the service does
 * not answer, the present one stays, and this answers false.
 */
export async function refreshPublicConfig(fresh = 0): Promise<boolean> {
  const isKnown = useWebConfigStore().WEBCONFIG !== null
  if (fresh && isKnown && !asking && Date.now() - askedAt < fresh) return true
  const reply = await askPublicConfig().catch(() => undefined)
  useWebConfigStore().setWebConfig(reply?.data ?? null)
  return Boolean(reply?.data)
}
