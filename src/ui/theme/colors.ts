type Rgb = [red: number, green: number, blue: number]

const defaultPrimary: Rgb = [47, 100, 245]

/** Reads "#F00" and "#FF0000"; any other text counts as the default primary colour. */
function toRgb(color: string): Rgb {
  const digits = color.replace('#', '').replace(/^(.)(.)(.)$/, '$1$1$2$2$3$3')
  if (!/^[\da-f]{6}$/i.test(digits)) return defaultPrimary
  const channel = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16)
  return [channel(0), channel(2), channel(4)]
}

export const isHex = (color: string) => /^#([\da-f]{3}){1,2}$/i.test(color)

/** `share` says how much of `other` is in the mixture. */
export function mix(color: string, other: string, share: number): string {
  const added = toRgb(other)
  const channels = toRgb(color).map((channel, i) => Math.round(channel * (1 - share) + added[i]! * share))
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`
}

export const fade = (color: string, alpha: number) => `rgba(${[...toRgb(color), alpha].join(',')})`

export const lighten = (color: string, share: number) => mix(color, '#FFFFFF', share)
export const darken = (color: string, share: number) => mix(color, '#000000', share)

/** The colour of text that can be read on this one. */
export function textOn(color: string): string {
  const [red, green, blue] = toRgb(color)
  const isLight = (0.299 * red + 0.587 * green + 0.114 * blue) / 255 > 0.62
  return isLight ? '#1E293B' : '#FFFFFF'
}

/** Whether letters on this ground are white. */
export const isDark = (ground: string) => textOn(ground) === '#FFFFFF'

function brightness(color: string): number {
  const [red, green, blue] = toRgb(color).map((channel) => {
    const share = channel / 255
    return share <= 0.04 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}

/** From 1, the same brightness, to 21. Texts need 4.5. */
export function contrast(one: string, other: string): number {
  const [dark, light] = [brightness(one), brightness(other)].sort((a, b) => a - b)
  return (light! + 0.05) / (dark! + 0.05)
}

/** The colour itself, or the nearest shade of it that can be read on this ground. */
export function readableOn(ground: string, color: string): string {
  const end = isDark(ground) ? '#FFFFFF' : '#000000'
  const shades = [color, ...[1, 2, 3, 4, 5, 6, 7, 8, 9].map((tenths) => mix(color, end, tenths / 10))]
  return shades.find((shade) => contrast(shade, ground) >= 4.5) ?? end
}
