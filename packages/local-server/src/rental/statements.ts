/*
 * Splits the costs of a house among its flats and drafts a statement with a letter for each
 * tenancy under contract. Contracts and the list of flats first become tenancies, these become
 * stays within the period, and each cost is then allocated over all the stays, vacant ones
 * included. Only afterwards are stays without a contract left out, so nobody else's part grows
 * through them. Legal notes and advice on what to check go along with the drafts.
 */
import { addMonths, formatEur, todayIso, toEuros } from '@vandrel/shared'
import type { LegalNote, OperatingCostBody, OperatingCostResult } from '@vandrel/shared/wire/rental'
import type { Session } from '../core/session'
import { allocate, staysIn, type Stay, type Tenancy } from './allocation'
import { contractsOf, contractsOfUnit, isNamed, type StoredContract } from './contracts'
import { advancesIn } from './rentAccount'
import { statementLetter } from './statementLetter'
import { units } from './units'

/** § 556 Abs. 3 Satz 2 BGB */
const MONTHS_TO_ACCOUNT = 12

/**
 * One statement for each tenancy that has a contract. All flats of the house bear their part of the costs; what falls
 * to a vacant one stays with the owner.
 */
export function draftStatements(session: Session, body: OperatingCostBody): OperatingCostResult {
  const { objekt, from, to, kosten } = body
  // The id of a tenancy carries through to its stay, and looking it up in contracts decides
  // whether the stay gets a statement.
  const { tenancies, contracts } = tenanciesOf(session, objekt)
  const stays = staysIn({ from, to }, tenancies)
  const dueDate = addMonths(to, MONTHS_TO_ACCOUNT)
  // Without a single contract there is nobody to bill, so allocation, notes and advice are
  // skipped; the due date is still given.
  if (!stays.some(({ id }) => contracts.has(id)))
    return { frist: { dueDate }, hinweise: [], pruefen: '', abrechnungen: [] }

  // One map for each cost, in the order of kosten, from the id of a stay to its cents. Two stays
  // with the same id would overwrite each other's part, so the ids have to be unique.
  const shares = kosten.map(
    ({ totalCents, key }) => new Map(allocate(totalCents, key, stays).map(({ id, cents }) => [id, cents])),
  )
  // Relies on allocate returning an entry for every stay it was given, even one of zero; a gap
  // would turn the sums into NaN.
  const costsOf = ({ id }: Stay) => kosten.map((cost, at) => ({ ...cost, cents: shares[at]!.get(id)! }))
  const sumOf = (stay: Stay) => costsOf(stay).reduce((sum, { cents }) => sum + cents, 0)
  // Counts stays without a tenant only. One with a tenant but no contract appears neither here nor
  // among the statements, so the advice below names it.
  const vacantCents = stays.reduce((sum, stay) => (stay.mieter ? sum : sum + sumOf(stay)), 0)
  const billed = stays.flatMap((stay) => {
    const contract = contracts.get(stay.id)
    return contract ? { stay, contract, advances: advancesIn(session, contract, from, to) } : []
  })

  return {
    frist: { dueDate },
    hinweise: notesOn(body, dueDate, vacantCents),
    pruefen: adviceOn({
      'Ohne Mietvertrag und deshalb ohne Abrechnung': stays.filter(
        ({ id, mieter }) => mieter && !contracts.has(id),
      ),
      'Nicht jede Miete ist gebucht, deshalb zählen alle Vorauszahlungen laut Vertrag als gezahlt': billed
        .filter(({ advances }) => !advances.areBooked && advances.agreedCents > 0)
        .map(({ stay }) => stay),
      'Fehlende Vorauszahlungen stecken schon in der Abrechnung, also fordere sie nicht auch als Rückstand':
        billed.filter(({ advances }) => advances.cents < advances.agreedCents).map(({ stay }) => stay),
    }),
    abrechnungen: billed.map(({ stay, contract, advances }) => {
      // The balance takes off what counts as paid, not what was agreed. With costs of 550 €, 600 €
      // agreed and 500 € paid, the tenant owes 50 € instead of getting 50 € back, so the missing
      // 100 € are already in it.
      const { cents: vorausCents, areBooked } = advances
      const kostenCents = sumOf(stay)
      const sums = { kostenCents, vorausCents, saldoCents: kostenCents - vorausCents }
      return {
        unitId: contract.unitId,
        mieter: contract.mieter,
        einheit: stay.einheit,
        tage: stay.days,
        ...sums,
        vorausQuelle: areBooked ? 'gezahlt' : 'vertrag',
        entwurf: statementLetter(session, contract, { from, to, costs: costsOf(stay), stay, stays, ...sums }),
      }
    }),
  }
}

