/*
 * Fetches the tools of the grid for the current platform, with the version that useHomeContent
 * compares later to see whether they have changed.
 */
import { apiClient } from '@/service/http'
import { siteConfig } from '@/utils/site'
import { asRecord, asText, rowsOf } from '@/utils/values'
import type { GridMenuItem } from './toolBadges'

export async function loadGridMenu() {
  const params = { platform: siteConfig.getCurrentPlatform() }
  const options = { silent: true, timeout: 15_000 }
  const { data } = await apiClient.get<unknown>('Tenant.GetGridMenus', params, options)
  const { version, data: inner } = asRecord(data)
  // The list may lie one or two levels deep.
  const tools = [data, inner, asRecord(inner).data].find(Array.isArray)
  // The outermost list wins; the version comes from the outer level only.
  return { tools: rowsOf<GridMenuItem>(tools), version: asText(version) }
}
