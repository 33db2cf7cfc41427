import { addDays, normalizeSearchText, toCents, todayIso, toEuros } from '@vandrel/shared'
import type { HvUnit, RentalContract } from '@vandrel/shared/wire/rental'
import { everybody, firmTable, type Firm, type Session } from '../core/session'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { units, type UnitDetails } from './units'

/** What a tenant owes each month. */
export interface Rent {
  /** The first month for which it holds. */
  from: string
  baseCents: number
  advanceCents: number
  enteredOn: string
}

export type RentCents = Pick<Rent, 'baseCents' | 'advanceCents'>

type ContractTerms = Pick<
  RentalContract,
  | 'objekt'
  | 'einheit'
  | 'mieter'
  | 'mieterIban'
  | 'beginn'
  | 'ende'
  | 'mietart'
  | 'kautionGetrennt'
  | 'letzteErhoehung'
> & { depositCents: number | null }

export interface StoredContract extends ContractTerms {
  id: string
  unitId: string
  /** The oldest first: a new rent leaves what was owed before as it was. */
  rents: Rent[]
  /** The day on which it came onto the list. */
  listedOn: string
  /** It has left the list, but its payments and statements still count. */
  isOver: boolean
}

/** Those that have left the list, too: their rent may still be open. */
export const allContracts = firmTable<StoredContract>('rentalContracts', {
  missing: 'Diesen Mietvertrag gibt es nicht mehr.',
  visibleTo: everybody,
})

export const contractsOf = (firm: Firm) => allContracts(firm).list(({ isOver }) => !isOver)

/** Those that have left the list, too. */
export const contractsOfUnit = (firm: Firm, unitId: string) => allContracts(firm).where('unitId', unitId)

export const monthOf = (day: string) => day.slice(0, 7)

export const currentRent = ({ rents }: StoredContract) => rents.at(-1)!

/** The day from which on the rent is what it is. */
export const unchangedSince = ({ beginn, letzteErhoehung }: StoredContract) =>
  letzteErhoehung && letzteErhoehung > beginn ? letzteErhoehung : beginn

export function describeContract(contract: StoredContract): RentalContract {
  const { depositCents, rents: _rents, listedOn: _listedOn, isOver: _isOver, ...terms } = contract
  const { baseCents, advanceCents } = currentRent(contract)
  return {
    ...terms,
    kaltmiete: toEuros(baseCents),
    vorauszahlung: toEuros(advanceCents),
    kaution: depositCents === null ? null : toEuros(depositCents),
    monatsmiete: toEuros(baseCents + advanceCents),
  }
}

/** What comes with a contract, but belongs to the flat and its tenant; null for what isn't said. */
type Dwelling = Pick<HvUnit, 'email' | 'flaeche' | 'personen'>

interface ContractDetails {
  terms: ContractTerms
  rent: RentCents
  dwelling: Dwelling
}