/** Who had the flats of a house: by contract, else as the list of flats says. */
function tenanciesOf(session: Session, objekt: string) {
  const isHouse = isNamed(objekt)
  const contracts = new Map<string, StoredContract>()
  // Also enters the contract in the map, on which the search for unlisted contracts below depends.
  // Tenant and dates come from the contract, the measures for dividing costs from the flat.
  function byContract(
    contract: StoredContract,
    flat: Pick<Tenancy, 'einheit' | 'flaeche' | 'personen' | 'mea'>,
  ) {
    contracts.set(contract.id, contract)
    const { id, mieter, beginn, ende } = contract
    const { einheit, flaeche, personen, mea } = flat
    return { id, einheit, mieter, flaeche, personen, mea, einzug: beginn, auszug: ende }
  }

  // Has to run before the search for others: until the listed flats have filled the map, every
  // contract of the house would look unlisted and be counted twice.
  const listed = units(session)
    .list((unit) => isHouse(unit.objekt))
    .flatMap((unit): Tenancy[] => {
      const own = contractsOfUnit(session, unit.id)
      // A flat with two contracts gives two tenancies. One without any stands for itself, with the
      // tenant and dates from the list.
      return own.length > 0 ? own.map((contract) => byContract(contract, unit)) : [unit]
    })
  // Somebody has taken the flat off the list, but not its contract.
  const others = contractsOf(session).filter(({ id, objekt: house }) => isHouse(house) && !contracts.has(id))
  // With the flat off the list, its measures are unknown and go in as null.
  const unlisted = others.map((contract) =>
    byContract(contract, { einheit: contract.einheit, flaeche: null, personen: null, mea: null }),
  )
  return { tenancies: [...listed, ...unlisted], contracts }
}

/**
 * ISO dates sort as strings, so a plain comparison will do; on the due date itself the period
 * still counts as running.
 */
function notesOn({ kosten }: OperatingCostBody, dueDate: string, vacantCents: number): LegalNote[] {
  // Goes by the name given to the cost, in capitals or not, so "Heizkosten" matches.
  const isHeated = kosten.some(({ kostenart }) => /heiz|warmwasser/i.test(kostenart))
  return [
    dueDate < todayIso()
      ? {
          text: 'Die Frist ist vorbei. Eine Nachzahlung kannst Du meist nicht mehr verlangen, ein Guthaben schuldest Du trotzdem.',
          basis: '§ 556 Abs. 3 Satz 3 BGB',
        }
      : {
          text: 'Kommt die Abrechnung später an, kannst Du keine Nachzahlung mehr verlangen.',
          basis: '§ 556 Abs. 3 Satz 2, 3 BGB',
        },
    ...(vacantCents > 0
      ? [
          {
            text: `Auf Leerstand entfallen ${formatEur(toEuros(vacantCents))}. Die trägst Du selbst.`,
            basis: '§ 556a Abs. 1 BGB',
          },
        ]
      : []),
    ...(isHeated
      ? [
          {
            text: 'Heizung und Warmwasser werden zum größeren Teil nach Verbrauch verteilt. Nimm dafür die Abrechnung des Messdienstes.',
            basis: '§§ 6 bis 8 HeizkostenV',
          },
        ]
      : []),
  ]
}

/** Names the tenants for whom there is something to look at. */
function adviceOn(cases: Record<string, readonly Stay[]>): string {
  // The first sentence is there every time, while a case that concerns nobody adds nothing.
  return [
    'Prüf, ob alle Wohnungen des Hauses eingetragen sind und was laut Mietvertrag umgelegt werden darf.',
    ...Object.entries(cases).flatMap(([what, stays]) =>
      stays.length > 0
        ? `${what}: ${stays.map(({ mieter, einheit }) => `${mieter} (${einheit})`).join(', ')}.`
        : [],
    ),
  ].join(' ')
}
