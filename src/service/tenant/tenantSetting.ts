import { asRecord, asText, type Fields } from '@/utils/values'
import { apiClient } from '../http'

/** What the tenant has set under this name; an empty record when there is nothing that can be read. */
export async function loadTenantSetting(config_key: string): Promise<Fields> {
  const options = { silent: true, timeout: 15_000 }
  const { data } = await apiClient.get('Tenant.GetConfig', { config_key }, options)
  const text = asText(data?.config_value)
  try {
    return text ? asRecord(JSON.parse(text)) : {}
  } catch (error) {
    console.error('[配置] 解析失败', config_key, error)
    return {}
  }
}