export function readContract(input: Input): ContractDetails {
  const amount = (name: string, label: string, most = 1_000_000) => {
    const value = input.values[name] ?? null
    if (value !== null && !(typeof value === 'number' && value >= 0 && value <= most))
      throw invalid(name, `${label} ist ungültig.`)
    return value
  }
  const cents = (name: string, label: string) => {
    const euros = amount(name, label)
    return euros === null ? null : toCents(euros)
  }
  const [beginn, ende] = [input.date('beginn'), input.date('ende')]
  const baseCents = cents('kaltmiete', 'Die Kaltmiete')
  if (!beginn) throw invalid('beginn', 'Der Mietbeginn fehlt.')
  if (ende && ende < beginn) throw invalid('ende', 'Das Mietende liegt vor dem Beginn.')
  if (baseCents === null) throw invalid('kaltmiete', 'Die Kaltmiete fehlt.')
  return {
    terms: {
      objekt: input.text('objekt', { label: 'Das Haus', max: 200 }),
      einheit: input.text('einheit', { label: 'Die Wohnung', max: 120 }),
      mieter: input.text('mieter', { label: 'Der Name', max: 200 }),
      mieterIban:
        input.optionalText('mieterIban', { label: 'Die IBAN', max: 60 })?.replaceAll(/\s/g, '') ?? null,
      beginn,
      ende,
      mietart: input.oneOf('mietart', ['fest', 'index', 'staffel'], 'fest'),
      kautionGetrennt: input.has('kautionGetrennt') && input.flag('kautionGetrennt'),
      letzteErhoehung: input.date('letzteErhoehung'),
      depositCents: cents('kaution', 'Die Kaution'),
    },
    rent: { baseCents, advanceCents: cents('vorauszahlung', 'Die Vorauszahlung') ?? 0 },
    dwelling: {
      email: input.optionalText('email', { label: 'Die E-Mail', max: 200 }),
      flaeche: amount('flaeche', 'Die Wohnfläche'),
      personen: amount('personen', 'Die Zahl der Personen', 100),
    },
  }
}

/** Refuses one that is listed already: sent again because its answer got lost, it would ask for every rent twice. */
export function addContract(
  session: Session,
  details: ContractDetails,
  listedOn = todayIso(),
): StoredContract {
  const { objekt, einheit, mieter, beginn } = details.terms
  const [isHouse, isFlat, isTenant] = [isNamed(objekt), isNamed(einheit), isNamed(mieter)]
  const isListed = contractsOf(session).some(
    (one) => one.beginn === beginn && isHouse(one.objekt) && isFlat(one.einheit) && isTenant(one.mieter),
  )
  if (isListed)
    throw invalid('einheit', 'Diesen Mietvertrag gibt es schon. Öffne „Vermietung“ neu, dann siehst Du ihn.')
  return logged(session, `Mietvertrag mit ${details.terms.mieter} angelegt`, () =>
    allContracts(session).add({
      ...details.terms,
      unitId: settle(session, details),
      rents: [{ from: monthOf(details.terms.beginn), ...details.rent, enteredOn: listedOn }],
      listedOn,
      isOver: false,
    }),
  )
}

/** `openMonth` is the first one for which a new rent can still be asked. */
export const changeContract = (
  session: Session,
  contract: StoredContract,
  details: ContractDetails,
  openMonth: string,
) =>
  logged(session, `Mietvertrag mit ${details.terms.mieter} geändert`, () =>
    allContracts(session).patch(contract.id, {
      ...details.terms,
      // Somebody else may live there by now.
      unitId: contract.isOver ? contract.unitId : settle(session, details, contract),
      rents: rentsAfter(contract, details, openMonth),
    }),
  )

/** The tenancy ends with it, unless it is known to end on another day. */
export function endContract(session: Session, contract: StoredContract) {
  if (contract.isOver) return
  const ende = contract.ende ?? (contract.beginn > todayIso() ? contract.beginn : todayIso())
  logged(session, `Mietvertrag mit ${contract.mieter} beendet`, () => {
    allContracts(session).patch(contract.id, { ende, isOver: true })
    if (units(session).get(contract.unitId)) units(session).patch(contract.unitId, { auszug: ende })
  })
}

/** Lists write “Berg, Jana” for “Jana Berg”. */
const wordsOf = (name: string) =>
  normalizeSearchText(name)
    .split(/[^\p{L}\p{N}]+/u)
    .toSorted()
    .join(' ')
    .trim()

