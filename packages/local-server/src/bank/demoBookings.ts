/*
 * Fills the bank list with sample bookings by importing a made-up statement. Four lines take their
 * amounts from invoices that are open at the time, so those have to exist before it runs; the
 * other three have fixed amounts. Days count back from today.
 */
import { addDays, GERMAN_MONTHS, todayIso } from '@vandrel/shared'
import type { Session } from '../core/session'
import { importStatements } from './bookings'
import { openInvoices, type Invoice } from './matching'

const ACCOUNT = 'DE02120300000000202051'

/** The latest statement: three invoices are clearly paid by it, one perhaps, and three bookings have no invoice. */
export function addDemoBookings(session: Session) {
  const invoices = openInvoices(session)
  const day = (daysAgo: number) => addDays(todayIso(), -daysAgo)
  const paying = (number: string, daysAgo: number, name: string, purpose: string) => {
    const invoice = invoices.find((one) => one.number === number)!
    return { day: day(daysAgo), name, purpose, iban: null, cents: centsFor(invoice) }
  }
  // The purpose for 2093 lacks its number, so name and amount give at most 0.25 + 0.35 = 0.6,
  // which is proposed but stays below SAFE.
  const lines = [
    paying('4410', 1, 'BESCHLAGZENTRUM VOGT', 'RE 4410 ABZGL. SKONTO'),
    paying('ST-88120', 1, 'STADTWERKE NORD', 'VERTRAG 5502 ABSCHLAG ST-88120'),
    paying('R-331', 2, 'ANNA HOFER', 'RECHNUNG R-331 KUECHE'),
    paying('2093', 2, 'Lang Werkzeugdienst', 'Schärfdienst'),
    { day: day(1), cents: 400_000, name: 'Familie Aydin', iban: null, purpose: 'Anzahlung Geländer' },
    { day: day(3), cents: -9640, name: 'Tankstelle am Neckar', iban: null, purpose: 'Kartenzahlung' },
    { day: day(6), cents: -1490, name: null, iban: null, purpose: 'Kontoführung' },
  ]
  const month = GERMAN_MONTHS[Number(todayIso().slice(5, 7)) - 1]!.toLowerCase().replace('ä', 'ae')
  importStatements(session, `umsaetze-${month}.xml`, [{ account: ACCOUNT, lines }])
}

/**
 * An incoming invoice of 10,000 cents with 2 % Skonto gives -9,800, as money going out is
 * negative.
 */
function centsFor({ direction, openCents, skonto }: Invoice): number {
  const cents = skonto ? openCents - Math.round((openCents * skonto.percent) / 100) : openCents
  return direction === 'incoming' ? -cents : cents
}
