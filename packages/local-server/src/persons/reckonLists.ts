/*
 * Reckons the lists that span many records: what runs out, which records may be deleted, what
 * families owe and which papers an inspection would find. All of it is derived from entries,
 * persons and documents at the time of the call; nothing is stored. The lists build on one
 * another: dunningDraft takes its sum from familyBalances, and evidenceChecklist adds the overdue
 * proofs from expiringEntries to what evidenceOf finds.
 */
import { addDays, daysBetween, formatEur, normalizeSearchText, todayIso } from '@vandrel/shared'
import type {
  DunningDraft,
  EvidenceChecklist,
  ExpiringEntry,
  FamilyBalance,
  RetentionDueRecord,
} from '@vandrel/shared/wire/persons'
import { wholeFirm, type Firm, type Session } from '../core/session'
import { counts, documentsOf, type StoredDocument } from '../documents/documents'
import { notFound } from '../http/refusal'
import { retentionOf } from './describeRecord'
import { byName, childrenOf, entriesOf, persons, recordEntries, type StoredEntry } from './records'

/**
 * Other entries may have an end as well, such as absences, but nobody has to renew them.
 */
const RENEWED_KINDS = ['verordnung', 'nachweis']

/** Proofs of a known kind may have any title; all others are told apart by it. */
const subjectOf = ({ kind, title, data: { art } }: StoredEntry) =>
  kind === 'nachweis' && art !== 'sonstiges' ? art : title

/** A proof or prescription that a newer one has replaced is no longer missed. */
export const isRenewed = (entry: StoredEntry, others: readonly StoredEntry[]) =>
  RENEWED_KINDS.includes(entry.kind) &&
  others.some(
    (other) =>
      other.kind === entry.kind &&
      subjectOf(other) === subjectOf(entry) &&
      (other.validUntil ?? '9999') > entry.validUntil!,
  )

/** What runs out within so many days or has run out, the most urgent first. */
export function expiringEntries(firm: Firm, days: number): ExpiringEntry[] {
  const today = todayIso()
  const last = addDays(today, days)
  // Entries without an end are dropped here, which the `validUntil!` in isRenewed and below relies
  // on. There is no lower limit, so what ran out long ago stays listed until it is replaced.
  return recordEntries(firm)
    .list(({ kind, validUntil }) => RENEWED_KINDS.includes(kind) && validUntil !== null && validUntil <= last)
    .flatMap((entry) => {
      const person = persons(firm).get(entry.recordId)
      // Only entries of the same person can replace one another. A newer one must end later; one
      // without an end counts as '9999' and so outlasts any date.
      if (!person || isRenewed(entry, entriesOf(firm, person))) return []
      const { id, title, validUntil } = entry
      return {
        entry: { id, title, validUntil: validUntil! },
        akteId: person.id,
        akteName: person.name,
        daysLeft: daysBetween(today, validUntil!),
      }
    })
    .sort((a, b) => a.daysLeft - b.daysLeft)
}

/**
 * Strictly before today: a record kept until 2034-12-31 appears from 2035-01-01 on. Each call
 * reckons the end anew, so a later entry takes a person off the list again.
 */
export const recordsToDelete = (firm: Firm): RetentionDueRecord[] =>
  persons(firm)
    .sorted(byName)
    .map((person) => ({ ...person, retentionUntil: retentionOf(firm, person).until }))
    .filter(({ retentionUntil }) => retentionUntil < todayIso())
    .map(({ id, name, pseudonym, retentionUntil }) => ({ id, name, pseudonym, retentionUntil }))

