import { isRecord } from '../values/isRecord'

/** The device key under which the record is kept as JSON. */
export const APPEARANCE_STORAGE_KEY = 'zandro.appearance'

export const THEMES = ['system', 'light', 'dark'] as const
export const CONTRASTS = ['system', 'normal', 'more'] as const
export const MOTIONS = ['system', 'reduce'] as const
export const ANSWER_LENGTHS = ['kurz', 'normal', 'ausfuehrlich'] as const
/** Size of all text, in percent. */
export const TEXT_SCALES = [90, 100, 110, 125, 150] as const

export type TextScale = (typeof TEXT_SCALES)[number]

/** How a person wants to see the app and be answered; the same on all their devices. */
export interface AppearancePrefs {
  theme: (typeof THEMES)[number]
  contrast: (typeof CONTRASTS)[number]
  textScale: TextScale
  motion: (typeof MOTIONS)[number]
  underlineLinks: boolean
  strongFocus: boolean
  largeTargets: boolean
  easyReading: boolean
  /** The assistant answers in short sentences with familiar words. */
  plainLanguage: boolean
  answerLength: (typeof ANSWER_LENGTHS)[number]
}

export const APPEARANCE_DEFAULTS: Readonly<AppearancePrefs> = Object.freeze({
  theme: 'system',
  contrast: 'system',
  textScale: 100,
  motion: 'system',
  underlineLinks: false,
  strongFocus: false,
  largeTargets: false,
  easyReading: false,
  plainLanguage: false,
  answerLength: 'normal',
})

const YES_OR_NO = [true, false] as const

const ALLOWED_VALUES: { readonly [Key in keyof AppearancePrefs]: readonly AppearancePrefs[Key][] } = {
  theme: THEMES,
  contrast: CONTRASTS,
  textScale: TEXT_SCALES,
  motion: MOTIONS,
  underlineLinks: YES_OR_NO,
  strongFocus: YES_OR_NO,
  largeTargets: YES_OR_NO,
  easyReading: YES_OR_NO,
  plainLanguage: YES_OR_NO,
  answerLength: ANSWER_LENGTHS,
}

/** A complete, valid record out of anything that was stored or received. */
export function normalizeAppearance(value: unknown): AppearancePrefs {
  const given = isRecord(value) ? value : {}
  const { textScale } = given

  function allowed<Key extends keyof AppearancePrefs>(key: Key): AppearancePrefs[Key] {
    return ALLOWED_VALUES[key].find((candidate) => candidate === given[key]) ?? APPEARANCE_DEFAULTS[key]
  }

  return {
    theme: allowed('theme'),
    contrast: allowed('contrast'),
    textScale: snapTextScale(
      typeof textScale === 'number' && Number.isFinite(textScale) ? textScale : APPEARANCE_DEFAULTS.textScale,
    ),
    motion: allowed('motion'),
    underlineLinks: allowed('underlineLinks'),
    strongFocus: allowed('strongFocus'),
    largeTargets: allowed('largeTargets'),
    easyReading: allowed('easyReading'),
    plainLanguage: allowed('plainLanguage'),
    answerLength: allowed('answerLength'),
  }
}

/** The nearest allowed text scale; halfway between two, 100 wins, else the smaller one. */
export function snapTextScale(percent: number): TextScale {
  return TEXT_SCALES.reduce<TextScale>(
    (best, scale) => (Math.abs(scale - percent) < Math.abs(best - percent) ? scale : best),
    100,
  )
}

/** What the device itself asks for. */
export interface AppearanceEnv {
  prefersDark: boolean
  prefersMoreContrast: boolean
  prefersReducedMotion: boolean
}

/** Attributes of the document's root element, null for those to remove, and the factor for all text. */
export interface AppearanceAttrs {
  'data-theme': 'dark' | 'light'
  'data-contrast': 'more' | null
  'data-motion': 'reduce' | null
  'data-links': 'underline' | null
  'data-focus': 'strong' | null
  'data-targets': 'large' | null
  'data-reading': 'easy' | null
  textScale: string
}

export function appearanceAttrs(prefs: Readonly<AppearancePrefs>, device: AppearanceEnv): AppearanceAttrs {
  const dark = prefs.theme === 'dark' || (prefs.theme === 'system' && device.prefersDark)
  const moreContrast =
    prefs.contrast === 'more' || (prefs.contrast === 'system' && device.prefersMoreContrast)
  // Whoever asked the device for less motion gets less motion, whatever is chosen here.
  const lessMotion = prefs.motion === 'reduce' || device.prefersReducedMotion

  return {
    'data-theme': dark ? 'dark' : 'light',
    'data-contrast': moreContrast ? 'more' : null,
    'data-motion': lessMotion ? 'reduce' : null,
    'data-links': prefs.underlineLinks ? 'underline' : null,
    'data-focus': prefs.strongFocus ? 'strong' : null,
    'data-targets': prefs.largeTargets ? 'large' : null,
    'data-reading': prefs.easyReading ? 'easy' : null,
    textScale: String(prefs.textScale / 100),
  }
}

/** A change of some preferences, written as `theme=dark;textScale=125`. */
export type AppearancePatch = string

/** Reads a change; one unknown key or value refuses all of it. */
export function parseAppearancePatch(
  text: AppearancePatch | null | undefined,
): Partial<AppearancePrefs> | null {
  if (typeof text !== 'string') return null

  const patch: Record<string, unknown> = {}
  for (const pair of text.split(';')) {
    const equals = pair.indexOf('=')
    if (equals < 1) return null
    const key = pair.slice(0, equals)
    const value = readAppearanceValue(key as keyof AppearancePrefs, pair.slice(equals + 1))
    if (value === undefined) return null
    patch[key] = value
  }
  return patch
}

export function formatAppearancePatch(patch: Readonly<Partial<AppearancePrefs>>): AppearancePatch {
  return Object.entries(patch)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${key}=${value}`)
    .join(';')
}

/** The typed value behind a text, or undefined when this key doesn't allow it. */
export function readAppearanceValue<Key extends keyof AppearancePrefs>(
  key: Key,
  text: string,
): AppearancePrefs[Key] | undefined {
  if (!Object.hasOwn(ALLOWED_VALUES, key)) return undefined
  const written = key === 'textScale' ? String(Number(text)) : text
  return ALLOWED_VALUES[key].find((value) => String(value) === written)
}
