/*
 * Turns the server's health answer into the German texts and flags that the interface shows about
 * the AI. The label records are keyed by the shared wire types, so a new provider, tier, route or
 * capability fails type checking until it has a text here. aiStatusOf decides between three
 * states, and aiUnavailable and dataLocationText build on its ready flag. The functions keep no
 * state and work from their arguments alone.
 */
import type { AiProvider, DataRoute, ProviderTier } from '@vandrel/shared/wire/ai'
import type { HealthInfo } from '@vandrel/shared/wire/session'

/** In the order in which they are shown. */
export const PROVIDER_LABELS: Readonly<Record<AiProvider, string>> = {
  anthropic: 'Claude (Anthropic)',
  azure: 'Azure OpenAI · EU',
  mistral: 'Mistral · EU',
  openai: 'OpenAI',
  ollama: 'Ollama · lokal',
  none: 'noch nicht freigeschaltet',
}

/**
 * aiStatusOf doesn't reach the entry for none: it returns a help text of its own in that case.
 */
export const PROVIDER_HELP: Readonly<Record<AiProvider, string>> = {
  anthropic:
    'Claude beantwortet Deine Fragen, liest Belege aus und schreibt Entwürfe. Jede Anfrage bleibt klein.',
  azure: 'Die KI läuft in einem Rechenzentrum in der EU.',
  mistral: 'Die KI läuft bei Mistral in der EU.',
  openai: 'Die KI läuft bei OpenAI in den USA.',
  ollama: 'Die KI läuft im eigenen Netz – die Dokumente verlassen es dafür nicht.',
  none: '',
}

/** Where excerpts travel. A provider in the firm's own network has no entry. */
const DESTINATIONS: Readonly<Partial<Record<AiProvider, string>>> = {
  anthropic: 'an Claude (Anthropic)',
  azure: 'an ein Rechenzentrum in der EU',
  mistral: 'an Mistral in der EU',
  openai: 'an OpenAI',
}

export const TIER_LABELS: Readonly<Record<ProviderTier, string>> = {
  fast: 'Schnell',
  smart: 'Gründlich',
  embed: 'Suche (Vektoren)',
  transcribe: 'Diktat',
  ocr: 'Texterkennung',
}

/**
 * The type checks that each entry is a route, not that the list is complete: a new route must be
 * added by hand, whereas the labels below demand one.
 */
export const DATA_ROUTES: readonly DataRoute[] = ['default', 'sovereign', 'local']

export const DATA_ROUTE_LABELS: Readonly<Record<DataRoute, string>> = {
  default: 'Wie eingestellt',
  sovereign: 'Nur EU / eigene Server',
  local: 'Nur lokal',
}

type Capability = keyof HealthInfo['ai']['can']

export const CAPABILITY_LABELS: Readonly<Record<Capability, string>> = {
  chat: 'Fragen beantworten',
  json: 'Werte auslesen',
  vision: 'Fotos verstehen',
  embed: 'Ähnliche Treffer',
  transcribe: 'Sprache erkennen',
  ocr: 'Scans lesen',
}

export interface AiStatus {
  label: string
  tone: 'gray' | 'yellow' | 'teal'
  ready: boolean
  help: string
}

/** A newer server may name a provider that this client doesn't know. */
const isKnownProvider = (provider: string): provider is AiProvider => Object.hasOwn(PROVIDER_LABELS, provider)

export const providerHelp = (provider: string) => (isKnownProvider(provider) ? PROVIDER_HELP[provider] : '')

/**
 * No health gives gray, provider none or a missing configuration gives yellow, the rest teal, and
 * only teal is ready. Health has to be tested first, because its ai is read right after.
 */
export function aiStatusOf(health: HealthInfo | null): AiStatus {
  if (!health) {
    const help = 'Der Server antwortet gerade nicht. Prüfe Dein Netz oder die Server-Adresse.'
    return { label: 'unbekannt', tone: 'gray', ready: false, help }
  }
  const { provider, configured } = health.ai
  if (provider === 'none' || !configured) {
    const help = 'Ohne KI funktionieren Ablage, Suche und E-Rechnungen trotzdem – mit festen Regeln.'
    return { label: PROVIDER_LABELS.none, tone: 'yellow', ready: false, help }
  }
  // An unknown provider such as newcomer appears under its raw name, still teal and ready, with an
  // empty help text.
  const label = isKnownProvider(provider) ? PROVIDER_LABELS[provider] : provider
  return { label, tone: 'teal', ready: true, help: providerHelp(provider) }
}

/** The AI is known not to read values. While the server has said nothing, nobody is warned. */
export const aiUnavailable = (health: HealthInfo | null) =>
  !!health && !(aiStatusOf(health).ready && health.ai.can?.json)

/**
 * The result follows the key order of CAPABILITY_LABELS. Null health and an answer without can
 * both give the full list with everything off.
 */
export const aiCapabilities = (health: HealthInfo | null) =>
  (Object.keys(CAPABILITY_LABELS) as Capability[]).map((key) => ({
    key,
    label: CAPABILITY_LABELS[key],
    on: !!health?.ai.can?.[key],
  }))

/** Where documents lie and where excerpts go. `override` is a provider that the firm has chosen for itself. */
export function dataLocationText(health: HealthInfo | null, override?: { provider: string; ready: boolean }) {
  const { provider, ready } = override ?? {
    provider: health?.ai.provider ?? '',
    ready: aiStatusOf(health).ready,
  }
  // isKnownProvider must come before the lookup, as it narrows the string to a key. Ollama has no
  // destination, so the result is undefined and the base sentence stands alone, just as when the
  // provider isn't ready.
  const destination = ready && isKnownProvider(provider) && DESTINATIONS[provider]
  const base = 'Deine Dokumente liegen auf einem Server in Deutschland.'
  return destination ? `${base} Für Antworten gehen nur die nötigen Auszüge ${destination}.` : base
}

/**
 * Any db other than postgres reads as embedded and any storage other than s3 as local, a missing
 * value included.
 */
export function serverStorageText(health: HealthInfo | null): string {
  if (!health) return ''
  const database = health.db === 'postgres' ? 'Postgres' : 'eingebettete Datenbank'
  return `${database} · ${health.storage === 's3' ? 'S3-Speicher' : 'lokaler Speicher'}`
}
