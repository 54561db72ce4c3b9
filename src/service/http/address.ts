import { clientPlatform, siteConfig } from '@/utils/site'
import { useSession } from '../session/session'
import { legacyApiNames, stripAppPrefix } from './legacyNames'

export const jsonHeader = { 'Content-Type': 'application/json;charset=UTF-8' }

/** The address of a method. It names the user and the tenant, unless the parameters name others. */
export function buildUrl(method: string, params: object = {}): string {
  const name = stripAppPrefix(legacyApiNames[method] ?? method)
  const session = { token: useSession().getToken(), tenant_code: siteConfig.tenantCode() }
  const query = Object.entries({ ...session, ...params })
    .filter(([, value]) => value != null && value !== '')
    .map(([field, value]) => `&${field}=${encodeURIComponent(String(value))}`)
  return `${siteConfig.baseUrl}App.${name}${query.join('')}`
}

export const buildHeaders = (header?: Record<string, string>) => ({
  Accept: 'application/json, text/plain, */*',
  ...header,
  'X-App-Platform': clientPlatform,
})

/** The method that an address calls, such as "App.Video.Create". */
export const methodOf = (url: string) => new URLSearchParams(url.split('?')[1]).get('s') ?? ''
