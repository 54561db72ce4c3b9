/*
 * Checks which entries the user centre shows for different tenant settings, and in what order.
 * `entriesFor` puts a configuration into the web config store, builds the menu with fixed answers
 * and reads the computed value once. It flattens the groups, so the tests see one plain list.
 */
import { describe, expect, it } from 'vitest'
import { useWebConfigStore, type WebConfig } from '@/service/tenant/webconfig'
import '@/service/http/testing'
import { type MenuEntry, useMenu } from './menu'

const nothing = () => undefined
function entriesFor(config: WebConfig | null, tutorial?: string, isWaiting = false) {
  useWebConfigStore().setWebConfig(config)
  const sheets = { openWatermark: nothing, openRedeem: nothing }
  return useMenu(
    () => tutorial,
    () => isWaiting,
    sheets,
  ).value.flat()
}

describe('the menu of the user centre', () => {
  it.each([
    { when: 'the tenant is not known yet', config: null, first: '我的素材', sells: false },
    { when: 'a store reviews the app', config: { is_review: '1' }, first: '我的素材', sells: false },
    { when: 'all is as usual', config: { is_review: 0 }, first: '推广赚钱', sells: true },
    {
      when: 'the tenant has a tutorial',
      config: { is_review: 0 },
      tutorial: '新手教程',
      first: '新手教程',
      sells: true,
    },
  ])('begins with $first when $when', ({ config, tutorial, first, sells }) => {
    const names = entriesFor(config, tutorial).map(({ name }) => name)
    expect(names[0]).toBe(first)
    // `is_review` comes as text or as a number. The two entries hidden in a review must come and
    // go together.
    expect([names.includes('推广赚钱'), names.includes('卡密激活')]).toEqual([sells, sells])
  })

  it('keeps the place of what the tenant has yet to tell', () => {
    const icons = (entries: MenuEntry[]) => entries.map(({ icon }) => icon)
    const waiting = entriesFor(null, undefined, true)
    // The nameless tutorial and the two entries that a review hides. A null config counts as under
    // review, so without the waiting flag all three would be filtered out.
    expect(waiting.filter(({ isPending }) => isPending)).toHaveLength(3)
    // Same icons in the same order as with a full answer, so nothing shifts when it arrives.
    expect(icons(waiting)).toEqual(icons(entriesFor({ is_review: 0 }, '新手教程')))
  })

  it.each([
    { pc_domain: 'https://pc.example.com', address: 'https://pc.example.com' },
    { pc_domain: '', address: `${location.origin}/tenant/home.html?t=demo` },
  ])('names the site for computers: $address', ({ pc_domain, address }) => {
    // An empty `pc_domain` counts as none, and the address is built from the site and the tenant
    // code.
    expect(entriesFor({ pc_domain, is_review: 0 }).find(({ name }) => name === '电脑端')?.extra).toBe(address)
  })
})
