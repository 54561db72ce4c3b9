import { ApiError } from '@/service/http'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { refreshPublicConfig } from '@/service/tenant/publicConfig'

/** Nobody is asked to pay before the tenant's prices are known. */
export const tenantSettings = {
  isKnown: () => useWebConfigStore().WEBCONFIG !== null,
  async renew() {
    if (!(await refreshPublicConfig())) throw new ApiError('价格加载失败，请重试')
  },
}
