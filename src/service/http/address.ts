import { clientPlatform, siteConfig } from '@/utils/site'
import { useSession } from '../session/session'
import { legacyApiNames, stripAppPrefix } from './legacyNames'

export const jsonHeader = { 'Content-Type': 'application/json;charset=UTF-8' }

/** The part of an address that names the user and the tenant. */
function sessionQuery(): string {
  const token = useSession().getToken()
  const tenantCode = siteConfig.tenantCode()
  return (
    (token ? `&token=${encodeURIComponent(token)}` : '') +
    (tenantCode ? `&tenant_code=${encodeURIComponent(tenantCode)}` : '')
  )
}

export function buildUrl(method: string, params: object = {}): string {
  const name = stripAppPrefix(legacyApiNames[method] ?? method)
  const query = Object.entries(params)
    .filter(([, value]) => value != null && value !== '')
    .map(([field, value]) => `&${field}=${encodeURIComponent(String(value))}`)
  return `${siteConfig.baseUrl}App.${name}${sessionQuery()}${query.join('')}`
}

export const buildHeaders = (header?: Record<string, string>) => ({
  Accept: 'application/json, text/plain, */*',
  ...header,
  'X-App-Platform': clientPlatform,
})

/** The method that an address calls, such as "App.Video.Create". */
export const methodOf = (url: string) => new URLSearchParams(url.split('?')[1]).get('s') ?? ''
