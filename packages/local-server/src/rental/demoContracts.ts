/*
 * Fills a session with four rental contracts, books the rents of the five months before this one,
 * and imports a bank statement with payments of this month. The contracts come first, because
 * bookings and statement lines are built from them, and the matching runs last, over the imported
 * lines. The booked months are counted from today, so the part payment is one month old whenever
 * the demo is made.
 */
import { addMonths, todayIso, toCents } from '@vandrel/shared'
import { importStatements } from '../bank/bookings'
import type { Session } from '../core/session'
import { Input } from '../http/input'
import { addContract, currentRent, monthOf, readContract, type StoredContract } from './contracts'
import { bookRent, monthAfter } from './rentAccount'
import { proposeRents } from './rentMatches'

const ACCOUNT = 'DE89370400440532013000'
const MONTHS_BOOKED = 5

/** Two houses. Last month's rent came only in part from one tenant; this month's still has to be confirmed. */
export function addDemoContracts(session: Session) {
  const today = todayIso()
  const ago = (months: number) => `${monthOf(addMonths(today, -months))}-01`
  // The spread comes last, so a contract can replace the default house.
  const add = (values: object) =>
    addContract(session, readContract(new Input({ objekt: 'Lindenhof 3', ...values })), ago(MONTHS_BOOKED))

  const kurz = add({
    ...{ einheit: 'EG links', mieter: 'Sabine Kurz', mieterIban: 'DE02100100100006820101' },
    ...{ beginn: '2022-04-01', kaltmiete: 612.5, vorauszahlung: 180, kaution: 1837.5, kautionGetrennt: true },
    ...{ mietart: 'fest', letzteErhoehung: '2024-05-01' },
  })
  const aksoy = add({
    ...{ einheit: 'EG rechts', mieter: 'Mehmet Aksoy', mieterIban: 'DE02500105170137075030' },
    ...{ beginn: '2022-04-01', kaltmiete: 690, vorauszahlung: 210, kaution: 2070, kautionGetrennt: true },
    ...{ mietart: 'index', letzteErhoehung: ago(14) },
  })
  const hartung = add({
    ...{
      einheit: '1. OG',
      mieter: 'Familie Hartung',
      beginn: '2022-04-01',
      kaltmiete: 984,
      vorauszahlung: 260,
    },
    ...{ kaution: 2900, kautionGetrennt: true, mietart: 'staffel' },
  })
  // The deposit of 2700 is more than three base rents (3 × 840 = 2520), while those of the other
  // three contracts stay within that multiple.
  const wolf = add({
    ...{ objekt: 'Gartenweg 8', einheit: 'Haus', mieter: 'Clara Wolf', flaeche: 88, personen: 2 },
    ...{ beginn: ago(MONTHS_BOOKED), kaltmiete: 840, vorauszahlung: 150, kaution: 2700, mietart: 'fest' },
  })

  const rentOf = (contract: StoredContract) => {
    const { baseCents, advanceCents } = currentRent(contract)
    return baseCents + advanceCents
  }
  for (const contract of [kurz, aksoy, hartung, wolf]) {
    // Counts down from 5 to 1, so the oldest month is booked first and the current one is left
    // out.
    for (let months = MONTHS_BOOKED; months > 0; months -= 1) {
      // 500 € of 612.50 + 180 = 792.50 € leaves 292.50 € open for last month.
      const isPart = contract.id === kurz.id && months === 1
      const month = monthAfter(monthOf(today), -months)
      bookRent(session, contract, month, isPart ? toCents(500) : rentOf(contract))
    }
  }

  const line = (contract: StoredContract, name: string, purpose: string, cents = rentOf(contract)) => ({
    ...{ day: `${monthOf(today)}-01`, cents, name, purpose, iban: contract.mieterIban },
  })
  // The fourth contract gets no line, and the 200 € would close only part of the 292.50 € gap.
  importStatements(session, 'umsaetze-mieten.xml', [
    {
      account: ACCOUNT,
      lines: [
        line(aksoy, 'MEHMET AKSOY', 'Miete EG rechts'),
        line(hartung, 'Hartung, Jens und Lea', 'Miete'),
        line(kurz, 'Sabine Kurz', 'Miete Rest', toCents(200)),
      ],
    },
  ])
  proposeRents(session)
}
