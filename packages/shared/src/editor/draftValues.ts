/*
 * The data of a draft comes from the assistant or an import: it may use German or English keys,
 * and write numbers as texts.
 */

export type DraftData = Readonly<Record<string, unknown>>

/** A text without blanks around it, or a number as text; empty for anything else. */
export function looseText(value: unknown): string {
  if (typeof value === 'string') return value.trim()
  return Number.isFinite(value) ? String(value) : ''
}

/** The first of these values that says something. */
export function firstText(data: DraftData, keys: readonly string[]): string {
  return keys.map((key) => looseText(data[key])).find(Boolean) ?? ''
}

/** The first of these values that is there at all, even if it makes no sense; null counts as missing. */
export function firstPresent(data: DraftData, keys: readonly string[]): unknown {
  return keys.map((key) => data[key]).find((value) => value != null)
}
