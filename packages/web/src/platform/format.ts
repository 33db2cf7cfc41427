/*
 * Turns numbers, roles, times and the states of connected services into the German texts and bar
 * widths that screens show. The formatters that accept a missing number test it with `isNumber`
 * first and then give a dash or an empty text, so callers need no check of their own. Values in a
 * larger unit are divided and go through `toOneDecimal`; whole numbers go through `formatInt`.
 * Nothing here keeps state between calls.
 */
import { formatNumber, formatTwoDecimals, type Tone } from '@vandrel/shared'

export { formatShortDateTime } from './time'

const MISSING = '–'

type MaybeNumber = number | null | undefined

/**
 * `Number.isFinite` converts nothing, so null fails here along with NaN and Infinity; the global
 * `isFinite` would take null for 0.
 */
const isNumber = (value: MaybeNumber): value is number => Number.isFinite(value)

/* ---------- People ---------- */

const ROLE_LABELS = new Map<string, string>([
  ['owner', 'Inhaber'],
  ['admin', 'Verwaltung'],
  ['member', 'Team'],
  ['guest', 'Gast'],
])

/**
 * No role gives an empty text, an unknown one `undefined`, so a caller can tell the two apart.
 */
export const roleLabel = (role: string | null | undefined) => (role ? ROLE_LABELS.get(role) : '')

export const isAdminRole = (role: string | null | undefined) => role === 'owner' || role === 'admin'

/* ---------- Schedules ---------- */

export { scheduleText, WEEKDAYS } from '@vandrel/shared'

export const SCHEDULE_KINDS = {
  daily: 'Täglich',
  weekdays: 'Werktags (Mo–Fr)',
  weekly: 'Wöchentlich',
  monthly: 'Monatlich',
} as const

/**
 * The hour needs both digits: "07:30" passes, "7:30" and "24:00" do not.
 */
export const isTimeOfDay = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text)

/* ---------- Numbers ---------- */

/** "1.234"; a dash when there is no number. */
export const formatInt = (value: MaybeNumber) => (isNumber(value) ? formatNumber(Math.round(value)) : MISSING)

/** "1 Datei", "1.200 Dateien" */
export const counted = (count: number, one: string, many: string) =>
  `${formatInt(count)} ${count === 1 ? one : many}`

/**
 * 1.25 becomes 12.5, rounds to 13 and ends as 1.3.
 */
const toOneDecimal = (value: number) => formatNumber(Math.round(value * 10) / 10)

/** "1,3 Mio." from a million up. */
export function formatBigNumber(value: MaybeNumber): string {
  // The limit is compared with the unrounded value: 999,999.6 goes to `formatInt` and reads
  // "1.000.000", not "1 Mio.".
  return isNumber(value) && value >= 1_000_000 ? `${toOneDecimal(value / 1_000_000)} Mio.` : formatInt(value)
}

const partsOfCents = new Intl.NumberFormat('de-DE', { minimumFractionDigits: 2, maximumFractionDigits: 4 })

/** "1.234,50 €"; small amounts, such as the price of one answer, show parts of a cent. */
export function formatMoney(value: MaybeNumber, currency?: string): string {
  if (!isNumber(value)) return MISSING
  // The sign doesn't matter, so -0.05 counts as small, too; from 0.1 up two decimals are enough.
  const isSmall = value !== 0 && Math.abs(value) < 0.1
  return `${isSmall ? partsOfCents.format(value) : formatTwoDecimals(value)} ${currency === '$' ? '$' : '€'}`
}

/** "340 ms" or "1,2 s" */
export function formatDuration(ms: MaybeNumber): string {
  if (!isNumber(ms)) return ''
  return ms < 1000 ? `${Math.round(ms)} ms` : `${toOneDecimal(ms / 1000)} s`
}

/** "1:15" for 75 seconds. */
export function formatMinSec(seconds: number): string {
  // Rounding comes before the split into minutes and seconds: 59.6 becomes 60 and reads "1:00"
  // instead of "0:60". Negative times count as 0.
  const whole = Math.max(0, Math.round(seconds))
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}

const KIB = 1024
const MIB = KIB * KIB

/** "1,5 MB" */
export function formatBytes(bytes: MaybeNumber): string {
  if (!isNumber(bytes)) return ''
  if (bytes < KIB) return `${bytes} B`
  return bytes < MIB ? `${Math.round(bytes / KIB)} KB` : `${toOneDecimal(bytes / MIB)} MB`
}

/** The width of a bar in percent; the smallest share still shows as a sliver. */
export function barPercent(value: number, total: number): number {
  // Also keeps a total of 0 out of the division below.
  if (!total || value <= 0) return 0
  return Math.min(100, Math.max(2, Math.round((value / total) * 100)))
}

/* ---------- Connected services ---------- */

export const INTEGRATION_STATUS = {
  not_configured: { label: 'nicht verfügbar', tone: 'gray' },
  disconnected: { label: 'nicht verbunden', tone: 'gray' },
  pending: { label: 'Anmeldung läuft', tone: 'yellow' },
  connected: { label: 'verbunden', tone: 'teal' },
  reauth: { label: 'neu verbinden', tone: 'rose' },
  error: { label: 'Abruf fehlgeschlagen', tone: 'rose' },
} as const satisfies Record<string, { label: string; tone: Tone }>

/**
 * Follows the keys of the table, so a state added there belongs to this type at once.
 */
export type IntegrationState = keyof typeof INTEGRATION_STATUS
