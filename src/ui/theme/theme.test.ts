/*
 * Runs the theme from start-up to finished CSS variables, with only the network and the building
 * of addresses replaced. A helper imports the theme modules afresh for each start, while
 * localStorage lives on between two starts in one test, which is how the cache is checked. The
 * tests then apply styles by hand and compare exact colours, or measure contrast where only
 * readability counts.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { contrast } from './colors'

/**
 * Mocks are moved above the imports, so the function they use must be hoisted with them.
 */
const request = vi.hoisted(() => vi.fn())
vi.mock('@/shell/net', () => ({ net: { request } }))
// The address is just the method's name, which lets the tests look up answers by method.
vi.mock('@/service/http', () => ({ apiClient: { buildUrl: (method: string) => method } }))

const reply = (data: unknown) => Promise.resolve({ statusCode: 200, data: { ret: 200, data } })

/** Starts the app anew with what the last run left in storage and what the service answers. */
async function startApp({
  cache,
  service = {},
}: { cache?: unknown; service?: Record<string, unknown> } = {}) {
  // Forgets the theme's module state, such as the version and the promise of the first load;
  // otherwise a second start would load nothing.
  vi.resetModules()
  request
    .mockReset()
    .mockImplementation(({ url }: { url: string }) =>
      url in service ? reply(service[url]) : Promise.reject(new Error('offline')),
    )
  if (cache) localStorage.setItem('miniapp_style', JSON.stringify(cache))
  const theme = await import('.')
  await theme.loadTheme()
  // Read before the service's answer has been worked in, so it holds what the user sees first.
  const shown = theme.themePageStyle.value
  await vi.waitFor(() => expect(request).toHaveBeenCalled())
  // A timer fires only after the pending promise steps have run, so by now a fetched theme has
  // been applied and stored.
  await new Promise((done) => setTimeout(done))
  return { ...theme, shown, asked: request.mock.calls.map(([{ url }]) => url) }
}

// Clears between tests, not between starts, so a test can start the app twice and find its own
// cache.
beforeEach(() => localStorage.clear())

describe('shades of the primary colour', () => {
  // Dark is the primary with 18% black: for #F00, 255 * 0.82 gives 209, or d1. Yellow is too pale
  // on white, so its light tint keeps 27% of the colour instead of 8%, and its line is a darker
  // yellow. "orange" is not a hex colour, so its shades are those of the built-in blue, though
  // --mps-primary keeps the word.
  it.each([
    {
      primary: '#2F64F5',
      dark: '#2752c9',
      light: '#eef3fe',
      soft: '#f7f9ff',
      line: '#d1ddfd',
      on: '#FFFFFF',
    },
    { primary: '#F00', dark: '#d10000', light: '#ffebeb', soft: '#fff5f5', line: '#ffc7c7', on: '#FFFFFF' },
    {
      primary: '#FFEB3B',
      dark: '#d1c130',
      light: '#fffaca',
      soft: '#fffef7',
      line: '#e9d736',
      on: '#1E293B',
    },
    { primary: 'orange', dark: '#2752c9', light: '#eef3fe', soft: '#f7f9ff', line: '#d1ddfd', on: '#FFFFFF' },
  ])('$primary', async ({ primary, dark, light, soft, line, on }) => {
    const { applyTheme, themeCssVars } = await startApp()
    // The dark shade sent along must lose against the one reckoned from the primary colour.
    applyTheme({ primary_color: primary, primary_color_dark: '#123456' })
    expect(themeCssVars.value).toMatchObject({
      '--mps-primary': primary,
      '--mps-primary-color-dark': dark,
      '--mps-primary-dark': dark,
      '--mps-primary-light': light,
      '--mps-primary-soft': soft,
      '--mps-primary-line': line,
      '--mps-on-primary': on,
    })
  })
})

