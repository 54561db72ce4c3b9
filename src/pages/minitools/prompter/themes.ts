/**
 * Holds the colours that the prompter can be shown in and finds a set of them by the key kept in
 * the settings.
 */
export interface PrompterTheme {
  key: string
  name: string
  bg: string
  fg: string
  /** Small words in the bars. */
  sub: string
  barBg: string
  /** From the edge of the screen to the middle, the text fades between these. */
  maskA: string
  /**
   * In each theme here this is the colour of bg at alpha 0, and maskA the same at .92, so the fade
   * brings in no other tint.
   */
  maskB: string
}

export const prompterThemes: readonly PrompterTheme[] = [
  {
    key: 'dark',
    name: '黑底',
    bg: '#000000',
    fg: '#FFFFFF',
    sub: 'rgba(255,255,255,.55)',
    barBg: 'rgba(255,255,255,.10)',
    maskA: 'rgba(0,0,0,.92)',
    maskB: 'rgba(0,0,0,0)',
  },
  {
    key: 'light',
    name: '白底',
    bg: '#FFFFFF',
    fg: '#111111',
    sub: 'rgba(0,0,0,.5)',
    barBg: 'rgba(0,0,0,.06)',
    maskA: 'rgba(255,255,255,.92)',
    maskB: 'rgba(255,255,255,0)',
  },
  {
    key: 'warm',
    name: '暖光',
    bg: '#1A1408',
    fg: '#FFC66B',
    sub: 'rgba(255,198,107,.6)',
    barBg: 'rgba(255,198,107,.12)',
    maskA: 'rgba(26,20,8,.92)',
    maskB: 'rgba(26,20,8,0)',
  },
  {
    key: 'night',
    name: '夜读',
    bg: '#0B1220',
    fg: '#BCD2FF',
    sub: 'rgba(188,210,255,.6)',
    barBg: 'rgba(188,210,255,.12)',
    maskA: 'rgba(11,18,32,.92)',
    maskB: 'rgba(11,18,32,0)',
  },
]
/**
 * An unknown key gets the first theme, so the list must not be empty and its order matters.
 */
export const themeOf = (key: string) =>
  prompterThemes.find((theme) => theme.key === key) ?? prompterThemes[0]!
