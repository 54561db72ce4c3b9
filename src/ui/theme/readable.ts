import { contrast, darken, isDark, isHex, lighten, mix, readableOn } from './colors'
import { themeDefaults, type ThemeToken, type ThemeTokens } from './tokens'

/** The colour of a token; the built-in one when it has none that can be reckoned with. */
export function colorOf(tokens: ThemeTokens, name: ThemeToken): string {
  const color = String(tokens[name])
  return isHex(color) ? color : String(themeDefaults[name])
}

export const varOf = (name: string) => `--mps-${name.replaceAll('_', '-')}`

/**
 * What must differ from the tenant's colours so that everything can be read: some choose a dark ground and leave
 * the cards and letters as they were, or yellow letters on white.
 */
export function readableVars(tokens: ThemeTokens, primary: string): Record<string, string> {
  const given = (name: ThemeToken) => colorOf(tokens, name)
  const ground = given('bg_color')
  const isNight = isDark(ground)
  /** White letters vanish on it, and so would its usual tint and line on white. */
  const isPale = contrast(primary, '#FFFFFF') < 2.5

  /** Cards and wells bear the same letters as the page, so they are dark when it is. */
  const fitting = (name: ThemeToken, mustBeDark: boolean, atNight: string) => {
    if (isDark(given(name)) === mustBeDark) return given(name)
    return isNight ? atNight : String(themeDefaults[name])
  }
  const card = fitting('card_bg_color', isNight, lighten(ground, 0.07))
  // Wells lie on cards, too, and what is chosen lies in a well.
  const well = fitting('tab_bg_color', isNight, lighten(card, 0.08))
  const chosen = fitting('tab_active_bg', isNight, lighten(card, 0.18))
  // A dark one reads on a light page, too.
  const bar = isNight ? fitting('tabbar_bg_color', true, card) : given('tabbar_bg_color')
  const barLine = isNight ? fitting('tabbar_border_color', true, chosen) : given('tabbar_border_color')

  // What is soft or chosen lies on cards, too, and a dark one hides a slight tint.
  const tint = mix(primary, card, isNight ? 0.8 : isPale ? 0.73 : 0.92)
  const accent = isNight ? primary : darken(primary, 0.18)
  const primaryText = readableOn(well, readableOn(tint, accent))
  const tabText = tokens.tab_active_text ? given('tab_active_text') : primaryText
  const barText = tokens.tabbar_text_color_active ? given('tabbar_text_color_active') : primaryText

  const changed = [
    ['card_bg_color', card, given('card_bg_color')],
    ['tab_bg_color', well, given('tab_bg_color')],
    ['tab_active_bg', chosen, given('tab_active_bg')],
    ['text_color', fitting('text_color', !isNight, '#F1F5F9'), given('text_color')],
    ['tabbar_bg_color', bar, given('tabbar_bg_color')],
    ['tabbar_border_color', barLine, given('tabbar_border_color')],
    ['tab_active_text', readableOn(chosen, tabText), tabText],
    ['tabbar_text_color_active', readableOn(bar, barText), barText],
    ['primary_text', primaryText, isNight ? '' : accent],
  ].filter(([, color, before]) => color !== before)

  return {
    ...Object.fromEntries(changed.map(([name, color]) => [varOf(name!), color!])),
    ...((isNight || isPale) && { '--mps-primary-light': tint }),
    ...(isPale && !isNight && { '--mps-primary-line': darken(primary, 0.085) }),
    ...(isDark(bar) && { '--mps-tabbar-text': readableOn(bar, given('tabbar_text_color')) }),
    ...(isPale && { '--mps-ink': '#1E293B' }),
  }
}
