import type { Branding } from '../wire/branding'

const DARK = '#16181D'
const LIGHT = '#FFFFFF'
const LEAST_CONTRAST = 4.5
const LEAST_SATURATION = 0.25

type Channels = [red: number, green: number, blue: number]

/** The channels from 0 to 1; null for what is not written `#RRGGBB`. */
function readColor(text: string): Channels | null {
  const [, ...digits] = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(text.trim()) ?? []
  return digits.length === 3 ? (digits.map((pair) => parseInt(pair, 16) / 255) as Channels) : null
}

/** As WCAG 2 measures it. */
function luminance(text: string): number {
  const [red, green, blue] = (readColor(text) ?? [0, 0, 0]).map((channel) =>
    channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4,
  ) as Channels
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function contrast(one: string, other: string): number {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number]
  return (light + 0.05) / (dark + 0.05)
}

/** The colour of texts and icons that are drawn on the accent. */
export const onAccentOf = (accent: string) =>
  contrast(accent, DARK) >= contrast(accent, LIGHT) ? DARK : LIGHT

function hueAndSaturation([red, green, blue]: Channels): [hue: number, saturation: number] {
  const max = Math.max(red, green, blue)
  const min = Math.min(red, green, blue)
  const delta = max - min
  if (delta === 0) return [0, 0]
  const sixth =
    max === red
      ? (green - blue) / delta
      : max === green
        ? (blue - red) / delta + 2
        : (red - green) / delta + 4
  return [(sixth * 60 + 360) % 360, delta / (1 - Math.abs(max + min - 1))]
}

/** Why a colour can't be the accent of a firm's guest pages; null when it can. */
export function accentError(text: string): string | null {
  const channels = readColor(text)
  if (!channels) return 'Bitte gib die Farbe als #RRGGBB an, zum Beispiel #2B4C9B.'
  const [hue, saturation] = hueAndSaturation(channels)
  if (saturation > LEAST_SATURATION && hue >= 15 && hue < 45)
    return 'Orange passt nicht zum Vandrel-Design. Nimm bitte eine andere Farbe.'
  if (saturation > LEAST_SATURATION && hue >= 75 && hue < 165)
    return 'Grün passt nicht zum Vandrel-Design. Nimm bitte eine andere Farbe.'
  return contrast(text, onAccentOf(text)) < LEAST_CONTRAST
    ? 'Auf dieser Farbe wäre Schrift schlecht lesbar. Nimm sie etwas heller oder dunkler.'
    : null
}

/** A look as guest pages show it: an accent that can't be used is left out. */
export function brandingFrom({ name, logo, accent }: Omit<Branding, 'onAccent'>): Branding {
  const usable = accent && accentError(accent) === null ? accent : null
  return { name: name || null, logo, accent: usable, onAccent: usable && onAccentOf(usable) }
}