/** Who has moved out by the list of flats, or made room for the next tenant, owes no rent from then on. */
export function moveOut(session: Session, before: HvUnit, { mieter, einzug, auszug }: UnitDetails) {
  const contract = contractsOfUnit(session, before.id).at(-1)
  if (!contract) return
  const { beginn } = contract
  // With the same day of moving in, a tenant only has another name.
  const followedOn = einzug && einzug !== before.einzug && einzug > beginn ? addDays(einzug, -1) : null
  const isTenant = mieter !== null && wordsOf(mieter) === wordsOf(contract.mieter)
  const ende = isTenant ? auszug : (contract.ende ?? followedOn ?? auszug)
  if (ende === contract.ende) return
  if (ende && ende < beginn) throw invalid('auszug', 'Das Mietende liegt vor dem Beginn.')
  logged(session, `Mietvertrag mit ${contract.mieter} geändert`, () =>
    allContracts(session).patch(contract.id, { ende }),
  )
}

/** A new rent holds from the day of the increase that is named with it, else from the month that is still open. */
function rentsAfter(
  { rents, ...contract }: StoredContract,
  { terms, rent }: ContractDetails,
  openMonth: string,
): Rent[] {
  const [latest, before] = [rents.at(-1)!, rents.at(-2)]
  const { letzteErhoehung } = terms
  const raisedOn = letzteErhoehung !== contract.letzteErhoehung ? letzteErhoehung : null
  const [first, today] = [monthOf(terms.beginn), todayIso()]
  // On the day of its entry a change only corrects what was typed, and a rent to come is not brought forward.
  const isCorrection = latest.enteredOn === today || latest.from > monthOf(today)
  const isSame = rent.baseCents === latest.baseCents && rent.advanceCents === latest.advanceCents
  const isMoved = isSame && isCorrection && !!raisedOn && !!before && before.baseCents !== latest.baseCents
  if (isSame && !isMoved) return rents
  const since = monthOf(raisedOn ?? (isCorrection ? latest.from : openMonth))
  const from = since > first ? since : first
  const earlier = (isMoved ? rents.slice(0, -1) : rents).filter((one) => one.from < from)
  return [...earlier, { from, ...rent, enteredOn: today }]
}

/** Tells whether a name, however it is spelled, is the given one. */
export const isNamed = (name: string) => {
  const wanted = normalizeSearchText(name)
  return (other: string | null) => other !== null && normalizeSearchText(other) === wanted
}

export const isFree = (firm: Firm, unitId: string) =>
  contractsOfUnit(firm, unitId).every(({ isOver }) => isOver)

/** Writes into the house's list of flats who lives there, and gives the flat's id. */
function settle(session: Session, { terms, dwelling }: ContractDetails, contract?: StoredContract): string {
  const { objekt, einheit, mieter, beginn, ende } = terms
  const rows = units(session)
  const [isHouse, isFlat, isTenant] = [isNamed(objekt), isNamed(einheit), isNamed(mieter)]
  const house = rows.list((unit) => isHouse(unit.objekt))
  const flat = house.filter((unit) => isFlat(unit.einheit))
  const known =
    rows.get(contract?.unitId) ??
    flat.find((unit) => isTenant(unit.mieter) && isFree(session, unit.id)) ??
    flat.find((unit) => !unit.mieter)
  // Written another way than the rest of its house, the flat would stand alone, and bear none of the house's costs.
  const isOther = ({ id }: HvUnit) => id !== contract?.unitId
  const tenancy = {
    objekt: house.find(isOther)?.objekt ?? objekt,
    einheit: flat.find(isOther)?.einheit ?? einheit,
    ...{ mieter, einzug: beginn, auszug: ende },
  }
  const said = Object.fromEntries(Object.entries(dwelling).filter(([, value]) => value !== null))
  // The next tenant's letters would go to the former one; a corrected name alone makes no other tenant.
  const isNext = !!known?.mieter && !isTenant(known.mieter) && known.einzug !== beginn
  if (known)
    return rows.patch(known.id, { ...tenancy, ...(isNext && { email: null, personen: null }), ...said }).id
  // The flat keeps its size when it changes hands.
  const { flaeche = null, mea = null } = flat.at(-1) ?? {}
  return rows.add({ ...tenancy, ...dwelling, flaeche: dwelling.flaeche ?? flaeche, mea }).id
}