export function familyBalances(firm: Firm): FamilyBalance[] {
  // Sums are kept in whole cents, since adding fractions of euros would leave tiny remainders and
  // a settled account might not come out at 0.
  const families = new Map<string, { names: string[]; cents: number }>()
  for (const child of childrenOf(firm)) {
    const payments = entriesOf(firm, child).filter(({ kind }) => kind === 'zahlung')
    // Children without payments don't appear, nor does a family of which none has any.
    if (payments.length === 0) continue
    // 'soll' is what is owed and adds up; any other status is deducted. 120 € owed and 50 € paid
    // give 12000 - 5000 = 7000 cents, so 70 € are open. A negative sum means that more was paid
    // than owed.
    const cents = payments.reduce(
      (sum, { amount, status }) => sum + Math.round((amount ?? 0) * 100) * (status === 'soll' ? 1 : -1),
      0,
    )
    // Brothers and sisters are joined by the exact family name, which addPerson adapts to the
    // spelling already in use.
    const name = child.family ?? child.name // without a family, a child stands for itself
    const family = families.get(name) ?? { names: [], cents: 0 }
    families.set(name, { names: [...family.names, child.name], cents: family.cents + cents })
  }
  return [...families]
    .map(([family, { names, cents }]) => ({
      family,
      children: names.map((name) => ({ name })),
      open: cents / 100,
    }))
    .sort((a, b) => a.family.localeCompare(b.family, 'de'))
}

export function dunningDraft(firm: Firm, family: string): DunningDraft {
  const found = familyBalances(firm).find((one) => one.family === family)
  // An unknown family and one that owes nothing, or has paid too much, get the same refusal, so no
  // reminder over 0 € or less can be drafted.
  if (!found || found.open <= 0) throw notFound('Für diese Familie ist nichts offen.')
  const names = found.children.map(({ name }) => name).join(', ')
  return {
    subject: `Erinnerung: ${formatEur(found.open)} sind noch offen`,
    text: [
      'Guten Tag,',
      `für ${names} sind noch ${formatEur(found.open)} offen. Bitte überweisen Sie den Betrag in den nächsten 14 Tagen. Falls Sie schon gezahlt haben, ist diese Erinnerung hinfällig.`,
      'Wenn es gerade schwierig ist, sprechen Sie uns bitte an.',
      `Freundliche Grüße\n${firm.tenant.name}`,
    ].join('\n\n'),
  }
}

/** What an inspection of a care service asks for, and words by which its papers are found. */
const EVIDENCE: [key: string, label: string, words: RegExp][] = [
  ['konzept', 'Pflegekonzept und Leitbild', /pflegekonzept|leitbild/],
  ['verantwortung', 'Verantwortliche Pflegefachkraft benannt', /pflegefachkraft|pflegedienstleitung/],
  ['dienstplan', 'Dienst- und Tourenpläne', /dienstplan|tourenplan|einsatzplan/],
  ['fortbildung', 'Fortbildungsplan und Teilnahmen', /fortbildung|schulung/],
  ['hygiene', 'Hygieneplan', /hygiene/],
  ['visiten', 'Pflegevisiten', /pflegevisite/],
  ['vertraege', 'Pflegeverträge', /pflegevertrag/],
  ['beschwerden', 'Umgang mit Beschwerden', /beschwerde/],
  ['notfall', 'Notfallplan und Erste Hilfe', /notfall|erste hilfe/],
]

/**
 * One paper can serve several points: "Schulung Hygiene" counts for both training and hygiene.
 * Whatever has no match stays in the list with no documents.
 */
export const evidenceOf = (session: Session) =>
  EVIDENCE.map(([key, label, words]) => ({
    key,
    label,
    documents: documentsOf(session).filter((document) => counts(document) && words.test(wordsOf(document))),
  }))

/**
 * The patterns in EVIDENCE are in lower case and have no `i` flag, so they depend on the
 * normalized text. Tags count like words of the title.
 */
const wordsOf = ({ title, tags }: StoredDocument) => normalizeSearchText([title, ...tags].join(' '))

export function evidenceChecklist(session: Session): EvidenceChecklist {
  const items = evidenceOf(session).map(({ key, label, documents }) => ({
    key,
    label,
    ok: documents.length > 0,
    documents: documents.length,
  }))
  const firm = wholeFirm(session) // how many are missing names nobody
  // The ids of colleagues, by which their proofs are told from the entries of patients and
  // children.
  const staff = new Set(
    persons(firm)
      .where('kind', 'personal')
      .map(({ id }) => id),
  )
  // -1 sets the limit to yesterday: a proof that ends today is still valid and isn't counted as
  // overdue.
  return {
    items,
    complete: items.filter(({ ok }) => ok).length,
    personalOverdue: expiringEntries(firm, -1).filter(({ akteId }) => staff.has(akteId)).length,
  }
}
