import { useWebConfigStore } from '@/service/tenant/webconfig'
import { refreshPublicConfig } from '@/service/tenant/publicConfig'

/** Choices and prices that stand on the tenant's settings. */
export const tenantSettings = {
  isKnown: () => useWebConfigStore().WEBCONFIG !== null,
  renew: () => refreshPublicConfig(),
}
