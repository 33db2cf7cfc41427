/*
 * Derives a contract's deadlines from its terms and keeps those that were adopted in step with the
 * calendar. allDeadlines computes them afresh each time; proposeDeadlines leaves out past and
 * adopted ones, and adoptDeadlines writes the chosen ones into the calendar. The adopted table
 * links a proposal's key to its calendar entry, and moveDeadlines uses that link when the end of a
 * tenancy changes.
 */
import { addDays, addMonths, formatEur, formatIsoDate, todayIso, toEuros } from '@vandrel/shared'
import type { ContractDeadline } from '@vandrel/shared/wire/rental'
import { everybody, firmTable, together, type Session } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import { currentRent, unchangedSince, type StoredContract } from './contracts'

/** Which deadline stands in the calendar for a proposal. */
const adopted = firmTable<{ id: string; deadlineId: string }>('rentalDeadlines', { visibleTo: everybody })

/**
 * The date is part of the key, as in “c1/mietende/2025-06-30”, so the same kind of deadline on
 * another day counts as a new proposal.
 */
const keyOf = ({ id }: StoredContract, { key, dueDate }: Pick<ContractDeadline, 'key' | 'dueDate'>) =>
  `${id}/${key}/${dueDate}`

/** What is to come, and not in the calendar yet. */
export function proposeDeadlines(session: Session, contract: StoredContract): ContractDeadline[] {
  // The link alone isn't enough: if the deadline itself is gone from the calendar, it is proposed
  // again.
  const isKnown = (due: ContractDeadline) =>
    deadlines(session).get(adopted(session).get(keyOf(contract, due))?.deadlineId)
  return allDeadlines(contract)
    .filter((due) => due.dueDate >= todayIso() && !isKnown(due))
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
}

/**
 * Past dates are included, because moveDeadlines must also find an end that now lies behind today;
 * proposeDeadlines filters them out.
 */
function allDeadlines(contract: StoredContract): ContractDeadline[] {
  const { einheit, mieter, beginn, ende, mietart, depositCents } = contract
  const home = `${einheit}, ${mieter}`
  const { advanceCents } = currentRent(contract)
  const year = Number(todayIso().slice(0, 4))
  const since = unchangedSince(contract)
  // A condition that fails leaves false in the list, removed at the end. For an end on 2025-06-15
  // the handover is due on 2025-06-01 and the deposit on 2025-12-15. The mietart 'staffel' gets no
  // deadline for a rent increase.
  const due: (ContractDeadline | false)[] = [
    advanceCents > 0 &&
      beginn < `${year}-01-01` && {
        key: 'nebenkosten',
        title: `Nebenkosten ${year - 1} abrechnen: ${home}`,
        dueDate: `${year}-12-31`,
        note: 'Danach gibt es keine Nachzahlung mehr (§ 556 Abs. 3 BGB).',
      },
    mietart === 'fest' && {
      key: 'mieterhoehung',
      title: `Miete prüfen: ${home}`,
      dueDate: addMonths(since, 12),
      note: `Die Miete ist seit ${formatIsoDate(since)} gleich. Ab jetzt darf eine Erhöhung ankommen (§ 558 BGB).`,
    },
    mietart === 'index' && {
      key: 'indexmiete',
      title: `Indexmiete anpassen: ${home}`,
      dueDate: addMonths(since, 12),
      note: 'Nach einem Jahr darf die Miete dem Index folgen (§ 557b BGB).',
    },
    !!ende && {
      key: 'uebergabe',
      title: `Übergabe vereinbaren: ${home}`,
      dueDate: addDays(ende, -14),
      note: `Das Mietverhältnis endet am ${formatIsoDate(ende)}. Denk an Zählerstände und Schlüssel.`,
    },
    !!ende && {
      key: 'mietende',
      title: `Mietende: ${home}`,
      dueDate: ende,
      note: 'Letzter Tag des Mietverhältnisses.',
    },
    !!ende &&
      !!depositCents && {
        key: 'kaution',
        title: `Kaution abrechnen: ${home}`,
        dueDate: addMonths(ende, 6),
        note: `${formatEur(toEuros(depositCents))}. Meist gelten bis zu sechs Monate als angemessen.`,
      },
  ]
  return due.filter((one) => one !== false)
}

/** When the end of a tenancy moves, what stands in the calendar for it moves along, or goes. */
export function moveDeadlines(session: Session, contract: StoredContract) {
  const proposed = allDeadlines(contract)
  // Of the deadlines above, these three are the ones computed from ende.
  for (const key of ['uebergabe', 'mietende', 'kaution']) {
    const now = proposed.find((due) => due.key === key)
    // Stale is a link of this contract and kind with another date than now, or any such link once
    // the deadline no longer applies.
    const isStale = ({ id }: { id: string }) =>
      id.startsWith(`${contract.id}/${key}/`) && (!now || id !== keyOf(contract, now))
    for (const { id, deadlineId } of adopted(session).list(isStale)) {
      // What is done or no longer in the calendar stays untouched, along with its link.
      if (deadlines(session).get(deadlineId)?.status !== 'open') continue
      // The old link has to go because its key holds the old date. Without a new one under the new
      // date, the moved deadline would be proposed a second time.
      adopted(session).remove(id)
      if (!now) deadlines(session).remove(deadlineId)
      else {
        const { title, dueDate, note } = now
        // The entry is changed in place, so the new link can point to the same deadlineId.
        deadlines(session).patch(deadlineId, { title, dueDate, note })
        adopted(session).put({ id: keyOf(contract, now), deadlineId })
      }
    }
  }
}

/** Puts the chosen ones into the calendar, and says how many were new. */
export const adoptDeadlines = (session: Session, contract: StoredContract, keys: string[]) =>
  together(session, () => {
    // Choosing from fresh proposals drops keys that are unknown, past or already adopted, so
    // sending the same choice twice adds nothing the second time.
    const chosen = proposeDeadlines(session, contract).filter(({ key }) => keys.includes(key))
    for (const due of chosen) {
      const { id: deadlineId } = deadlines(session).add({
        ...{ title: due.title, dueDate: due.dueDate, note: due.note },
        ...{ documentId: null, caseId: null, ownerId: session.account.id, amount: null },
        kind: 'reminder',
        status: 'open',
      })
      adopted(session).put({ id: keyOf(contract, due), deadlineId })
    }
    return chosen.length
  })
