import { RECORD_KINDS, type RecordKind, type Tone } from '@vandrel/shared'
import type { ExpiringEntry } from '@vandrel/shared/wire/persons'

type Remaining = Pick<ExpiringEntry, 'daysLeft'>

const SOON = 30 // days

export const recordKindLabel = (kind: RecordKind, plural = false) =>
  RECORD_KINDS[kind][plural ? 'plural' : 'label']

export function dueTone({ daysLeft }: Remaining): Extract<Tone, 'rose' | 'yellow' | 'gray'> {
  if (daysLeft < 0) return 'rose'
  return daysLeft <= SOON ? 'yellow' : 'gray'
}

export function dueText({ daysLeft }: Remaining): string {
  if (daysLeft === 0) return 'läuft heute ab'
  const days = Math.abs(daysLeft)
  return daysLeft < 0
    ? `seit ${days} ${days === 1 ? 'Tag' : 'Tagen'} abgelaufen`
    : `noch ${days} ${days === 1 ? 'Tag' : 'Tage'}`
}

const LETTERS = [...'abcdefghijklmnopqrstuvwxyz']

/**
 * The code of a language, by which parents get their translation: phones begin a field with a capital, and people
 * write "Ukrainisch" for "uk".
 */
export function languageCode(typed: string): string {
  const text = typed.trim().toLowerCase()
  const names = new Intl.DisplayNames('de', { type: 'language' })
  const codes = LETTERS.flatMap((first) => LETTERS.map((second) => first + second))
  const code = codes.find((one) => names.of(one)?.toLowerCase() === text)
  return code ? Intl.getCanonicalLocales(code)[0]! : text
}

/** The texts that are there, as one line. */
export const joined = (...parts: (string | null | undefined | false)[]) => parts.filter(Boolean).join(' · ')
