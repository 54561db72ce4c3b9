/*
 * Resolves Vite's configuration under stubbed settings, without bundling anything, and looks at
 * what comes out: an error or an output folder. The last test loads the app's own modules instead,
 * once for each mode.
 */
import { resolveConfig } from 'vite'
import { afterEach, describe, expect, it, vi } from 'vitest'

const settings = {
  VITE_SITE_ROOT: 'https://ai.example.com',
  VITE_TENANT_CODE: 'jia',
  VITE_APP_NAME: '甲店',
  VITE_CLIENT_PLATFORM: 'jia-h5',
}
const build = (mode: string, given: Record<string, string>) => {
  // What a test gives comes last and so replaces the valid setting of the same name. `envDir:
  // false` keeps local .env files from filling in one that a test has emptied.
  for (const [name, value] of Object.entries({ ...settings, ...given })) vi.stubEnv(name, value)
  return resolveConfig({ mode, envDir: false }, 'build', mode)
}

afterEach(() => vi.unstubAllEnvs())

describe('a build for users', () => {
  it.each([
    ['VITE_SITE_ROOT', '', 'settings: VITE_SITE_ROOT.'],
    ['VITE_SITE_ROOT', 'ai.example.com', 'must begin with https://'],
    ['VITE_SITE_ROOT', 'https://', 'must begin with https://'],
    ['VITE_TENANT_CODE', '', 'settings: VITE_TENANT_CODE.'],
    ['VITE_APP_NAME', '', 'settings: VITE_APP_NAME.'],
    ['VITE_CLIENT_PLATFORM', '', 'settings: VITE_CLIENT_PLATFORM.'],
  ])('stops when %s is "%s"', async (name, value, reason) => {
    await expect(build('production', { [name]: value })).rejects.toThrow(reason)
  })

  it('lies apart from the demonstration, which needs no address', async () => {
    // One after the other, as both stub the same environment.
    const [users, demo] = [await build('production', {}), await build('demo', { VITE_SITE_ROOT: '' })]
    expect([users.build.outDir, demo.build.outDir]).toEqual(['dist/h5', 'dist/demo'])
  })

  it.each([
    ['production', false],
    ['demo', true],
  ])('of mode "%s" plays payments and shows sample pages: %s', async (mode, isDemo) => {
    vi.stubEnv('MODE', mode)
    // Modules loaded under the former mode would otherwise be reused.
    vi.resetModules()
    const [{ phone }, { routes }] = await Promise.all([import('@/shell/phone'), import('@/routes')])
    expect([phone.canPay(), 'pages/demo/index' in routes]).toEqual([isDemo, isDemo])
  })
})
