import { formatEur, isPaid, placeKey, tagsWithPaid, toCents, toEuros } from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import type { FolderField } from '@vandrel/shared/wire/folders'
import { bookPaidBill } from '../bank/paidByHand'
import { forgetPayments, isBooked, openCentsOf, payments, type Payment } from '../billing/payments'
import { caseLabel, cases, fileNumberOf, type StoredCase } from '../cases/cases'
import { wholeFirm, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import {
  deriveCopies,
  deriveDeadlines,
  leadsToDeadline,
  owedCentsOf,
  settleDebt,
  withdrawDeadline,
} from '../deadlines/deadlines'
import { invoicesOf, remindersOf } from '../deadlines/sameDebt'
import { copiesOf } from '../documents/copies'
import { saveFact, saveFacts } from '../documents/corrections'
import {
  changeDocument,
  documents,
  numberOf,
  textOf,
  type DocumentEvent,
  type StoredDocument,
} from '../documents/documents'
import {
  activeFact,
  billedAmount,
  leadingFacts,
  readFieldFor,
  typedFact,
  wordPattern,
} from '../documents/facts'
import { newField } from '../folders/fieldRoutes'
import { findValue, readFieldValue, sourcesOf } from '../folders/fieldValues'
import { folders, foldersOf, lineageOf, type StoredFolder } from '../folders/folders'
import { intoProject } from '../folders/outOfSight'
import { invalid } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { sessionsIn } from '../people/colleagues'
import { costColumns } from '../rental/housePapers'
import { renewReview } from '../tasks/reviews'

/** The built-in columns that can be edited, under the keys by which they are saved. */
const BUILT_IN_FIELDS = [
  newField({ key: 'paid', label: 'Bezahlt', type: 'checkbox', sourceKey: '@paid', order: 0 }),
  newField({ key: 'project', label: 'Projekt', type: 'link', sourceKey: '@case', order: 1 }),
]

/** The columns of its folder, and those that it needs wherever it lies. */
export function columnsOf(session: Session, document: StoredDocument): FolderField[] {
  const own = folders(session).get(document.folderId)?.fields ?? []
  const isMissing = ({ key }: FolderField) => own.every((field) => field.key !== key)
  return [...own, ...costColumns(session, document).filter(isMissing)]
}

/** A row also shows in the tables of the folders above its own and of smart folders, with their columns. */
export function editableField(session: Session, document: StoredDocument, key: string): FolderField {
  const own = folders(session).get(document.folderId)
  const smart = foldersOf(session).filter(({ kind }) => kind === 'smart')
  const fields = [...(own ? lineageOf(session, own) : []), ...smart].flatMap((folder) => folder.fields)
  const field = [...BUILT_IN_FIELDS, ...fields, ...columnsOf(session, document)].find(
    (one) => one.key === key,
  )
  if (!field || field.readOnly) throw invalid(key, 'Dieses Feld lässt sich nicht ändern.')
  return field
}

/** Writes a value to where the column reads it from, so that table, facts and deadlines tell the same. */
export function saveField(session: Session, document: StoredDocument, field: FolderField, given: unknown) {
  const value = readFieldValue(field, given)
  const sources = sourcesOf(field)
  if (sources.includes('@paid'))
    return value === true ? savePaid(session, document, true) : takeBackPaid(session, document)
  if (sources.includes('@case')) return saveProject(session, document, value === null ? null : String(value))

  const { [field.key]: _typedBefore, ...others } = document.fieldValues
  const leading = leadingFacts(document.facts)
  const factId =
    findValue(session, { ...document, fieldValues: others }, field).factId ??
    sources.map((key) => key.startsWith('@') && leading[key]?.id).find(Boolean)
  const fact = document.facts.find(({ id }) => id === factId)
  const typed = typeof value === 'number' ? germanNumber(value) : value
  const event: DocumentEvent = ['document.fields', `${field.label} geändert`]
  const keep = (facts: Fact[]) => {
    documents(session).patch(document.id, { fieldValues: others })
    return saveFacts(session, document.id, facts, event)
  }

  if (typeof typed === 'string' && fact) {
    documents(session).patch(document.id, { fieldValues: others })
    return followTypedSum(session, document, saveFact(session, document.id, fact.id, typed))
  }
  const unread = fact ? undefined : readFieldFor(document.docType, sources)
  if (typeof typed === 'string' && unread)
    return markLikeCopy(session, keep([...document.facts, typedFact(unread, typed)]))

  // Clearing hides what stands on the paper, but takes back what was only typed, and a day that led to a deadline, with
  // all that followed from it.
  if (value === null && fact?.source === 'user' && fact.page === null) {
    withdrawDeadline(session, document, fact)
    return keep(document.facts.filter((one) => one !== fact))
  }
  if (value === null && fact && leadsToDeadline(fact))
    return keep(document.facts.map((one) => (one === fact ? { ...one, status: 'rejected' } : one)))
  return changeDocument(session, document.id, { fieldValues: { ...others, [field.key]: value } }, event)
}

/** At least two decimals and never three, which would read as a group of thousands. */
function germanNumber(value: number): string {
  const digits = Number.isInteger(Number((value * 100).toFixed(6))) ? 2 : 4
  return value.toFixed(digits).replace('.', ',')
}

export function savePaid(firm: Firm, document: StoredDocument, paid: boolean, paidWith?: string) {
  if (paid === isPaid(document)) return document
  const tags = tagsWithPaid(document.tags, paid)
  const after = changeDocument(firm, document.id, { tags, paidWith, paidSum: undefined }, [
    'document.paid',
    `Als ${paid ? 'bezahlt' : 'unbezahlt'} markiert`,
  ])
  followPaidMark(firm, after)
  return after
}

/**
 * Where no booking settled the bill, the parts that somebody gave to it are free again: there's no other way back. Whoever
 * only mended a slip hears of it, and those who can't assign bookings free none.
 */
function takeBackPaid(session: Session, document: StoredDocument) {
  const isGiven = ({ isPart, isChosen }: Payment) => !!isPart && !!isChosen
  const parts = payments(session).where('documentId', document.id).filter(isGiven)
  if (isAdminRole(session.role) && isPaid(document) && !isBooked(session, document) && parts.length > 0) {
    forgetPayments(session, document, isGiven)
    const sums = parts.map(({ cents }) => formatEur(toEuros(cents))).join(' und ')
    changeDocument(session, document.id, {}, ['document.partPaid', `Teilzahlung von ${sums} zurückgenommen`])
    notify(session, session.account.id, {
      kind: 'info',
      title: 'Eine Teilzahlung ist wieder frei',
      body: `${sums} von „${document.title}“. Ordne sie unter „Bank & Zahlungen“ neu zu.`,
      href: '/bank',
    })
  }
  return savePaid(session, document, false)
}

/** A bill that comes once more, or turns out to be the copy of another one, is paid when one of them is. */
export function markLikeCopy(scope: Firm, document: StoredDocument) {
  const firm = wholeFirm(scope)
  const papers = [document, ...copiesOf(firm, document)]
  const [paid, unpaid] = [papers.find(isPaid), papers.find((one) => !isPaid(one))]
  if (paid && unpaid) savePaid(firm, unpaid, true, paid.id) // and with it the others
  return documents(firm).require(document.id)
}

/** A bill that was missing, and comes after its reminder was paid. Some senders begin with the same numbers each year. */
export function markLikeReminder(firm: Firm, bill: StoredDocument) {
  const openCents = openCentsOf(firm, bill)
  const billedOn = bill.documentDate ?? ''
  const paid = remindersOf(firm, bill).find(
    (one) =>
      isPaid(one) &&
      billedOn <= (activeFact(one.facts, ['due_date'])?.valueDate ?? billedOn) &&
      openCents !== null &&
      openCents <= toCents(billedAmount(one) ?? 0),
  )
  return paid ? savePaid(firm, bill, true, paid.id) : bill
}

/**
 * Two bills were taken for one, until a number was put right that only one of them bears: the one that was only paid with
 * the other still asks.
 */
function partFromCopies(scope: Firm, before: StoredDocument, document: StoredDocument) {
  const firm = wholeFirm(scope)
  const number = wordPattern(numberOf(document))
  const others = copiesOf(firm, before).filter((other) => number && !number.test(textOf(firm, other)))
  const papers = [document, ...others]
  for (const bill of papers) {
    const wasPaidAsCopy = papers.some(({ id }) => id === bill.paidWith) && !isBooked(firm, bill)
    if (wasPaidAsCopy && !copiesOf(firm, bill).some(isPaid)) savePaid(firm, bill, false)
  }
  return documents(firm).require(document.id)
}

/** A corrected bill may ask for no more than what was paid in part, and for more again once a slip is mended. */
export function followTypedSum(firm: Firm, before: StoredDocument, corrected: StoredDocument) {
  const document = partFromCopies(firm, before, corrected)
  const openCents = openCentsOf(firm, document)
  if (document.docType !== 'rechnung' || openCents === null) return document
  if (document.paidWith === 'sum' && openCents > 0) return savePaid(firm, document, false)
  const [formerly, billed] = [billedAmount(before) ?? 0, billedAmount(document)!]
  const paid = payments(firm).where('documentId', document.id)
  // The bank paid what had been read. Whoever marks a bill by hand means all of it.
  const isBookedWhole = paid.some(({ isPart }) => !isPart)
  if (billed > paidSumOf(before) && isBookedWhole && isPaid(document)) return openRest(firm, before, document)
  return billed < formerly && paid.length > 0 && openCents <= 0
    ? savePaid(firm, document, true, 'sum')
    : markLikeCopy(firm, document)
}

/** Or its new version asks for more than was paid `before`: that was a part of it, and the rest is open. */
export function followCorrectedSum(firm: Firm, before: StoredDocument, document: StoredDocument) {
  const [formerly, billed] = [before, document].map(billedAmount)
  if (document.docType !== 'rechnung' || formerly == null || billed == null) return document
  const paidSum = paidSumOf(before)
  if (billed < formerly) {
    const noted = isPaid(document) ? documents(firm).patch(document.id, { paidSum }) : document
    return followTypedSum(firm, before, noted)
  }
  return billed <= paidSum || !isPaid(document) ? document : openRest(firm, before, document)
}

/** What a paid bill was paid with: a version in between may have asked for less, also one that was uploaded by a slip. */
const paidSumOf = (bill: StoredDocument) => Math.max(bill.paidSum ?? 0, billedAmount(bill) ?? 0)

function openRest(firm: Firm, before: StoredDocument, document: StoredDocument) {
  const lowered = toCents(paidSumOf(before)) - toCents(billedAmount(before) ?? 0)
  const unbooked = (openCentsOf(firm, before) ?? 0) + lowered // marked by hand, or a discount
  for (const { id } of payments(firm).where('documentId', document.id))
    payments(firm).patch(id, { isPart: true })
  if (unbooked > 0)
    payments(firm).add({ documentId: document.id, bookingId: null, cents: unbooked, isPart: true })
  return savePaid(firm, document, false)
}

/** Once the mark has been set or taken back. */
export function followPaidMark(firm: Firm, document: StoredDocument) {
  if (isPaid(document)) {
    bookPaidBill(firm, document)
    deriveCopies(firm, document)
  } else {
    forgetPayments(firm, document, ({ isPart }) => !isPart)
    deriveDeadlines(firm, document)
  }
  markReminders(firm, document)
  settleDebt(firm, document, isPaid(document))
  const all = wholeFirm(firm) // also a copy that the person doesn't see
  for (const copy of copiesOf(all, document)) savePaid(all, copy, isPaid(document), document.id)
  // A reminder that asks for all of its bill is paid, or open again, together with it. What the bank has paid stays paid,
  // and so does a bill that was marked for itself.
  const askedCents = toCents(billedAmount(document) ?? 0)
  for (const { id } of invoicesOf(firm, document)) {
    const invoice = documents(firm).get(id)
    const openCents = invoice && openCentsOf(firm, invoice)
    if (!openCents || openCents < 0 || openCents > askedCents) continue
    if (isPaid(document)) savePaid(firm, invoice, true, document.id)
    else if (invoice.paidWith === document.id) savePaid(firm, invoice, false)
  }
}

/** A reminder that asks for nothing any more is paid, and open again together with its bill. */
export function markReminders(scope: Firm, bill: StoredDocument) {
  const firm = wholeFirm(scope) // also one that the person doesn't see
  for (const reminder of remindersOf(firm, bill)) {
    const paid = isPaid(bill) && owedCentsOf(firm, reminder) === 0
    if (paid === isPaid(reminder) || (!paid && reminder.paidWith !== bill.id)) continue
    changeDocument(firm, reminder.id, { tags: tagsWithPaid(reminder.tags, paid), paidWith: bill.id }, [
      'document.paid',
      `Als ${paid ? 'bezahlt' : 'unbezahlt'} markiert`,
    ])
  }
}

function saveProject(session: Session, document: StoredDocument, name: string | null) {
  if (name === null) {
    // The name on the paper would go on standing there.
    const facts = document.facts.map((fact) =>
      fact.key === 'project' ? { ...fact, status: 'rejected' as const } : fact,
    )
    documents(session).patch(document.id, { facts })
    return moveToProject(session, document, null)
  }
  const [project, ...others] = projectsNamed(session, name)
  if (!project) throw invalid('project', 'Dieses Projekt gibt es nicht.')
  if (others.length > 0) throw invalid('project', 'So heißen mehrere Projekte. Schreib die Nummer.')
  return moveToProject(session, document, project)
}

/** A paper that was handed in without a project goes into the one that it names. */
export function moveToNamedProject(firm: Firm, document: StoredDocument) {
  const name = activeFact(document.facts, ['project'])?.valueText
  // Bills for a house often go on with its flat or town; “Lang, Petra” may be another customer than “Lang”.
  const named = name && !document.caseId ? [name, name.replace(/(?<=\d ?[a-z]?),.*/i, '')] : []
  const project = named.flatMap((one) => projectNamed(firm, one) ?? [])[0]
  if (project?.status !== 'active') return document
  // The customer who looks on there isn't to read what a supplier offers.
  const stays = isSeenByGuests(firm, project)
  return moveToProject(firm, document, project, stays ? { caseId: project.id } : undefined)
}

/** Closed later, a project takes in the papers that it would have taken had it been closed from the start. */
export function takeInPapers(session: Session, { kind, caseId, name }: StoredFolder) {
  const project = cases(session).get(caseId)
  if (kind !== 'project' || !project || isSeenByGuests(session, project)) return
  for (const paper of documents(session).where('caseId', caseId)) {
    const changes = intoProject(session, paper, caseId)
    if (changes.folderId)
      changeDocument(session, paper.id, changes, ['document.moved', `In „${name}“ abgelegt`])
  }
}

const isSeenByGuests = (firm: Firm, { id }: StoredCase) =>
  sessionsIn(firm).some((person) => person.role === 'guest' && cases(person).get(id))

/** None where several are called so. */
export function projectNamed(firm: Firm, name: string): StoredCase | undefined {
  const [project, ...others] = projectsNamed(firm, name)
  return others.length === 0 ? project : undefined
}

/** More than one where the name doesn't tell them apart. */
function projectsNamed(firm: Firm, name: string): StoredCase[] {
  const isNamed = (text: string | null) => !!text && placeKey(text) === placeKey(name)
  const fitting = cases(firm).list((one) => [one.name, fileNumberOf(one), caseLabel(firm, one)].some(isNamed))
  const active = fitting.filter(({ status }) => status === 'active')
  const choices = active.length > 0 ? active : fitting
  // One without a number is offered by its name alone, also beside a namesake that has one.
  const offered = choices.filter((one) => isNamed(caseLabel(firm, one)))
  return offered.length === 1 ? offered : choices
}

export function moveToProject(
  firm: Firm,
  document: StoredDocument,
  project: StoredCase | null,
  changes: Partial<StoredDocument> = intoProject(firm, document, project?.id ?? null),
) {
  const label = project ? `Dem Projekt „${project.name}“ zugeordnet` : 'Aus dem Projekt genommen'
  const after = changeDocument(firm, document.id, changes, ['document.project', label])
  deriveDeadlines(firm, after)
  renewReview(firm, after)
  return after
}
