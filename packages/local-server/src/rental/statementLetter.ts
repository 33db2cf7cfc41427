/*
 * Writes the German letter that goes with one tenant's statement of operating costs. The sums
 * arrive finished and in cents, and nothing here works them out again; they turn into euros only
 * when printed. The paragraphs keep a fixed order: the days that count, the division by key, each
 * cost with the tenant's part, the balance and what happens with it.
 */
import {
  COST_ALLOCATION_KEYS,
  daysBetween,
  formatEur,
  formatIsoDate,
  formatNumber,
  toEuros,
  type CostAllocationKey,
} from '@vandrel/shared'
import type { LetterDraft, OperatingCostBody } from '@vandrel/shared/wire/rental'
import { companyOf } from '../company/company'
import type { Session } from '../core/session'
import { weightOf, type Stay } from './allocation'
import type { StoredContract } from './contracts'
import { letter } from './letters'

const DAYS_TO_PAY = 30

const written = (cents: number) => formatEur(toEuros(cents))

interface Statement {
  from: string
  to: string
  costs: (OperatingCostBody['kosten'][number] & { cents: number })[]
  stay: Stay
  /** Of the whole house. */
  stays: readonly Stay[]
  kostenCents: number
  vorausCents: number
  /**
   * Costs minus advances: 100,000 less 60,000 leaves 40,000 to pay, while 25,205 less 60,000 gives
   * -34,795, which goes back to the tenant.
   */
  saldoCents: number
}

/** Says what a statement has to say: all costs, how they are divided, the tenant's part and the advances. */
export function statementLetter(
  session: Session,
  contract: StoredContract,
  statement: Statement,
): LetterDraft {
  const { from, to, costs, stay, kostenCents, vorausCents, saldoCents } = statement
  const home = `${contract.objekt}, ${stay.einheit}`
  const period = `${formatIsoDate(from)} bis ${formatIsoDate(to)}`
  // Several costs may share a key; the set lets the line with its sizes appear once.
  const keys = new Set(costs.map(({ key }) => key))
  return letter(session, contract, `Nebenkostenabrechnung ${period}: ${home}`, [
    `hier ist die Abrechnung der Nebenkosten für Ihre Wohnung vom ${period}. Davon entfallen ${stay.days} von ${daysBetween(from, to) + 1} Tagen auf Sie.`,
    ['So sind die Kosten verteilt:', ...[...keys].map((key) => partText(key, statement))].join('\n'),
    costs
      .map(
        ({ kostenart, totalCents, key, cents }) =>
          `${kostenart}: ${written(totalCents)} für das Haus, nach ${keyName(key)}, Ihr Anteil ${written(cents)}`,
      )
      .join('\n'),
    [
      `Ihre Kosten: ${written(kostenCents)}`,
      `Ihre Vorauszahlungen: ${written(vorausCents)}`,
      saldoCents > 0 ? `Nachzahlung: ${written(saldoCents)}` : `Guthaben: ${written(-saldoCents)}`,
    ].join('\n'),
    ...closing(session, saldoCents),
    'Die Belege können Sie gern einsehen. Einwendungen sind bis zum Ablauf des zwölften Monats nach Zugang dieser Abrechnung möglich.',
  ])
}

const keyName = (key: CostAllocationKey) => COST_ALLOCATION_KEYS.find((one) => one.key === key)!.label

/** "Wohnfläche (m²): 62,5 von 285,9" */
function partText(key: CostAllocationKey, { from, to, stay, stays }: Statement): string {
  // The weight grows with the days, so dividing by them gives back a plain size: 50 m² for 184
  // days would weigh 9,200, and 9,200 / 184 is 50 again. A weight of null counts as zero.
  const sizeOf = (one: Stay, days: number) => (weightOf(key, one) ?? 0) / days
  const own = sizeOf(stay, stay.days)
  // Here each stay is divided by the days of the whole period, so a flat that changed hands counts
  // once: 50 × 184 / 365 and 50 × 181 / 365 add up to 50.
  const all = stays.reduce((sum, one) => sum + sizeOf(one, daysBetween(from, to) + 1), 0)
  return `${keyName(key)}: ${formatNumber(own)} von ${formatNumber(all)}`
}

/**
 * For a balance of zero the empty list is spread into the letter and leaves no paragraph behind.
 */
function closing(session: Session, saldoCents: number): string[] {
  if (saldoCents === 0) return []
  if (saldoCents < 0) return ['Das Guthaben überweise ich Ihnen in den nächsten Tagen.']
  const { iban } = companyOf(session)
  return [
    `Bitte überweisen Sie die Nachzahlung innerhalb von ${DAYS_TO_PAY} Tagen${iban ? ` auf das Konto ${iban}` : ''}.`,
  ]
}
