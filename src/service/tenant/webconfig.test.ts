/*
 * Checks how setWebConfig completes what the service sends, and that an empty answer neither
 * replaces the configuration nor its stored copy.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { useWebConfigStore, type WebConfig } from './webconfig'

beforeEach(() => setActivePinia(createPinia()))

// Numbers become text before the pairs are filled in, so tenant_name 2046 reaches web_name as
// '2046'.
it.each<{ sent: WebConfig; kept: WebConfig }>([
  { sent: { share_title: '分享' }, kept: { miniapp_title: '分享', share_title: '分享' } },
  { sent: { share_desc: '一', miniapp_desc: '二' }, kept: { share_desc: '一', miniapp_desc: '二' } },
  {
    sent: { tenant_name: 2046, logo_url: 0 } as unknown as WebConfig,
    kept: { tenant_name: '2046', web_name: '2046', logo_url: '' },
  },
  { sent: { logo_url: 'a', tenant_name: 'b', web_name: 'c' }, kept: { web_logo: 'a', web_name: 'c' } },
  {
    sent: { wechat_oa_login_enabled: '1', univerify_app_id: 'x' },
    kept: { official_state: 1, univerify_enabled: true },
  },
])('$sent is completed to $kept', ({ sent, kept }) => {
  const store = useWebConfigStore()
  store.setWebConfig(sent)
  expect(store.WEBCONFIG).toMatchObject(kept)
})

it.each([{}, null])('an answer of %j keeps the logo, also for the next start', (empty) => {
  useWebConfigStore().setWebConfig({ logo_url: 'logo.png' })
  useWebConfigStore().setWebConfig(empty)
  // A new Pinia starts with WEBCONFIG null, so the logo can only come from localStore. It was sent
  // as logo_url and is read as web_logo, its completed twin.
  setActivePinia(createPinia())
  useWebConfigStore().initWebConfig()
  expect(useWebConfigStore().WEBCONFIG?.web_logo).toBe('logo.png')
})