describe('what belongs to the built-in primary colour', () => {
  // These equal the built-in values, so beside another primary colour they count as not chosen.
  const builtIn = { secondary_color: '#1D4ED8', tab_active_text: '#2F64F5' }
  it.each([
    { when: 'nothing else is set', style: {}, secondary: '#00d100' },
    { when: 'the built-in colours are sent along', style: builtIn, secondary: '#00d100' },
    {
      when: 'the tenant has others',
      style: { secondary_color: '#00F', tab_active_text: '#00F' },
      secondary: '#00F',
      tab: '#00F',
    },
  ])('follows another one when $when', async ({ style, secondary, tab }) => {
    const { applyTheme, themeCssVars } = await startApp()
    // A red theme comes first to show that none of its derived colours survive into the green one.
    applyTheme({ primary_color: '#F00' })
    applyTheme({ primary_color: '#0F0', ...style })
    expect(themeCssVars.value['--mps-secondary']).toBe(secondary)
    expect(themeCssVars.value['--mps-tab-active-text']).toBe(tab)
    expect(themeCssVars.value['--mps-tabbar-text-color-active']).toBeUndefined()
  })
})

describe('page style', () => {
  it('holds each token as a style value and the gradients of the primary colour', async () => {
    const { applyTheme, themePageStyle } = await startApp()
    applyTheme({ primary_color: '#F00', card_radius: 16, nav_title: null })
    const style = themePageStyle.value.split(';')
    // The header's stops for red on white: 255 * 0.88 gives 224 (e0), 255 * 0.94 gives 240 (f0),
    // and the last one, 247, is fully transparent.
    expect(style).toEqual(
      expect.arrayContaining([
        '--mps-nav-show-back:true',
        '--mps-card-radius:16px',
        '--mps-brand-gradient:linear-gradient(135deg, #F00 0%, #d10000 100%)',
        '--mps-brand-shadow:0 4px 12px rgba(255,0,0,0.3)',
        '--mps-header-fade:linear-gradient(180deg, #ffe0e0 0%, #fff0f0 58%, rgba(255,247,247,0) 100%)',
      ]),
    )
    expect(themePageStyle.value).toContain('#fff0f0 calc(100 * var(--rpx))')
    // A token sent as null yields no variable at all.
    expect(themePageStyle.value).not.toContain('--mps-nav-title')
  })

  it('is empty for the built-in look, then holds only what a new style sets', async () => {
    const { applyTheme, resetTheme, themePageStyle, themePrimaryColor } = await startApp()
    resetTheme()
    expect(themePageStyle.value).toBe('')
    expect(themePrimaryColor.value).toBe('#2F64F5')

    applyTheme({ primary_color: '#F00' })
    expect(themePageStyle.value).toContain('--mps-secondary:#d10000')
    expect(themePageStyle.value).not.toContain('--mps-card-radius')
  })
})

