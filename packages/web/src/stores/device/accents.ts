const STRONG_WARNINGS = 'Warnungen bleiben kräftig rot mit weißer Schrift.'

const ACCENTS = [
  { id: 'sonne', label: 'Sonne', swatch: '#ffd23f' },
  { id: 'gold', label: 'Sand', swatch: '#e9cb6b' },
  { id: 'himmel', label: 'Himmel', swatch: '#7cc6f6' },
  { id: 'tiefblau', label: 'Tiefblau', swatch: '#7ea6f4' },
  { id: 'indigo', label: 'Indigo', swatch: '#9aa2ff' },
  { id: 'lavendel', label: 'Lavendel', swatch: '#bdaef6' },
  { id: 'flieder', label: 'Flieder', swatch: '#d4a3f0' },
  { id: 'beere', label: 'Beere', swatch: '#f190cb' },
  { id: 'rose', label: 'Rose', swatch: '#f8a5bf', hint: STRONG_WARNINGS },
  { id: 'kirsche', label: 'Kirsche', swatch: '#f4848f', hint: STRONG_WARNINGS },
] as const

export type AccentId = (typeof ACCENTS)[number]['id']

export interface AccentOption {
  id: AccentId
  label: string
  /** On light pages. */
  swatch: string
  /** On dark pages. */
  swatchDark: string
  hint?: string
}

export const ACCENT_IDS: readonly AccentId[] = ACCENTS.map(({ id }) => id)

export const DEFAULT_ACCENT: AccentId = 'sonne'

/** The accent colours as pickers offer them. */
export const accentOptions: readonly AccentOption[] = ACCENTS.map((accent) => ({
  ...accent,
  swatchDark: accent.swatch,
}))

export const isAccentId = (value: unknown): value is AccentId => ACCENT_IDS.some((id) => id === value)

/** The value of `data-accent` on the root element; null for the default, which has none. */
export const accentAttr = (id: AccentId) => (id === DEFAULT_ACCENT ? null : id)
