import { addDays, formatIsoDate, GERMAN_MONTHS, normalizeSearchText, toEuros } from '@vandrel/shared'
import type { RentSuggestion } from '@vandrel/shared/wire/rental'
import type { Booking } from '../bank/bookings'
import { unspentBookings } from '../bank/matching'
import { isSameParty, returnedOn } from '../bank/returnedMoney'
import { payments } from '../billing/payments'
import { everybody, firmTable, together, type Session } from '../core/session'
import { isNamed, monthOf, type StoredContract } from './contracts'
import { accountOf, bookRent, contractsToPay, knownSince, monthAfter, owedIn, paidIn } from './rentAccount'

/** Below it, a booking and a tenancy have too little in common. */
const LEAST_CONFIDENCE = 0.6
/** From 0.8 on a proposal arrives ticked. */
const UNSURE = 0.7
const SURE = 0.98
/** Standing orders that run this close to the end of a month pay the next one. */
const EARLY_DAYS = 7
/** Whoever was reminded writes “Nachzahlung Miete Februar”; any other “Nachzahlung” is for a year's running costs. */
const OTHER_PURPOSES =
  /kaution|(neben|betriebs)kostenabrechnung|nachzahlung\W+(neben|betriebs|heiz)kosten|^(?!.*miet(en?\b|nach|r)).*nachzahlung/i

/** A booking with the tenancy and month that it most likely pays, kept until somebody decides. */
interface Proposal {
  /** Names the booking and the tenancy. */
  id: string
  bookingId: string
  contractId: string
  month: string
  confidence: number
  reasons: string[]
  isRejected: boolean
}

const proposals = firmTable<Proposal>('rentProposals', {
  missing: 'Diesen Vorschlag gibt es nicht mehr.',
  visibleTo: everybody,
})

/** Each booking with its likeliest tenancy, the earliest first, so that each fills the month that it was meant for. */
function findRents(session: Session): Proposal[] {
  const contracts = contractsToPay(session)
  const filled = new Map<string, number>()
  // Also of the hidden ones: at the bank, a rent looks like a booking whose bill is missing.
  return unspentBookings(session)
    .filter((booking) => !returnedOn(session, booking))
    .toSorted((a, b) => a.day.localeCompare(b.day))
    .flatMap((booking) => {
      const [likeliest, rival] = contracts
        .flatMap((contract) => compare(contract, booking, contracts) ?? [])
        .filter(({ id }) => !proposals(session).get(id)?.isRejected)
        .sort(
          (a, b) => b.score - a.score || namedWords(b.contract, booking) - namedWords(a.contract, booking),
        )
      if (!likeliest) return []
      const { contract, score, ...match } = likeliest
      // Of a flat and a garage with the same tenant, somebody has to look which one is paid.
      const confidence = Math.min(score, rival?.score === score ? UNSURE : SURE)
      const keyOf = (month: string) => `${contract.id}/${month}`
      const isOpen = (month: string) =>
        paidIn(session, contract, month) + (filled.get(keyOf(month)) ?? 0) < owedIn(contract, month)
      const month = monthPaidBy(contract, booking, isOpen)
      filled.set(keyOf(month), (filled.get(keyOf(month)) ?? 0) + booking.cents)
      return {
        ...match,
        confidence,
        month,
        bookingId: booking.id,
        contractId: contract.id,
        isRejected: false,
      }
    })
}

/** Of two tenants called Peter, “KdU Klein Peter” means the one whose other name is there, too. */
function namedWords({ mieter }: StoredContract, { name, purpose }: Booking): number {
  const said = normalizeSearchText(`${name} ${purpose}`).split(' ')
  return normalizeSearchText(mieter)
    .split(' ')
    .filter((word) => said.includes(word)).length
}

/** A garage often has a contract of its own, and is paid along with the flat. A namesake pays from another account. */
function contractsOfTenant(
  contracts: readonly StoredContract[],
  { objekt, mieter, mieterIban }: StoredContract,
) {
  const [isHouse, isTenant] = [isNamed(objekt), isNamed(mieter)]
  const isPayer = (iban: string | null) => !iban || !mieterIban || iban === mieterIban
  return contracts.filter((one) => isHouse(one.objekt) && isTenant(one.mieter) && isPayer(one.mieterIban))
}