describe('what could not be read', () => {
  it('a page that is dark takes cards, letters and tints along', async () => {
    const { applyTheme, themeCssVars, themeDefaults, isThemeDark } = await startApp()
    // Only the ground changes, so the white cards and dark letters of the built-in look no longer
    // fit it. The card becomes the ground with 7% white: #0F172A turns into #202739.
    applyTheme({ ...themeDefaults, bg_color: '#0F172A' })
    expect(isThemeDark.value).toBe(true)
    const shown = themeCssVars.value
    const ground = ['tabbar-bg-color', 'card-bg-color', 'tab-bg-color', 'tab-active-bg', 'primary-light']
    const letters = ['text-color', 'primary-text', 'tabbar-text']
    // Grounds are measured against white, where a high contrast means that they are dark.
    for (const name of ground) expect(contrast(shown[`--mps-${name}`]!, '#FFFFFF'), name).toBeGreaterThan(7)
    for (const name of letters)
      expect(contrast(shown[`--mps-${name}`]!, '#0F172A'), name).toBeGreaterThan(4.5)
    // Fields and buttons that lie on a card.
    for (const name of ['tab-bg-color', 'primary-light'])
      expect(contrast(shown[`--mps-${name}`]!, shown['--mps-card-bg-color']!), name).toBeGreaterThan(1.15)
  })

  it('yellow letters on white are darkened, and letters on a bright button', async () => {
    const { applyTheme, themeCssVars } = await startApp()
    // This yellow has a contrast of about 1.4 with white. It is mixed with black in steps of a
    // tenth until it reaches 4.5.
    applyTheme({ primary_color: '#FFD60A', tab_active_text: '#FFD60A', tabbar_text_color_active: '#FFD60A' })
    for (const name of ['primary-text', 'tab-active-text', 'tabbar-text-color-active'])
      expect(contrast(themeCssVars.value[`--mps-${name}`]!, '#FFFFFF'), name).toBeGreaterThan(4.5)
    // At about 2.1 against white this blue is below the limit of 2.5, so dark ink is set for
    // letters on it.
    applyTheme({ primary_color: '#38BDF8' })
    expect(themeCssVars.value['--mps-ink']).toBe('#1E293B')
  })

  it('colours that can be read stay as the tenant chose them', async () => {
    const { applyTheme, themeCssVars, themeDefaults } = await startApp()
    const given = { ...themeDefaults, tab_active_text: '#0B2A5B', tabbar_text_color_active: '#0B2A5B' }
    applyTheme({ ...given, primary_color: '#0B2A5B' })
    expect(themeCssVars.value).toMatchObject({
      '--mps-text-color': '#1E293B',
      '--mps-card-bg-color': '#FFFFFF',
      '--mps-tab-active-text': '#0B2A5B',
      '--mps-tabbar-text-color-active': '#0B2A5B',
    })
    // The variable is written only when the text colour had to differ from the usual darkened
    // primary, which is readable here already.
    expect(themeCssVars.value).not.toHaveProperty('--mps-primary-text')
  })

  it('sizes that come as text are pixels', async () => {
    const { applyTheme, themeCssVars } = await startApp()
    applyTheme({ primary_color: '#F00', card_radius: '16', btn_height: null, btn_radius: '8px' })
    expect(themeCssVars.value).toMatchObject({ '--mps-card-radius': '16px', '--mps-btn-radius': '8px' })
    expect(themeCssVars.value).not.toHaveProperty('--mps-btn-height')
  })
})

describe('start of the app', () => {
  const red = { primary_color: '#F00' }
  const green = { is_default: 0, style: { primary_color: '#0F0' }, version: 8 }

  // Version 0 never counts as unchanged, so it fetches although both sides agree. A style stored
  // alone carries no version and is fetched anew as well.
  it.each([
    { when: 'the theme is still the same', cache: { style: red, version: 7 }, version: 7, fetches: false },
    { when: 'there is a newer theme', cache: { style: red, version: 7 }, version: 8, fetches: true },
    { when: 'the theme has no version', cache: { style: red, version: 0 }, version: 0, fetches: true },
    { when: 'an older app stored the style alone', cache: red, version: 8, fetches: true },
  ])('shows the last theme at once when $when', async ({ cache, version, fetches }) => {
    const service = { 'MinialStyle.GetVersion': { version }, 'MinialStyle.GetStyle': green }
    const { shown, asked, themePrimaryColor } = await startApp({ cache, service })
    expect(shown).toContain('--mps-primary:#F00')
    // One request asks for the version; a second one follows only if the style is needed.
    expect(asked).toHaveLength(fetches ? 2 : 1)
    expect(themePrimaryColor.value).toBe(fetches ? '#0F0' : '#F00')
  })

  it('keeps a new theme, and the return to the built-in look, for the next start', async () => {
    await startApp({ service: { 'MinialStyle.GetVersion': { version: 8 }, 'MinialStyle.GetStyle': green } })
    // This start has no service to ask, so the green can only come from storage.
    expect((await startApp()).shown).toContain('--mps-primary:#0F0')

    // The answer holds no style; the flag alone brings back the built-in look, which is stored as
    // an empty style and shows as an empty text.
    const builtIn = { is_default: 1, version: 9 }
    await startApp({ service: { 'MinialStyle.GetVersion': { version: 9 }, 'MinialStyle.GetStyle': builtIn } })
    expect((await startApp()).shown).toBe('')
  })
})
