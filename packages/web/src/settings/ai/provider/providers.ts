/*
 * Holds how the settings present AI providers: their order, a short description, a status colour,
 * a display name and where they are hosted. Sorting and the hosting label also have an answer for
 * values that aren't listed here.
 */
import type { Tone } from '@vandrel/shared'
import type { AiProvider, AiProviderEntry } from '@vandrel/shared/wire/ai'

export const PROVIDER_ORDER: readonly AiProvider[] = [
  'anthropic',
  'azure',
  'mistral',
  'openai',
  'ollama',
  'none',
]

export const PROVIDER_BLURBS: Readonly<Record<AiProvider, string>> = {
  anthropic: 'Schnell und günstig – der Standard. Jede Anfrage bleibt klein.',
  azure: 'Eigenes Azure-Konto, Rechenzentrum in der EU.',
  mistral: 'Europäischer Anbieter.',
  openai: 'Rechenzentren in den USA.',
  ollama: 'Lokal im eigenen Netz – kostenlos, aber langsamer. Nie Standard.',
  none: 'Ohne KI: Ablage, Suche und E-Rechnungen laufen mit festen Regeln weiter.',
}

/** Those that this client doesn't know come last, in the server's order. */
export function sortProviders(list: readonly AiProviderEntry[]): AiProviderEntry[] {
  const place = ({ id }: AiProviderEntry) => {
    const index = PROVIDER_ORDER.indexOf(id)
    // Unknown ids share the place after the last known one. `toSorted` is stable, so they keep
    // their order, and it returns a new array, so the given list stays as it was.
    return index < 0 ? PROVIDER_ORDER.length : index
  }
  return list.toSorted((a, b) => place(a) - place(b))
}

/**
 * `none` is gray whatever its status; for the others, a status that is neither `ready` nor `off`
 * is rose.
 */
export function providerStatusTone({ id, status }: Pick<AiProviderEntry, 'id' | 'status'>): Tone {
  if (id === 'none' || status === 'off') return 'gray'
  return status === 'ready' ? 'teal' : 'rose'
}

/** "Claude Haiku 5.5" for `claude-haiku-5-5`, also with a date stamp; null for ids of another form. */
export function claudeModelLabel(id: string): string | null {
  // The minor version has at most two digits, so `20260301` in `claude-sonnet-5-20260301` can only
  // match as the stamp, and the label is Claude Sonnet 5.
  const parts = /^claude-(haiku|sonnet|opus)-(\d+)(?:-(\d{1,2}))?(?:-\d{6,})?$/.exec(id)
  if (!parts) return null
  const [, family = '', major, minor] = parts
  const version = minor ? `${major}.${minor}` : major
  return `Claude ${family[0]?.toUpperCase()}${family.slice(1)} ${version}`
}

export function providerDisplayName({ id, label, models, defaults }: AiProviderEntry): string {
  if (id !== 'anthropic') return label
  // Set models come before defaults, and `smart` before `fast` within each. `||` also passes over
  // empty ids.
  const model = models?.smart || models?.fast || defaults?.smart || defaults?.fast || ''
  return claudeModelLabel(model) ?? 'Claude Haiku'
}

/**
 * `none` is listed with null on purpose: `has` then tells it from an unlisted value, which is
 * labelled `eigenes Netz`.
 */
const HOSTING = new Map([
  ['none', null],
  ['eu', 'EU'],
  ['us', 'USA'],
])

/** Where the provider's machines stand; null when there are none. */
export const hostingLabel = (hosting: string) =>
  HOSTING.has(hosting) ? (HOSTING.get(hosting) ?? null) : 'eigenes Netz'

export const NOT_RELEASED = 'noch nicht freigeschaltet'