const owedInAll = (contracts: readonly StoredContract[], month: string) =>
  contracts.reduce((sum, one) => sum + owedIn(one, month), 0)

function compare(contract: StoredContract, booking: Booking, contracts: readonly StoredContract[]) {
  const { beginn, ende, mieter, mieterIban } = contract
  const { cents, day, name, iban, purpose } = booking
  const isInTime = addDays(day, 31) >= beginn && (!ende || day <= addDays(ende, 92))
  if (booking.currency || cents <= 0 || !isInTime || OTHER_PURPOSES.test(purpose)) return null
  const isTenant = isSameParty(name, mieter)
  // Relatives pay for a tenant, or the job centre, which calls it “KdU”: whoever it paid for would be reminded.
  const isForTenant = !isTenant && isSameParty(purpose, mieter)
  const isRent = /miet(?:en?|zahlung)?\b|\bkdu\b/i.test(purpose)
  const paidAlong = isTenant ? contractsOfTenant(contracts, contract) : []
  const isOwedIn = (month: string) =>
    cents === owedIn(contract, month) || cents === owedInAll(paidAlong, month)
  const signs = [
    !!mieterIban && mieterIban === iban && ([0.6, 'IBAN stimmt'] as const),
    isTenant && ([0.35, 'Name stimmt'] as const),
    isForTenant && ([0.3, 'Name im Zweck'] as const),
    [day, addDays(day, EARLY_DAYS)].some((one) => isOwedIn(monthOf(one))) &&
      ([0.35, 'Betrag stimmt'] as const),
    isRent && ([0.1, 'Miete im Zweck'] as const),
  ].filter((sign) => sign !== false)
  // Rounded, or three signs that make 0.8 would fall short of it.
  const score = Math.round(signs.reduce((sum, [weight]) => sum + weight, 0) * 100) / 100
  // Who was late pays two rents at once, or the rest along: passed over, they would be reminded of it.
  if (score < LEAST_CONFIDENCE && !((isTenant || isForTenant) && isRent)) return null
  const reasons = signs.map(([, label]) => label)
  return { id: `${booking.id}~${contract.id}`, contract, score, reasons }
}

/**
 * The month that the purpose names. Else a whole rent pays that of the booking, the one after it or the oldest, and a
 * part the oldest before all (§ 366 Abs. 2 BGB), if it is open.
 */
function monthPaidBy(
  contract: StoredContract,
  { cents, day, purpose }: Booking,
  isOpen: (month: string) => boolean,
) {
  const [first, since, booked] = [monthOf(contract.beginn), knownSince(contract), monthOf(day)]
  const named = monthNamed(purpose, day)
  // "Miete laut Vertrag vom 01.04.2022" names no month that is paid today.
  const isMeant = (month: string) =>
    month >= first &&
    month <= monthAfter(booked, 12) &&
    (month >= since || month >= monthAfter(booked, -1)) &&
    isOpen(month)
  if (named && isMeant(named)) return named
  const usual = monthOf(addDays(day, EARLY_DAYS))
  const dueThen = usual > first ? usual : first
  const earlier = [3, 2, 1].map((months) => monthAfter(dueThen, -months))
  const isOwed = (month: string) => month >= since && isOpen(month)
  const usually = [booked, dueThen]
  const isPart = usually.every((month) => cents < owedIn(contract, month))
  return (isPart ? [...earlier, ...usually] : [...usually, ...earlier]).find(isOwed) ?? dueThen
}

/** "Miete Dezember", "Miete 12/2026" */
function monthNamed(purpose: string, day: string): string | null {
  const [, digits, year] = /(?<!\d)(0?[1-9]|1[0-2])[./](20\d\d)(?!\d)/.exec(purpose) ?? []
  if (digits && year) return `${year}-${digits.padStart(2, '0')}`
  const words = normalizeSearchText(purpose).split(/[^\p{L}]+/u)
  const number = GERMAN_MONTHS.findIndex((name) => words.includes(normalizeSearchText(name))) + 1
  if (number === 0) return null
  // Without its year, it is the one next to the booking.
  const nearby = Array.from({ length: 12 }, (_, step) => monthAfter(monthOf(day), step - 8))
  return nearby.find((month) => Number(month.slice(5)) === number) ?? null
}

