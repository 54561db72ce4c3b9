import { brandVars, getThemeTokens, isThemeDark, themeDefaults } from '@/ui/theme'

/** The colours of a group of tools, for tenants without a colour of their own. */
const palettes = {
  brand: {
    accent: '#2F64F5',
    accent2: '#1D4ED8',
    soft: '#EFF6FF',
    line: 'rgba(47,100,245,.16)',
    glow: 'rgba(47,100,245,.26)',
  },
  inspire: {
    accent: '#F97316',
    accent2: '#EA580C',
    soft: '#FFF7ED',
    line: 'rgba(249,115,22,.18)',
    glow: 'rgba(249,115,22,.26)',
  },
  text: {
    accent: '#7C3AED',
    accent2: '#6D28D9',
    soft: '#F5F3FF',
    line: 'rgba(124,58,237,.16)',
    glow: 'rgba(124,58,237,.24)',
  },
  daily: {
    accent: '#10B981',
    accent2: '#059669',
    soft: '#ECFDF5',
    line: 'rgba(16,185,129,.18)',
    glow: 'rgba(16,185,129,.24)',
  },
  calc: {
    accent: '#0EA5E9',
    accent2: '#0284C7',
    soft: '#F0F9FF',
    line: 'rgba(14,165,233,.18)',
    glow: 'rgba(14,165,233,.24)',
  },
}
export type ToolTheme = keyof typeof palettes

/** The tools that don't have the colours of the app. */
const tools: Partial<Record<ToolTheme, string[]>> = {
  inspire: ['calendar', 'interact'],
  text: ['wordcount', 'dedup', 'base64', 'timestamp', 'texttool'],
  daily: ['unit', 'loan', 'trash'],
  calc: ['calc', 'bmi', 'radix', 'color'],
}

/** The style variables of a tool's page; none when the tenant has colours of its own, which its tools follow. */
export function toolStyle(route: string): Record<string, string> {
  const own = String(getThemeTokens().primary_color).toUpperCase()
  if (isThemeDark.value || (own && own !== themeDefaults.primary_color)) return {}
  const name = route.split('/').at(-1)!
  const theme = (Object.keys(tools) as ToolTheme[]).find((key) => tools[key]!.includes(name)) ?? 'brand'
  const { accent, accent2, soft, line, glow } = palettes[theme]
  return {
    ...brandVars(accent, accent2, { glow, onPrimary: '#FFFFFF' }),
    '--mps-primary-dark': accent2,
    '--mps-primary-light': soft,
    '--mps-primary-line': line,
    '--mps-tab-active-text': accent2,
  }
}
