/**
 * Turns hex text into channels from 0 to 255, turns these into hex text or into hue, saturation
 * and lightness, and picks dark or white text by a background's weighted brightness. readHex
 * checks what was typed; the other functions take their channels unchecked.
 */
export type Channels = [red: number, green: number, blue: number]

/** Three or six digits, with or without "#". */
export function readHex(text: string): Channels | undefined {
  const digits = text
    .trim()
    .replace(/^#/, '')
    .replace(/^(.)(.)(.)$/, '$1$1$2$2$3$3')
  // By now "#abc" is "aabbcc", so one test covers both lengths.
  if (!/^[\da-f]{6}$/i.test(digits)) return undefined
  return [0, 2, 4].map((start) => Number.parseInt(digits.slice(start, start + 2), 16)) as Channels
}

export const toHex = (channels: Channels) =>
  `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`.toUpperCase()

export function toHsl(channels: Channels) {
  const [red, green, blue] = channels.map((channel) => channel / 255) as Channels
  const [most, least] = [Math.max(red, green, blue), Math.min(red, green, blue)]
  const spread = most - least
  const lightness = (most + least) / 2
  const percent = (share: number) => Math.round(share * 100)
  // Greys have no hue, and going on would divide by zero.
  if (!spread) return { h: 0, s: 0, l: percent(lightness) }

  // Counted in sixths of the circle: pure blue gives 0 + 4, so 240 degrees. The 6 keeps reds that
  // lean to blue from going negative.
  const sixth =
    most === red
      ? (green - blue) / spread + (green < blue ? 6 : 0)
      : most === green
        ? (blue - red) / spread + 2
        : (red - green) / spread + 4
  return {
    h: Math.round(sixth * 60) % 360,
    s: percent(spread / (lightness > 0.5 ? 2 - most - least : most + least)),
    l: percent(lightness),
  }
}

/** The tone of a text that can be read on this colour. */
export const textOnColor = ([red, green, blue]: Channels) =>
  (0.299 * red + 0.587 * green + 0.114 * blue) / 255 > 0.6 ? '#1E293B' : '#FFFFFF'
