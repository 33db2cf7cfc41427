/*
 * Turns a stored person into what clients get to see: a short summary for lists, or the full
 * record with its entries, their papers and the date until which it must be kept. describeRecord
 * builds on summarize and retentionOf, and all three read the person's entries afresh, so nothing
 * here is stored or can go stale. retentionOf also serves the history text and the list of records
 * to delete.
 */
import { RECORD_KINDS, todayIso } from '@vandrel/shared'
import type { PersonRecord, PersonRecordSummary } from '@vandrel/shared/wire/persons'
import type { Firm, Session } from '../core/session'
import { documents } from '../documents/documents'
import { parentPathOf } from './parentLinks'
import { entriesOf, type StoredEntry, type StoredPerson } from './records'

/**
 * Looked up by the `retention` that RECORD_KINDS gives for a kind of person, so several kinds can
 * share one period.
 */
const RETENTION = {
  patientenakte: { years: 10, basis: '10 Jahre nach Abschluss der Behandlung (§ 630f BGB)' },
  schuelerakte: { years: 10, basis: '10 Jahre nach dem letzten Eintrag (Vorgabe des Landes prüfen)' },
  lohn: { years: 6, basis: '6 Jahre zum Jahresende (§ 41 EStG)' },
}

/** Reckoned from the last thing that was written down about the person. */
export function retentionOf(firm: Firm, person: StoredPerson) {
  const { years, basis } = RETENTION[RECORD_KINDS[person.kind].retention]
  // An entry counts with its end as well as its day: a proof that is valid until next year
  // prolongs the retention to match.
  const days = entriesOf(firm, person).flatMap(({ date, validUntil }) => [date, validUntil ?? date])
  // The day of creation keeps the list from being empty for a record without entries. ISO days
  // sort as plain text, so the last one is the latest.
  const last = [todayIso(new Date(person.createdAt)), ...days].sort().at(-1)!
  // Runs to the end of the year: a last day of 2024-03-05 with 10 years gives 2034-12-31.
  return { basis, until: `${Number(last.slice(0, 4)) + years}-12-31` }
}

/**
 * The fields are picked by name, so guardians, checklist and family stay out of lists.
 */
export function summarize(firm: Firm, person: StoredPerson): PersonRecordSummary {
  const { id, kind, name, pseudonym, birthDate, group } = person
  return { id, kind, name, pseudonym, birthDate, group, entries: entriesOf(firm, person).length }
}

/**
 * Entries of the same day are ordered by when they were written down.
 */
const newestFirst = (a: StoredEntry, b: StoredEntry) =>
  b.date.localeCompare(a.date) || b.createdAt.localeCompare(a.createdAt)

export function describeRecord(session: Session, person: StoredPerson): PersonRecord {
  // The full record carries the entries themselves as `items`, so the summary's count is taken
  // out.
  const { entries: _count, ...summary } = summarize(session, person)
  const { basis, until } = retentionOf(session, person)
  const isChild = person.kind === 'kind'
  return {
    ...summary,
    retentionBasis: basis,
    retentionUntil: until,
    ...(isChild && { checklist: person.checklist, guardians: person.guardians }),
    parentLink: isChild ? parentPathOf(session, person) : null,
    items: entriesOf(session, person)
      .toSorted(newestFirst)
      .map(({ id, kind, date, title, note, validUntil, amount, status, documentId }) => {
        // If no paper is found, id and title both become null, and the client gets no id that
        // leads nowhere.
        const document = documents(session).get(documentId)
        const filed = { documentId: document?.id ?? null, documentTitle: document?.title ?? null }
        return { id, kind, date, title, note, validUntil, amount, status, ...filed }
      }),
  }
}
