/*
 * Turns the theme's tokens into CSS variables and into one style text for a page. The tokens that
 * are set become variables by name, then come the gradients and tints reckoned from the brand
 * colours, and last the corrections that keep letters readable. The results are computed values,
 * so they follow the tokens when another theme is applied.
 */
import { computed } from 'vue'
import { fade, isDark, isHex, mix } from './colors'
import { colorOf, readableVars, varOf } from './readable'
import { getThemeTokens, shadesOf, themeDefaults, themePrimaryColor, tokenNames } from './tokens'

const down = (...stops: string[]) => `linear-gradient(180deg, ${stops.join(', ')})`

const glow = (size: string, place: string, ...stops: string[]) =>
  `radial-gradient(ellipse ${size} at ${place}, ${stops.join(', ')})`

const rpx = (units: number) => `calc(${units} * var(--rpx))`

/** The variables that are built from two colours. */
export function brandVars(
  primary: string,
  secondary: string,
  own: { glow?: string; onPrimary?: string; ground?: string } = {},
): Record<string, string> {
  const { ground = '#FFFFFF' } = own
  // Blends the primary colour into the page's ground, where a higher share leaves less of it. With
  // #2F64F5 on white and 0.92, red becomes 47 * 0.08 + 255 * 0.92 = 238, and the whole colour
  // #eef3fe.
  const fadeOut = (share: number) => mix(primary, ground, share)
  const shades = shadesOf(primary)
  // An empty glow counts as not given, hence "||" and not "??"; the same holds for onPrimary
  // below.
  const shadow = own.glow || shades.primary_color_glow

  return {
    '--mps-brand-gradient': `linear-gradient(135deg, ${primary} 0%, ${secondary} 100%)`,
    '--mps-brand-shadow': `0 4px 12px ${shadow}`,
    '--mps-on-primary': own.onPrimary || shades.on_primary,
    '--mps-primary': primary,
    '--mps-secondary': secondary,
    '--mps-primary-dark': shades.primary_color_dark,
    '--mps-primary-light': fadeOut(0.92),
    '--mps-primary-soft': fadeOut(0.96),
    '--mps-primary-fade': shades.primary_color_fade,
    '--mps-primary-line': fadeOut(0.78),
    '--mps-primary-glow': shadow,
    '--mps-nav-gradient': down(
      `${fade(primary, 0.15)} 0%`,
      `${fade(primary, 0.1)} 40%`,
      `${fade(primary, 0.06)} 65%`,
      'transparent 90%',
    ),
    '--mps-page-gradient': down(
      `${fadeOut(0.88)} 0`,
      `${fadeOut(0.94)} ${rpx(100)}`,
      `${fadeOut(0.97)} ${rpx(200)}`,
      `${fadeOut(0.985)} ${rpx(360)}`,
      `${fadeOut(0.995)} ${rpx(580)}`,
    ),
    '--mps-header-fade': down(
      `${fadeOut(0.88)} 0%`,
      `${fadeOut(0.94)} 58%`,
      `${fade(fadeOut(0.97), 0)} 100%`,
    ),
    '--mps-nav-bg': [
      glow('62% 58%', '12% 0%', `${fade(primary, 0.34)} 0%`, `${fade(primary, 0.08)} 52%`, 'transparent 76%'),
      glow('56% 50%', '88% 8%', 'rgba(124,58,237,.26) 0%', 'rgba(124,58,237,.06) 54%', 'transparent 78%'),
      glow('50% 46%', '52% 0%', 'rgba(14,165,233,.22) 0%', 'rgba(14,165,233,.05) 52%', 'transparent 74%'),
      down(`${fadeOut(0.93)} 0%`, '#F7F8FA 88%'),
    ].join(', '),
  }
}

/** Empty when the tenant uses the built-in look: the stylesheets then use their own values. */
export const themeCssVars = computed<Record<string, string>>(() => {
  const tokens = getThemeTokens()
  // Only the empty text means "not set"; false and 0 are values and stay.
  const setNames = tokenNames.filter((name) => tokens[name] !== '')
  if (setNames.length === 0) return {}

  const tokenVars = setNames.map((name) => {
    // Text gets a unit only where the built-in value is a number: "16" becomes "16px", while "8px"
    // is not a number and stays as it is.
    const value = tokens[name]
    // Some services send numbers as text.
    const isSize =
      typeof value === 'number' || (typeof themeDefaults[name] === 'number' && Number(value) >= 0)
    return [varOf(name), isSize ? `${Number(value)}px` : String(value)]
  })
  const secondary = String(tokens.secondary_color || themeDefaults.secondary_color)
  const primary = themePrimaryColor.value
  const own = {
    glow: String(tokens.primary_color_glow),
    onPrimary: String(tokens.on_primary),
    ground: colorOf(tokens, 'bg_color'),
  }
  // The order matters, because later entries win: the readable colours must replace both the
  // tenant's own and the usual tints, such as --mps-primary-light on a dark ground.
  return {
    ...Object.fromEntries(tokenVars),
    ...brandVars(primary, secondary, own),
    ...readableVars(tokens, primary),
  }
})

/** Whether the tenant has chosen a dark ground for all pages. */
export const isThemeDark = computed(() => isDark(colorOf(getThemeTokens(), 'bg_color')))

/**
 * Joined as "name:value;name:value", ready for a style attribute.
 */
export const themePageStyle = computed(() =>
  Object.entries(themeCssVars.value)
    .map(([name, value]) => `${name}:${value}`)
    .join(';'),
)

/** A page's own ground, unless it is light where the theme's letters are, or dark where they are. */
export const fittingGround = (ground: string) =>
  isHex(ground) && isDark(ground) !== isThemeDark.value ? 'var(--ui-bg)' : ground
