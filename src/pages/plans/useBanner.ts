import { computed, ref } from 'vue'
import { apiClient } from '@/service/http'
import { useWebConfigStore, type WebConfig } from '@/service/tenant/webconfig'
import { siteConfig } from '@/utils/site'
import { asText } from '@/utils/values'

/** The tenant's own picture at the top, which may be newer than the configuration that the app has started with. */
export function useBanner() {
  const store = useWebConfigStore()
  const failed = ref('')

  async function refresh() {
    const { data } = await apiClient.get<WebConfig>('Tenant.GetPublicInfo', {}, { silent: true })
    for (const field of ['material_1', 'material_dy_2'] as const)
      if (store.WEBCONFIG && data?.[field]) store.WEBCONFIG[field] = data[field]
  }
  refresh().catch(() => undefined)

  const own = computed(() => siteConfig.fullUrl(asText(store.WEBCONFIG?.material_1)))
  return {
    /** Empty: there is none, or it did not load. */
    banner: computed(() => (own.value === failed.value ? '' : own.value)),
    dropBanner: () => (failed.value = own.value),
  }
}
