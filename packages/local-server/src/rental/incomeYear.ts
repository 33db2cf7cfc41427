/*
 * Sums up a year of renting for the tax form: the rents that came in, and the papers grouped by
 * category and house. One summary is reckoned first and then handed to the CSV and PDF writers,
 * which only lay it out and so show the same figures. Amounts stay in cents until they are
 * written. Papers that lack a category or a euro amount are counted and reported rather than
 * dropped in silence.
 */
import { formatEur, toEuros } from '@vandrel/shared'
import type { RentalIncomeSummary } from '@vandrel/shared/wire/rental'
import { bookings } from '../bank/bookings'
import { payments } from '../billing/payments'
import type { Firm, Session } from '../core/session'
import { senderName } from '../core/tenants'
import { csv } from '../exports/csv'
import { euroAmount } from '../documents/facts'
import { folders } from '../folders/folders'
import { writeReport } from '../pdf/writeReport'
import { monthOf } from './contracts'
import { centsOfPaper, houseOf, isHouseCost, papersOfYear, valueOf } from './housePapers'
import { monthAfter } from './rentAccount'

/** Bought or built: only its yearly share counts, which a tax adviser reckons. */
const DEPRECIATED = 'Anschaffung / Herstellung (AfA)'
const CATEGORY = 'anlage_v'

/**
 * Rent counts for the year in which it came. Around the turn of the year that of December and January counts for the
 * year of its month, and so does money that went over no account (§ 11 Abs. 1 Satz 2 EStG).
 */
export function yearOfRent(month: string, day?: string): string {
  if (!day) return month.slice(0, 4)
  // The days are compared as text, which works because month and day always have two digits.
  const isNearTurn = day.slice(5) >= '12-22' || day.slice(5) <= '01-10'
  // December's rent paid on 2027-01-05 is next to January and counts for 2026. October's rent paid
  // that day is not, and counts for 2027.
  const isNextTo = [-1, 1].some((months) => monthAfter(monthOf(day), months) === month)
  return (isNearTurn && isNextTo ? month : day).slice(0, 4)
}

/**
 * A payment without a month is no rent and is left out. If no booking is found for it, the day is
 * undefined and the month decides the year.
 */
const rentsIn = (firm: Firm, year: string) =>
  payments(firm)
    .list(({ month, bookingId }) => !!month && yearOfRent(month, bookings(firm).get(bookingId)?.day) === year)
    .reduce((sum, { cents }) => sum + cents, 0)

export function incomeIn(session: Session, year: string): RentalIncomeSummary {
  // A paper belongs here if it has a category, is a cost of a house, or lies in a folder that has
  // the category column. The last two let papers in that nobody has sorted yet, so that they can
  // be counted as missing.
  const papers = papersOfYear(session, year).filter(
    (document) =>
      valueOf(document, CATEGORY) ||
      isHouseCost(session, document) ||
      folders(session)
        .get(document.folderId)
        ?.fields.some(({ key }) => key === CATEGORY),
  )
  const rows = new Map<string, RentalIncomeSummary['zeilen'][number]>()
  for (const document of papers) {
    const kategorie = valueOf(document, CATEGORY)
    if (!kategorie) continue
    const objekt = houseOf(session, document)
    // Both parts go into the key as JSON, so that two different pairs can never run together into
    // the same text.
    const key = JSON.stringify([kategorie, objekt])
    const bereich = kategorie === DEPRECIATED ? 'Abschreibung' : 'Werbungskosten'
    const row = rows.get(key) ?? { bereich, kategorie: String(kategorie), objekt, belege: 0, cents: 0 }
    // A paper without a euro amount adds 0 here but still raises the number of papers.
    const cents = row.cents + centsOfPaper(session, document)
    rows.set(key, { ...row, belege: row.belege + 1, cents })
  }
  // The first comparison is turned round, which puts Werbungskosten before Abschreibung. Within
  // each, category and then house go by the alphabet.
  const zeilen = [...rows.values()].sort(
    (a, b) =>
      b.bereich.localeCompare(a.bereich) ||
      a.kategorie.localeCompare(b.kategorie, 'de') ||
      a.objekt.localeCompare(b.objekt, 'de'),
  )
  const bought = zeilen.some(({ kategorie }) => kategorie === DEPRECIATED)
  const withoutAmount = papers.filter(
    (document) => valueOf(document, CATEGORY) && euroAmount(document) === null,
  )
  // Rows for things bought or built stay in the list but are left out of the sum: 238 € of repairs
  // and 5000 € of purchase give 238 €.
  return {
    einnahmenCents: rentsIn(session, year),
    werbungskostenCents: zeilen.reduce(
      (sum, row) => sum + (row.kategorie === DEPRECIATED ? 0 : row.cents),
      0,
    ),
    zeilen,
    ohneKategorie: papers.filter((document) => !valueOf(document, CATEGORY)).length,
    hinweise: [
      'Die Einnahmen sind Kaltmieten und Vorauszahlungen zusammen. In der Anlage V stehen sie getrennt.',
      ...(bought
        ? [
            'Anschaffung und Herstellung zählen nicht in die Summe: Absetzbar ist nur die jährliche Abschreibung.',
          ]
        : []),
      ...(withoutAmount.length > 0
        ? [`${withoutAmount.length} Beleg(e) haben keinen Betrag in Euro und zählen mit 0,00 €.`]
        : []),
    ],
    pruefen: 'Das ist eine Hilfe zum Übertragen, keine Steuerberatung. Bitte fachlich prüfen.',
  }
}

/**
 * The closing sum leaves out the Abschreibung rows, so it can be lower than the rows above it
 * together. The hints and the number of uncategorised papers are not written here.
 */
export function incomeCsv(summary: RentalIncomeSummary): Buffer {
  const { einnahmenCents, werbungskostenCents, zeilen } = summary
  return csv([
    ['Bereich', 'Kategorie', 'Haus', 'Belege', 'Betrag in €'],
    ['Einnahmen', 'Bestätigte Mieten', '', '', toEuros(einnahmenCents)],
    ...zeilen.map(({ bereich, kategorie, objekt, belege, cents }) => [
      bereich,
      kategorie,
      objekt,
      String(belege),
      toEuros(cents),
    ]),
    ['Summe', 'Werbungskosten', '', '', toEuros(werbungskostenCents)],
  ])
}

/**
 * Unlike the CSV, the report also carries the hints and names the papers without a category, but
 * only if there are some.
 */
export const incomePdf = (session: Session, year: string, summary: RentalIncomeSummary) => {
  const written = (cents: number) => formatEur(toEuros(cents))
  const { einnahmenCents, werbungskostenCents, zeilen, ohneKategorie, hinweise, pruefen } = summary
  return writeReport({
    title: `Anlage V ${year}`,
    subtitle: senderName(session),
    sections: [
      { heading: 'Einnahmen', paragraphs: [`Bestätigte Mieten: ${written(einnahmenCents)}`] },
      {
        heading: 'Ausgaben',
        paragraphs: [
          ...zeilen.map(
            ({ bereich, kategorie, objekt, belege, cents }) =>
              `${bereich}, ${kategorie}, ${objekt} (${belege} Belege): ${written(cents)}`,
          ),
          `Werbungskosten zusammen: ${written(werbungskostenCents)}`,
        ],
      },
      {
        heading: 'Bitte beachten',
        paragraphs: [
          ...(ohneKategorie > 0 ? [`${ohneKategorie} Beleg(e) ohne Kategorie fehlen hier.`] : []),
          ...hinweise,
          pruefen,
        ],
      },
    ],
  })
}
