/*
 * Puts the figures of a mass import into German sentences: the plan before the start, the progress
 * of the AI and the estimate for text recognition. It also reads the budget that is typed in.
 * Helpers for single lines of the plan answer with an empty string when there is nothing to tell,
 * and planLines leaves those lines out. Nothing here keeps state or calls the server.
 */
import { formatEur, readEuros } from '@vandrel/shared'
import type {
  ImportIndexField,
  MassImportPlan,
  MassImportStatus,
  OcrEstimate,
} from '@vandrel/shared/wire/dataTransfer'
import { counted, formatInt } from '@/platform/format'
import { filesText } from './runs'

const YEARS_SHOWN = 6

/** What a column of an index file can mean. */
export const IMPORT_INDEX_FIELDS: readonly { value: ImportIndexField; label: string }[] = [
  { value: 'file', label: 'Dateiname' },
  { value: 'title', label: 'Titel' },
  { value: 'docType', label: 'Dokumentart' },
  { value: 'date', label: 'Datum' },
  { value: 'sender', label: 'Absender' },
  { value: 'amount', label: 'Betrag' },
  { value: 'tags', label: 'Schlagworte' },
  { value: 'folder', label: 'Ordner' },
  { value: 'ignore', label: '– nicht übernehmen –' },
]

/** Euros as typed; null for no budget. */
export function parseBudget(text: string): number | null {
  const euros = readEuros(text)
  // Zero passes as a real budget. Text that cannot be read and negative amounts give the same null
  // as no budget, so a caller cannot tell them apart by the result.
  return euros !== null && euros >= 0 ? euros : null
}

const pagesText = (count: number) => counted(count, 'Seite', 'Seiten')
/**
 * Counts in steps of 1024, unlike exportSize, which uses powers of ten. Less than one megabyte is
 * shown as 1.
 */
const megabytes = (bytes: number) => `${formatInt(Math.max(1, bytes / 1024 / 1024))} MB`

function textLine({ pdfs, withText, imageOnly }: MassImportPlan) {
  const scans =
    imageOnly > 0
      ? `, ${counted(imageOnly, 'ist ein reiner Scan', 'sind reine Scans')} (nur Name und Ordner durchsuchbar, Texterkennung auf Wunsch)`
      : ''
  // Without PDFs there is no share to compute, and the check avoids dividing by zero; the part
  // about scans is then dropped as well.
  return pdfs > 0 ? `${Math.round((withText / pdfs) * 100)} % der PDFs haben Text${scans}` : ''
}

function yearsLine({ years }: MassImportPlan) {
  const shown = years.slice(0, YEARS_SHOWN).map(({ year, count }) => `${year} (${formatInt(count)})`)
  // Eight years give the first six and an ellipsis, exactly six give none.
  return years.length > 0 ? `Jahre: ${shown.join(', ')}${years.length > YEARS_SHOWN ? ' …' : ''}` : ''
}

function timeLine({ hoursStage1, nights, months }: MassImportPlan['estimate']) {
  // Up to one hour is worded as one hour, so 0.5 does not appear as a number; 1.5 becomes "1,5
  // Stunden".
  const searchable = hoursStage1 <= 1 ? 'einer Stunde' : `${hoursStage1.toLocaleString('de-DE')} Stunden`
  const limit = months > 1 ? ` und wegen des Monatslimits ${months} Monate` : ''
  return `Sofort durchsuchbar nach etwa ${searchable}; die KI braucht ${counted(nights, 'Nacht', 'Nächte')}${limit}.`
}

function storageLine({ ok, neededBytes, freeBytes }: MassImportPlan['storage']) {
  const free = typeof freeBytes === 'number' ? `, ${megabytes(freeBytes)} frei` : ''
  return `Speicher: ${megabytes(neededBytes)} nötig${free}${ok ? '' : ' – reicht nicht'}`
}

export function planLines(plan: MassImportPlan): { icon: string; text: string; isBad?: boolean }[] {
  const { aiDocs, eur, eurImmediate } = plan.estimate
  const cost = `KI voraussichtlich für ${counted(aiDocs, 'Beleg', 'Belege')}: etwa ${formatEur(eur)} (sofort wären es ${formatEur(eurImmediate)})`
  // The filter at the end drops entries without text, so the position of a line in the result is
  // not fixed.
  return [
    { icon: 'copy', text: `${filesText(plan.files)}, ${pagesText(plan.pages)}` },
    { icon: 'file-pdf', text: textLine(plan) },
    { icon: 'calendar-days', text: yearsLine(plan) },
    { icon: 'wand-magic-sparkles', text: cost },
    { icon: 'clock', text: timeLine(plan.estimate) },
    { icon: 'hard-drive', text: storageLine(plan.storage), isBad: !plan.storage.ok },
  ].filter(({ text }) => text)
}

export const indexLine = ({ name, rows, matched }: NonNullable<MassImportPlan['index']>) =>
  `Index-Datei „${name}“: ${counted(rows, 'Zeile', 'Zeilen')}, ${counted(matched, 'passt zu einer Datei', 'passen zu Dateien')}. Was steht in welcher Spalte?`

export function massStatusLine({ paused, nightly, ai, budgetEur, spentEur }: MassImportStatus): string {
  // A pause takes precedence: whether the import runs nightly is not mentioned meanwhile.
  const state = paused
    ? 'Pausiert.'
    : nightly
      ? 'Die KI liest nachts weiter.'
      : 'Die KI liest gesammelt weiter.'
  // Testing the type instead of the truth keeps a budget of 0 visible, while null leaves the part
  // out.
  const spent = typeof budgetEur === 'number' ? ` · ${formatEur(spentEur)} von ${formatEur(budgetEur)}` : ''
  return `${state} ${formatInt(ai.done)} gelesen, ${counted(ai.pending + ai.submitted, 'wartet', 'warten')}${spent}.`
}

export function ocrLine({ documents, pages, estEur }: OcrEstimate, hasSelection: boolean): string {
  const cost = typeof estEur === 'number' ? `, etwa ${formatEur(estEur)}` : ''
  return `${counted(documents, 'Scan', 'Scans')} mit ${pagesText(pages)} ${hasSelection ? 'in Deiner Auswahl' : 'insgesamt'}${cost}.`
}
