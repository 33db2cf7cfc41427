/*
 * Holds the rules for the directory of rental units, free of any state: typed amounts become
 * cents, units are gathered by house, and tenancies become text. A unit is edited as the texts of
 * formOfUnit, and unitOfForm reads them back into the details that are stored. Days are ISO text
 * throughout, which sorts like the calendar and can be compared as it is.
 */
import { formatIsoDate, formatNumber, readEuros } from '@vandrel/shared'
import type { HvUnit, HvUnitDetails } from '@vandrel/shared/wire/rental'
import { numberText, typedMeasure } from '../rentalValues'

/** A typed amount in whole cents; null when there is none to read. */
export function eurosToCents(text: string): number | null {
  const euros = readEuros(text)
  // Null and NaN from the reading both end as null, so callers have one case to check. Rounding
  // comes after the multiplication: 0,005 gives 0.5 and so 1 cent, while 1,005 gives 100.49… and
  // so 100.
  return euros === null || Number.isNaN(euros) ? null : Math.round(euros * 100) + 0 // turns -0 into 0
}

export interface PropertyGroup {
  objekt: string
  units: HvUnit[]
}

/**
 * Houses are told apart by their exact text, so two spellings make two groups. Within a group the
 * units keep the order in which they came.
 */
export function groupUnitsByProperty(units: readonly HvUnit[]): PropertyGroup[] {
  const groups = new Map<string, HvUnit[]>()
  for (const unit of units) {
    // push returns the new length, which is at least 1, so the condition holds only when the house
    // has no group yet.
    if (!groups.get(unit.objekt)?.push(unit)) groups.set(unit.objekt, [unit])
  }
  return [...groups]
    .map(([objekt, own]) => ({ objekt, units: own }))
    .sort((a, b) => a.objekt.localeCompare(b.objekt, 'de'))
}

/** Asks the assistant for a letter to everybody who lives there on that day. */
export function serialLetterPrompt(objekt: string, units: readonly HvUnit[], day: string): string {
  // A missing date is replaced by the day itself and so passes its comparison: without one, the
  // tenancy is open on that side. Both ends count, so whoever moves out on 2026-03-12 still gets a
  // letter of that day.
  const tenants = units
    .filter(({ mieter, einzug, auszug }) => mieter && (einzug ?? day) <= day && (auszug ?? day) >= day)
    .map(({ mieter, einheit }) => `${mieter} (${einheit})`)
  // Without tenants the joined text is empty, and the prompt says so instead of ending in a bare
  // colon.
  const list = tenants.join(', ') || 'noch keine Mieter eingetragen'
  return `Entwirf einen Serienbrief an alle Mieter im Objekt „${objekt}“: ${list}. Ein Brief-Entwurf im Editor mit Platzhaltern für Name und Einheit, freundlich und kurz. Frag mich nach dem Anlass, wenn er fehlt. Nichts versenden.`
}

/** "Mehmet Aksoy · 01.04.2022 – heute" */
export function tenancyText({ mieter, einzug, auszug }: HvUnit): string {
  const name = mieter || 'Leerstand'
  // With no date at all, the period would read "… – heute" and tell nothing.
  if (!einzug && !auszug) return name
  return `${name} · ${einzug ? formatIsoDate(einzug) : '…'} – ${auszug ? formatIsoDate(auszug) : 'heute'}`
}

/** "72,5 m² · 2 P." */
export const sizeText = ({ flaeche, personen }: HvUnit) =>
  [flaeche !== null && `${formatNumber(flaeche)} m²`, personen !== null && `${personen} P.`]
    .filter(Boolean)
    .join(' · ')

/** What people type about a unit. */
export const formOfUnit = (unit: Partial<HvUnit> = {}) => ({
  objekt: unit.objekt ?? '',
  einheit: unit.einheit ?? '',
  mieter: unit.mieter ?? '',
  email: unit.email ?? '',
  flaeche: numberText(unit.flaeche ?? null),
  personen: numberText(unit.personen ?? null),
  mea: numberText(unit.mea ?? null),
  einzug: unit.einzug ?? null,
  auszug: unit.auszug ?? null,
})

/**
 * Blank texts and dates become null. A measure that can't be read, such as "achtzig", throws, so
 * the caller has to be ready for an error with a message for the reader.
 */
export const unitOfForm = (form: ReturnType<typeof formOfUnit>): HvUnitDetails => ({
  objekt: form.objekt.trim(),
  einheit: form.einheit.trim(),
  mieter: form.mieter.trim() || null,
  email: form.email.trim() || null,
  flaeche: typedMeasure(form.flaeche),
  personen: typedMeasure(form.personen),
  mea: typedMeasure(form.mea),
  einzug: form.einzug || null,
  auszug: form.auszug || null,
})
