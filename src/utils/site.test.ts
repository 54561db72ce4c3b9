import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => vi.unstubAllEnvs())

it.each([
  ['', ''],
  [undefined, ''],
  ['HTTPS://cdn.cn/a.png', 'HTTPS://cdn.cn/a.png'],
  ['//cdn.cn/a.png', 'https://cdn.cn/a.png'],
  ['uploads/a.png', 'https://service.cn/uploads/a.png'],
  ['/uploads/a.png', 'https://service.cn/uploads/a.png'],
])('the media path %j has the address %j', async (path, address) => {
  vi.stubEnv('VITE_SITE_ROOT', 'https://service.cn/')
  vi.resetModules()
  const { siteConfig } = await import('./site')
  expect(siteConfig.fullUrl(path)).toBe(address)
})
