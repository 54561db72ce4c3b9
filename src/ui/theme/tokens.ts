import { computed, reactive } from 'vue'
import { isRecord } from '@/utils/values'
import { darken, fade, lighten, textOn } from './colors'

/** Their order is also the order of the style variables. Numbers are pixels. */
export const themeDefaults = {
  nav_bg_color: '#FFFFFF',
  nav_text_color: '#1E293B',
  nav_title: '',
  nav_show_back: true,
  tabbar_bg_color: '#FFFFFF',
  tabbar_text_color: '#94A3B8',
  tabbar_text_color_active: '#2F64F5',
  tabbar_border_color: '#E2E8F0',
  primary_color: '#2F64F5',
  primary_color_light: '#EBF0FF',
  primary_color_soft: '#F5F8FF',
  primary_color_fade: 'rgba(47,100,245,0.08)',
  primary_color_dark: '#1D4ED8',
  primary_color_line: '#D5E1FC',
  primary_color_glow: 'rgba(47,100,245,0.30)',
  secondary_color: '#1D4ED8',
  on_primary: '#FFFFFF',
  bg_color: '#FFFFFF',
  card_bg_color: '#FFFFFF',
  card_radius: 12,
  text_color: '#1E293B',
  text_color_secondary: '#94A3B8',
  btn_radius: 12,
  btn_height: 44,
  home_header_bg: '#DCE8FB',
  home_header_text_color: '#1E293B',
  tab_bg_color: '#F1F5F9',
  tab_active_bg: '#FFFFFF',
  tab_active_text: '#2F64F5',
  font_size_sm: 12,
  font_size_base: 14,
  font_size_lg: 16,
}

export type ThemeToken = keyof typeof themeDefaults
export type ThemeValue = string | number | boolean
/** An empty text stands for a token that is not set: the stylesheets' own value applies. */
export type ThemeTokens = Record<ThemeToken, ThemeValue>

export const tokenNames = Object.keys(themeDefaults) as ThemeToken[]

const themeTokens: ThemeTokens = reactive({ ...themeDefaults })

export const getThemeTokens = () => themeTokens

export const themePrimaryColor = computed(() =>
  String(themeTokens.primary_color || themeDefaults.primary_color),
)

/** The shades that always follow the primary colour, whatever the service sends for them. */
export const shadesOf = (primary: string) => ({
  primary_color_dark: darken(primary, 0.18),
  primary_color_light: lighten(primary, 0.92),
  primary_color_soft: lighten(primary, 0.96),
  primary_color_fade: fade(primary, 0.08),
  primary_color_line: lighten(primary, 0.78),
  primary_color_glow: fade(primary, 0.3),
  on_primary: textOn(primary),
})

/** Their built-in colours go with the built-in primary one. Beside another, they follow it unless the tenant says more. */
const followers = ['secondary_color', 'tabbar_text_color_active', 'tab_active_text'] as const

const isThemeValue = (value: unknown): value is ThemeValue =>
  ['string', 'number', 'boolean'].includes(typeof value)

/** Takes over the tokens that `style` has; the others keep their values. */
export function applyTheme(style: unknown) {
  if (!isRecord(style)) return
  for (const name of tokenNames) {
    const value = style[name]
    if (name in style) themeTokens[name] = isThemeValue(value) ? value : ''
  }
  if (!themeTokens.primary_color) return
  for (const name of followers)
    if (style.primary_color && (!style[name] || style[name] === themeDefaults[name])) themeTokens[name] = ''
  const shades = shadesOf(themePrimaryColor.value)
  themeTokens.secondary_color ||= shades.primary_color_dark
  Object.assign(themeTokens, shades)
}

export function resetTheme() {
  for (const name of tokenNames) themeTokens[name] = ''
}
