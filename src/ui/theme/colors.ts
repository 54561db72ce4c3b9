type Rgb = [red: number, green: number, blue: number]

const defaultPrimary: Rgb = [47, 100, 245]

/** Reads "#F00" and "#FF0000"; any other text counts as the default primary colour. */
function toRgb(color: string): Rgb {
  const digits = color.replace('#', '').replace(/^(.)(.)(.)$/, '$1$1$2$2$3$3')
  if (!/^[\da-f]{6}$/i.test(digits)) return defaultPrimary
  const channel = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16)
  return [channel(0), channel(2), channel(4)]
}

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
