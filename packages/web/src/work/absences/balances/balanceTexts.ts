/*
 * Prepares leave balances for export and for display. CSV and HTML exports share linesOf, so both
 * have the same columns and the same guarded cells, and differ only in how cells are quoted and
 * joined. For the screen, balanceFigures and balanceNotes build lists with conditional entries and
 * then drop those that came out false. All of it works on the balances passed in and changes none
 * of them.
 */
import { formatIsoDate, type Tone } from '@vandrel/shared'
import type { AbsenceBalance, CarryoverStatus } from '@vandrel/shared/wire/absences'
import { counted } from '@/platform/format'
import { textElement } from '@/platform/escapeHtml'
import { carryoverStatusLabels, dayAndMonth, dayCount, formatDays } from '../absenceTexts'

/**
 * The keys are the headings and the functions read the cells, so the order of the entries is the
 * order of the columns in both exports. Numbers are returned raw, because cellText formats them
 * and leaves them out of the formula guard, which would otherwise put an apostrophe before a
 * negative correction.
 */
const CSV_COLUMNS: Readonly<Record<string, (balance: AbsenceBalance) => string | number>> = {
  Name: ({ name }) => name,
  Jahr: ({ year }) => year,
  Anspruch: ({ annualDays }) => annualDays,
  Übertrag: ({ carryoverDays }) => carryoverDays,
  'Übertrag bis': ({ carryoverExpires }) => (carryoverExpires ? formatIsoDate(carryoverExpires) : ''),
  'Übertrag-Status': ({ carryoverStatus }) => carryoverStatusLabels[carryoverStatus] ?? '',
  Korrektur: ({ adjustmentDays }) => adjustmentDays,
  Genommen: ({ taken }) => taken,
  Geplant: ({ planned }) => planned,
  Beantragt: ({ requested }) => requested,
  'Gutgeschrieben § 9': ({ sickCredited }) => sickCredited,
  Rest: ({ remaining }) => remaining,
}

/** People choose their own names; one must not run as a formula in the owner's spreadsheet. */
const cellText = (value: string | number) =>
  typeof value === 'number' ? formatDays(value) : value.replace(/^[=+\-@\t]/, "'$&")

/**
 * Quotes are needed only where a cell holds a separator, a quote or a line break; quotes inside
 * are doubled, so a"b becomes "a""b".
 */
const csvCell = (text: string) => (/[;"\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text)

const linesOf = (balances: readonly AbsenceBalance[]) => [
  Object.keys(CSV_COLUMNS),
  ...balances.map((balance) => Object.values(CSV_COLUMNS).map((read) => cellText(read(balance)))),
]

/**
 * Cells are guarded in linesOf before they are quoted here. The semicolon leaves the decimal comma
 * in 2,5 free of quotes. An empty list still gives the line of headings, and no line break follows
 * the last line.
 */
export const balancesCsv = (balances: readonly AbsenceBalance[]) =>
  linesOf(balances)
    .map((cells) => cells.map(csvCell).join(';'))
    .join('\r\n')

/** The same for pasting: a spreadsheet parts a copied text at cells, and not at semicolons. */
export const balancesHtml = (balances: readonly AbsenceBalance[]) => {
  // Cells are joined within a row first; the row tags come in between afterwards, so the headings
  // form an ordinary first row.
  const rows = linesOf(balances).map((cells) => cells.map((text) => textElement('td', text)).join(''))
  return `<table><tr>${rows.join('</tr><tr>')}</tr></table>`
}

/** The figures that lead to the rest; those that say nothing are left out. */
export function balanceFigures(balance: AbsenceBalance) {
  const { annualDays, carryoverDays, carryoverExpires, adjustmentDays, taken, planned, requested } = balance
  const until = carryoverExpires ? ` bis ${dayAndMonth(carryoverExpires)}` : ''
  // A zero correction is left out, a positive one gets a plus sign, and a negative one brings its
  // own minus: 2 reads "+2" and -1.5 reads "-1,5". Entitlement, taken and planned days stay even
  // at 0. Comparing with false in the filter also narrows the type to the figures.
  return [
    { term: 'Anspruch', value: formatDays(annualDays) },
    carryoverDays !== 0 && { term: `Übertrag${until}`, value: formatDays(carryoverDays) },
    adjustmentDays !== 0 && {
      term: 'Korrektur',
      value: `${adjustmentDays > 0 ? '+' : ''}${formatDays(adjustmentDays)}`,
    },
    { term: 'Genommen', value: formatDays(taken) },
    { term: 'Geplant', value: formatDays(planned) },
    requested !== 0 && { term: 'Beantragt', value: formatDays(requested) },
  ].filter((figure) => figure !== false)
}

/**
 * Collects the remarks for one account in a fixed order, so several can apply at once; an account
 * without any gives an empty list.
 */
export function balanceNotes(balance: AbsenceBalance) {
  const {
    entitlementNote,
    sickCredited,
    carryoverStatus,
    needsReview,
    annualDays,
    belowLegalMinimum,
    legalMinimum,
  } = balance
  const info = (text: string) => ({ text, icon: 'circle-info', tone: undefined })
  const warning = (text: string) => ({ text, icon: 'triangle-exclamation', tone: 'yellow' as const })
  // The double negation matters for the first entry: an empty note would otherwise pass the filter
  // as an empty string, because only false is dropped.
  return [
    !!entitlementNote && info(entitlementNote),
    sickCredited !== 0 &&
      info(`${dayCount(sickCredited)} wegen Krankheit mit Attest gutgeschrieben (§ 9 BUrlG).`),
    carryoverStatus === 'forfeit_unclear' &&
      warning('Verfall ungeklärt – ohne Hinweis verfällt Dein Resturlaub nicht.'),
    needsReview &&
      info(`Standard ${formatDays(annualDays)} Tage – die Firma hat ihre Urlaubsregeln noch nicht geprüft.`),
    belowLegalMinimum && warning(`Unter dem gesetzlichen Mindesturlaub (${formatDays(legalMinimum)} Tage).`),
  ].filter((note) => note !== false)
}

/**
 * Counts people whose forfeit is unclear. The result is null instead of a sentence about 0 people,
 * so a caller can leave the hint out.
 */
export function unclearForfeitText(balances: readonly AbsenceBalance[]): string | null {
  const count = balances.filter(({ carryoverStatus }) => carryoverStatus === 'forfeit_unclear').length
  if (count === 0) return null
  return `Bei ${counted(count, 'Person', 'Personen')} ist der Verfall ungeklärt – ohne Hinweis an die Person verfällt Resturlaub nicht. Den Hinweis sendest Du unter Einstellungen › Abwesenheiten.`
}

/**
 * Statuses without an entry have no tone, so a lookup can be undefined.
 */
export const CARRYOVER_TONES: Readonly<Partial<Record<CarryoverStatus, Tone>>> = {
  forfeit_unclear: 'rose',
  open: 'yellow',
}
