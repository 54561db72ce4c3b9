/*
 * Checks the card that shareCard builds from the top page, the signed-in user and the tenant's
 * configuration. Stores and page stack are set up once, so the second case still runs with the
 * page and user of the first.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, expect, it } from 'vitest'
import { pageStack } from '@/shell/pages'
import { useUserStore } from '../user'
import { shareCard } from './share'
import { useWebConfigStore, type WebConfig } from './webconfig'

beforeAll(() => {
  setActivePinia(createPinia())
  pageStack.start({ 'pages/works/share-detail': {}, 'pages/index/index': { tab: 0 } })
})

it('a shared page keeps its own parameters, names the sharer and gives away no login, ticket or order', async () => {
  useUserStore().USERINFO = { id: 7, points: 0, productions: 0, level: 0 }
  await pageStack.open(
    '/pages/works/share-detail?name=%E7%8C%AB%26%E7%8B%97&user_id=3&token=t&bind_token=b&code=c&state=s&ticket=k&order_id=9',
  )
  // The name holds an encoded "&" (%26), which must be encoded again or it would split the query.
  const query = 'name=%E7%8C%AB%26%E7%8B%97&user_id=7'
  expect(shareCard()).toMatchObject({ title: 'AI', path: `/pages/works/share-detail?${query}`, query })
})

it('takes its words and picture from the tenant', () => {
  useWebConfigStore().setWebConfig({ tenant_name: '拾光创作', logo_url: 'logo.png' } as WebConfig)
  expect(shareCard()).toMatchObject({ title: '拾光创作', imageUrl: 'logo.png' })
})
