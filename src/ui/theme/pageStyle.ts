import { computed } from 'vue'
import { fade, lighten } from './colors'
import { getThemeTokens, shadesOf, themeDefaults, themePrimaryColor, tokenNames } from './tokens'

const down = (...stops: string[]) => `linear-gradient(180deg, ${stops.join(', ')})`

const glow = (size: string, place: string, ...stops: string[]) =>
  `radial-gradient(ellipse ${size} at ${place}, ${stops.join(', ')})`

const rpx = (units: number) => `calc(${units} * var(--rpx))`

/** The variables that are built from two colours. */
export function brandVars(
  primary: string,
  secondary: string,
  own: { glow?: string; onPrimary?: string } = {},
): Record<string, string> {
  const shades = shadesOf(primary)
  const shadow = own.glow || shades.primary_color_glow

  return {
    '--mps-brand-gradient': `linear-gradient(135deg, ${primary} 0%, ${secondary} 100%)`,
    '--mps-brand-shadow': `0 4px 12px ${shadow}`,
    '--mps-on-primary': own.onPrimary || shades.on_primary,
    '--mps-primary': primary,
    '--mps-secondary': secondary,
    '--mps-primary-dark': shades.primary_color_dark,
    '--mps-primary-light': shades.primary_color_light,
    '--mps-primary-soft': shades.primary_color_soft,
    '--mps-primary-fade': shades.primary_color_fade,
    '--mps-primary-line': shades.primary_color_line,
    '--mps-primary-glow': shadow,
    '--mps-nav-gradient': down(
      `${fade(primary, 0.15)} 0%`,
      `${fade(primary, 0.1)} 40%`,
      `${fade(primary, 0.06)} 65%`,
      'transparent 90%',
    ),
    '--mps-page-gradient': down(
      `${lighten(primary, 0.88)} 0`,
      `${lighten(primary, 0.94)} ${rpx(100)}`,
      `${lighten(primary, 0.97)} ${rpx(200)}`,
      `${lighten(primary, 0.985)} ${rpx(360)}`,
      `${lighten(primary, 0.995)} ${rpx(580)}`,
    ),
    '--mps-header-fade': down(
      `${lighten(primary, 0.88)} 0%`,
      `${lighten(primary, 0.94)} 58%`,
      `${fade(lighten(primary, 0.97), 0)} 100%`,
    ),
    '--mps-nav-bg': [
      glow('62% 58%', '12% 0%', `${fade(primary, 0.34)} 0%`, `${fade(primary, 0.08)} 52%`, 'transparent 76%'),
      glow('56% 50%', '88% 8%', 'rgba(124,58,237,.26) 0%', 'rgba(124,58,237,.06) 54%', 'transparent 78%'),
      glow('50% 46%', '52% 0%', 'rgba(14,165,233,.22) 0%', 'rgba(14,165,233,.05) 52%', 'transparent 74%'),
      down(`${lighten(primary, 0.93)} 0%`, '#F7F8FA 88%'),
    ].join(', '),
  }
}

/** Empty when the tenant uses the built-in look: the stylesheets then use their own values. */
export const themeCssVars = computed<Record<string, string>>(() => {
  const tokens = getThemeTokens()
  const setNames = tokenNames.filter((name) => tokens[name] !== '')
  if (setNames.length === 0) return {}

  const tokenVars = setNames.map((name) => {
    const value = tokens[name]
    return [`--mps-${name.replaceAll('_', '-')}`, typeof value === 'number' ? `${value}px` : String(value)]
  })
  const secondary = String(tokens.secondary_color || themeDefaults.secondary_color)
  const own = { glow: String(tokens.primary_color_glow), onPrimary: String(tokens.on_primary) }
  return { ...Object.fromEntries(tokenVars), ...brandVars(themePrimaryColor.value, secondary, own) }
})

export const themePageStyle = computed(() =>
  Object.entries(themeCssVars.value)
    .map(([name, value]) => `${name}:${value}`)
    .join(';'),
)
