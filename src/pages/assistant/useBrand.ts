/*
 * Gives the name and logo from the web config as a computed value, with a default name and an
 * empty logo.
 */
import { computed } from 'vue'
import { useWebConfigStore } from '@/service/tenant/webconfig'

/** Who the assistant says it is. */
export function useBrand() {
  const webconfig = useWebConfigStore()
  return computed(() => {
    const { site_name, tenant_name, logo_url, logo } = webconfig.WEBCONFIG ?? {}
    return { name: (site_name || tenant_name)?.trim() || 'AI 助手', logo: logo_url || logo || '' }
  })
}
