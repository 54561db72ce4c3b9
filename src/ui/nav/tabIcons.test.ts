/*
 * Checks which addresses an uploaded icon is looked for at, in order, and which drawn icon an
 * entry gets without one.
 */
import { describe, expect, it } from 'vitest'
import { drawnIcon, iconAddresses } from './tabIcons'

const site = location.origin

describe('the addresses of an icon', () => {
  // An address with a host may be replaced by the same path on this site, or be followed by it; a
  // blank one gives none.
  it.each([
    { icon: 'uploads/a.png', addresses: [`${site}/uploads/a.png`] },
    { icon: 'https://old.example/tenant/images/a b.png', addresses: [`${site}/tenant/images/a b.png`] },
    { icon: '//cdn.example/a.png?v=1', addresses: ['https://cdn.example/a.png?v=1', `${site}/a.png?v=1`] },
    { icon: ' ', addresses: [] },
  ])('for "$icon" are $addresses', ({ icon, addresses }) => {
    expect(iconAddresses({ name: '首页', target: '/', icon_url: icon }, true)).toEqual(addresses)
  })
})

it.each([
  { name: '发现', target: '/pages/index/index', icon: 'ri-home-5-line' },
  { name: 'ai 对话', target: '/pages/creator/index', icon: 'ri-sparkling-2-fill' },
  { name: '灵感', target: '/pages/prompt/index', icon: 'ri-compass-3-line' },
])('our own icon for $name at $target is $icon', ({ icon, ...item }) => {
  // The expected icon is split off, so only name and target decide.
  expect(drawnIcon(item, false)).toBe(icon)
})