/** Looks through the bookings, and says how many look like a rent and were not proposed before. */
export const proposeRents = (session: Session): number =>
  together(session, () => {
    const found = findRents(session)
    const fresh = found.filter(({ id }) => !proposals(session).get(id))
    // What was proposed before a contract was made or changed would hide the likelier tenancy.
    for (const { id } of proposals(session).list(({ isRejected }) => !isRejected))
      proposals(session).remove(id)
    for (const match of found) proposals(session).put(match)
    return fresh.length
  })

/** Those on which nobody has decided yet; the latest booking first. */
function openProposals(session: Session) {
  const contracts = new Map(contractsToPay(session).map((contract) => [contract.id, contract]))
  const byBooking = new Map(
    proposals(session)
      .list(({ isRejected, contractId }) => !isRejected && contracts.has(contractId))
      .map((proposal) => [proposal.bookingId, proposal]),
  )
  return unspentBookings(session).flatMap((booking) => {
    const proposal = byBooking.get(booking.id)
    if (!proposal) return []
    const contract = contracts.get(proposal.contractId)!
    return { ...proposal, ...doubtIfPaid(session, contract, proposal, booking), booking, contract }
  })
}

/** Somebody may have entered the rent by hand, before its booking was found or since. */
function doubtIfPaid(
  session: Session,
  contract: StoredContract,
  { month, confidence, reasons }: Proposal,
  { cents, day }: Booking,
) {
  const paid = paidIn(session, contract, month)
  const entered = payments(session)
    .where('contractId', contract.id)
    .reduce((sum, one) => sum + (!one.bookingId && one.month === monthOf(day) ? one.cents : 0), 0)
  if (entered < cents && (paid === 0 || paid < owedIn(contract, month))) return null
  return {
    confidence: Math.min(confidence, UNSURE),
    reasons: [...reasons, 'aber vielleicht ist diese Miete schon eingetragen'],
  }
}

export const rentSuggestions = (session: Session): RentSuggestion[] =>
  openProposals(session).map(({ id, month, confidence, reasons, booking, contract }) => ({
    id,
    mieter: contract.mieter,
    einheit: contract.einheit,
    objekt: contract.objekt,
    month,
    quelle: `${booking.account ? `Konto …${booking.account.slice(-4)}` : 'Kontoauszug'}, ${formatIsoDate(booking.day)}`,
    ...(booking.name && { zahler: booking.name }),
    ...(booking.purpose && { zweck: booking.purpose }),
    reasons,
    confidence,
    amount: toEuros(booking.cents),
  }))

/** Books the rents that are still proposed; what somebody else has booked meanwhile is left out. */
export const confirmRents = (session: Session, ids: string[]): number =>
  together(session, () => {
    const chosen = openProposals(session).filter(({ id }) => ids.includes(id))
    for (const { booking, contract, month } of chosen) {
      for (const part of spread(session, contract, month, booking.cents))
        bookRent(session, part.contract, part.month, part.cents, booking.id)
    }
    return chosen.length
  })

/**
 * More than a month's rent pays what else the tenant owes in the house: first for the same contract, or for the same month
 * where the sum is that of all contracts. What is left stays with the first.
 */
function spread(session: Session, contract: StoredContract, month: string, cents: number) {
  const contracts = contractsOfTenant(contractsToPay(session), contract)
  const isForAll = cents === owedInAll(contracts, month)
  const isNext = (row: { month: string; contract: StoredContract }) =>
    isForAll ? row.month === month : row.contract.id === contract.id
  const open = contracts
    .flatMap((one) => accountOf(session, one).months.map((row) => ({ ...row, contract: one })))
    .filter((row) => row.offenCents > 0 && (row.month !== month || row.contract.id !== contract.id))
    .sort((a, b) => Number(isNext(b)) - Number(isNext(a)))
  const owed = Math.max(0, owedIn(contract, month) - paidIn(session, contract, month))
  let left = Math.max(0, cents - owed)
  const others = open.map((row) => {
    const part = Math.min(left, row.offenCents)
    left -= part
    return { contract: row.contract, month: row.month, cents: part }
  })
  const elsewhere = others.reduce((sum, part) => sum + part.cents, 0)
  return [{ contract, month, cents: cents - elsewhere }, ...others].filter((part) => part.cents > 0)
}

export const rejectRent = (session: Session, id: string) => proposals(session).patch(id, { isRejected: true })
