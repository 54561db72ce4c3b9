/*
 * Checks how build settings turn into addresses, folders and host lists. The site module reads its
 * settings once, while it loads, so the tests import a new copy through siteWith after stubbing
 * them. The stubs are removed after each test.
 */
import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => vi.unstubAllEnvs())

/** The module as a build with these settings has it. */
async function siteWith(settings: Record<string, string>) {
  for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value)
  // Without this the import would return the copy cached by an earlier test, with that test's
  // settings. The stubs must be in place before the import.
  vi.resetModules()
  return import('./site')
}

it.each([
  ['', ''],
  [undefined, ''],
  ['HTTPS://cdn.cn/a.png', 'HTTPS://cdn.cn/a.png'],
  ['//cdn.cn/a.png', 'https://cdn.cn/a.png'],
  ['uploads/a.png', 'https://service.cn/uploads/a.png'],
  ['/uploads/a.png', 'https://service.cn/uploads/a.png'],
])('the media path %j has the address %j', async (path, address) => {
  const { siteConfig } = await siteWith({ VITE_SITE_ROOT: 'https://service.cn/' })
  expect(siteConfig.fullUrl(path)).toBe(address)
})

it.each([
  ['', '', 'https://service.cn/uploads/', 'https://service.cn/uploads/demo/tools/'],
  ['https://cdn.cn/a', '', 'https://cdn.cn/a/', 'https://cdn.cn/a/demo/tools/'],
  ['https://cdn.cn/a/', 'https://cdn.cn/b', 'https://cdn.cn/a/', 'https://cdn.cn/b/'],
])('the folders "%s" and "%s" are taken as %s and %s', async (uploads, icons, ...folders) => {
  const { cdnUploadsBase, toolIconBase } = await siteWith({
    VITE_SITE_ROOT: 'https://service.cn',
    VITE_CDN_UPLOADS_BASE: uploads,
    VITE_TOOL_ICONS_BASE: icons,
  })
  expect([cdnUploadsBase, toolIconBase]).toEqual(folders)
})

it('takes hosts as they are, and from whole addresses', async () => {
  // Commas and spaces both separate entries. "//b.cn:8443/uploads" loses its slashes, then
  // everything from the port on, and leaves "b.cn".
  const text = 'cdn.cn, https://Media.cn/,//b.cn:8443/uploads  http://c.cn'
  const { mediaHosts } = await siteWith({ VITE_MEDIA_HOSTS: text })
  expect(mediaHosts).toEqual(['cdn.cn', 'media.cn', 'b.cn', 'c.cn'])
})
