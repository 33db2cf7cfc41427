import { addDays, clipText, formatEur, isPaid, localDayOf, toCents, todayIso, toEuros } from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { openCentsOf } from '../billing/payments'
import { cases, visibleWithCase } from '../cases/cases'
import { withholdingRemark } from '../construction/subcontractors'
import { firmTable, sessionIn, wholeFirm, type Firm } from '../core/session'
import { accounts } from '../core/tenants'
import { copiesOf, correctionsOf, isFurtherCopy } from '../documents/copies'
import {
  counts,
  directionOf,
  documents,
  textOf,
  visibleWithDocument,
  type StoredDocument,
} from '../documents/documents'
import { activeFact, billedAmount, isActive } from '../documents/facts'
import { isClientsBill, isClientsFile } from '../tax/clients'
import { saysItIsDebited } from './directDebit'
import { invoicesOf, namesBill, remindersOf } from './sameDebt'
import { whyNotToPay } from './whyNotToPay'

export interface StoredDeadline extends Pick<
  Deadline,
  'id' | 'title' | 'kind' | 'dueDate' | 'amount' | 'legal'
> {
  documentId: string | null
  caseId: string | null
  ownerId: string | null
  /** Who wrote it down; missing at those that the office has by itself. */
  createdBy?: string
  status: 'open' | 'done'
  note: string | null
  /** The last reminder, as `reminderFor` names it. */
  reminded?: string
  /** The day on which its bill was debited. Opened again, as after a returned debit, it stays open. */
  debitedOn?: string
}

export const deadlines = firmTable<StoredDeadline>('deadlines', {
  missing: 'Diese Frist gibt es nicht mehr.',
  visibleTo(session) {
    const [isOfVisiblePaper, isOfVisibleCase] = [visibleWithDocument(session), visibleWithCase(session)]
    return (deadline) => {
      // A paper's deadline goes by the paper: its project may be closed to people who pay the project's invoices.
      if (deadline.documentId) return isOfVisiblePaper(deadline)
      if (deadline.caseId) return isOfVisibleCase(deadline)
      // "Erinnere mich …" is for whoever wrote it down, and whom they gave it to; a deadline is the office's.
      const [me, { ownerId, createdBy }] = [session.account.id, deadline]
      const isEverybodys = deadline.kind !== 'reminder' || !createdBy || !ownerId
      return ownerId === me || createdBy === me || (isEverybodys && session.role !== 'guest')
    }
  },
})

export const soonestFirst = (a: StoredDeadline, b: StoredDeadline) => a.dueDate.localeCompare(b.dueDate)

/** Of a document that the caller has already found. */
export const deadlinesOf = (firm: Firm, { id }: StoredDocument) =>
  deadlines(wholeFirm(firm)).where('documentId', id)

/** Marked as paid, or its payment ticked off among the deadlines. */
export const isPaidOrDone = (firm: Firm, document: StoredDocument) =>
  isPaid(document) ||
  deadlinesOf(firm, document).some(({ kind, status }) => kind === 'payment' && status === 'done')

/** Tells it from others of the same title: a law office appeals in many cases, and a broker's clients share an insurer. */
export function caseNameOf(firm: Firm, { documentId, caseId, title }: StoredDeadline) {
  const fileId = documentId ? (documents(firm).get(documentId)?.caseId ?? null) : caseId
  const isClear = deadlines(firm).where('title', title).length === 1 && !isClientsFile(firm, fileId)
  return documentId && isClear ? undefined : cases(firm).get(fileId)?.name
}

/** Nobody, while it is to be done and its paper or project is closed to them: others would rely on them. */
function whoCaresFor(firm: Firm, deadline: StoredDeadline) {
  const owner = accounts(firm.server).get(deadline.ownerId)
  const person = owner && deadline.status === 'open' ? sessionIn(firm, owner.id) : undefined
  return person && !deadlines(person).isVisible(deadline) ? undefined : owner
}

/** With what the tax office is owed of it. That isn't kept: a certificate comes, or runs out, without a change to the bill. */
export function titleOf(firm: Firm, { kind, status, title, documentId }: StoredDeadline) {
  const isToPay = isAboutMoney(kind) && status === 'open'
  const remark = isToPay && withholdingRemark(firm, documents(wholeFirm(firm)).get(documentId))
  return remark ? title.replace(':', ` (${remark}):`) : title
}

export function describeDeadline(firm: Firm, deadline: StoredDeadline): Deadline {
  const { documentId, ownerId: _ownerId, caseId, note, ...others } = deadline
  const { reminded: _reminded, debitedOn: _debitedOn, createdBy: _createdBy, ...rest } = others
  const document = documents(firm).get(documentId)
  const owner = whoCaresFor(firm, deadline)
  const caseName = caseNameOf(firm, deadline)
  return {
    ...rest,
    title: titleOf(firm, deadline),
    document: document ? { id: document.id, title: document.title } : null,
    owner: owner ? { id: owner.id, name: owner.name } : null,
    ...(cases(firm).get(caseId) && { caseId: caseId! }),
    ...(caseName && { caseName }),
    ...(note && { note }),
  }
}

/** Where it can be finished. */
export function deadlinePath({ id, documentId, caseId, legal }: StoredDeadline): string {
  if (legal) return caseId ? `/fristenbuch?akte=${caseId}` : '/fristenbuch'
  if (documentId) return `/dokument/${documentId}`
  return caseId ? `/projekte/${caseId}?tab=fristen` : `/heute?frist=${id}`
}

const DEADLINE_FACTS = new Map<string, [kind: Deadline['kind'], title: string]>([
  ['skonto_date', ['skonto', 'Skonto nutzen']],
  ['due_date', ['payment', 'Bezahlen']],
  ['payment_due', ['payment', 'Bezahlen']],
  ['objection_deadline', ['objection', 'Einspruch einlegen']],
  ['cancellation_deadline', ['cancellation', 'Kündigen']],
  ['reply_by', ['reminder', 'Antworten']],
  ['fix_by', ['custom', 'Mangel beseitigen']],
])

export const leadsToDeadline = ({ key }: { key: string }) => DEADLINE_FACTS.has(key)

export const deadlineKindOf = ({ key }: { key: string }) => DEADLINE_FACTS.get(key)?.[0]

export const isAboutMoney = (kind: string) => kind === 'payment' || kind === 'skonto'

const isCancellation = ({ docType, amountGross }: StoredDocument) =>
  docType === 'rechnung' && (amountGross ?? 0) < 0

/** What gives back mostly bears a number of its own, and names its bill's somewhere. */
function credits(firm: Firm, note: StoredDocument, bill: StoredDocument) {
  if (!(note.docType === 'gutschrift' || isCancellation(note)) || !counts(note)) return false
  return bill.docType === 'rechnung' && !isCancellation(bill) && namesBill(firm, note, bill)
}

/** A paper of the same sender names the bill and gives back all of it. */
export const isGivenBack = (firm: Firm, bill: StoredDocument) =>
  documents(wholeFirm(firm))
    .where('senderId', bill.senderId)
    .some(
      (note) => Math.abs(note.amountGross ?? 0) === bill.amountGross && credits(wholeFirm(firm), note, bill),
    )

/** What was to be paid so long before an old archive was taken over has been. What is less late may still be open. */
const isLongPaid = ({ source, createdAt }: StoredDocument, kind: string, dueDate: string) =>
  isAboutMoney(kind) && source === 'import' && dueDate < addDays(localDayOf(createdAt), -90)

/** Nobody can use a discount that has run out: it isn't overdue. */
const hasRunOut = ({ kind, dueDate }: Pick<StoredDeadline, 'kind' | 'dueDate'>) =>
  kind === 'skonto' && dueDate < todayIso()

/** A day that only stands in the office's calendar, or in a form: of the beginning of the holidays nobody is late. */
const hasJustPassed = ({ kind, dueDate, createdBy, caseId, documentId }: StoredDeadline) =>
  kind === 'appointment' && dueDate < todayIso() && (!!documentId || (!createdBy && !caseId))

const DEBITED = 'Wird abgebucht'

/** Whoever read "überfällig" on such a bill would pay it a second time. */
const wasDebited = ({ kind, title, dueDate, debitedOn }: StoredDeadline) =>
  kind === 'payment' && title.startsWith(DEBITED) && dueDate < todayIso() && debitedOn !== dueDate

export function endPassedDays(firm: Firm) {
  const isOver = (one: StoredDeadline) => one.status === 'open' && (hasRunOut(one) || hasJustPassed(one))
  for (const { id } of deadlines(firm).list(isOver)) deadlines(firm).patch(id, { status: 'done' })
  for (const { id, dueDate } of deadlines(firm).where('status', 'open').filter(wasDebited))
    deadlines(firm).patch(id, { status: 'done', debitedOn: dueDate })
}

/** What a paper still asks for: a reminder, for what is left of its invoice and for its fee. */
export function owedCentsOf(firm: Firm, document: StoredDocument) {
  const open = openCentsOf(firm, document)
  const [invoice] = invoicesOf(firm, document)
  if (!invoice) return open
  // A reminder tells that an old bill hasn't been paid, after all.
  const isGuess = deadlinesOf(firm, invoice).some(
    ({ kind, dueDate, debitedOn }) => debitedOn || isLongPaid(invoice, kind, dueDate),
  )
  const isSettled = isGuess ? isPaid(invoice) : isPaidOrDone(firm, invoice)
  const left = isSettled ? 0 : openCentsOf(firm, invoice)
  if (open === null || left === null) return open ?? left // a friendly one names only the invoice
  const asked = toCents(billedAmount(document)!)
  const named = toCents(activeFact(document.facts, ['fee'])?.valueNum ?? 0)
  // The next reminder asks for the fees so far.
  const isLast = remindersOf(firm, invoice).every(({ createdAt }) => createdAt <= document.createdAt)
  const fee = isLast ? Math.max(named, asked - toCents(billedAmount(invoice) ?? 0)) : 0
  return open - Math.max(0, asked - left - fee)
}

/** Whoever reads "Bezahlen" on a bill that is debited pays a second time. */
function paymentHeading(firm: Firm, document: StoredDocument) {
  if (directionOf(firm, document) === 'out') return 'Zahlungseingang'
  const isDebited = document.docType !== 'mahnung' && saysItIsDebited(textOf(firm, document))
  return isDebited ? DEBITED : 'Bezahlen'
}

/** What a deadline about money tells besides: who said no to it, what is kept back, and that there is a credit note. */
function remarksOn(firm: Firm, document: StoredDocument, credit: StoredDocument | undefined) {
  const remarks = [
    whyNotToPay(firm, document),
    document.retained && `Einbehalt ${formatEur(document.retained)}`,
    // Whether it is taken off or paid out is agreed with the sender, and so for a person to say.
    credit && `${isCancellation(credit) ? 'Storno' : 'Gutschrift'} liegt vor`,
  ]
  return remarks.map((remark) => (remark ? ` (${remark})` : '')).join('')
}

/** What a form reminds of goes by the day that it names, also once that is corrected. */
export function moveReminders(firm: Firm, document: StoredDocument, corrected: readonly Fact[]) {
  for (const { id, valueDate } of document.facts) {
    const dueDate = corrected.find((fact) => fact.id === id)?.valueDate
    if (!valueDate || !dueDate || dueDate === valueDate) continue
    for (const one of deadlinesOf(firm, document))
      if (one.createdBy && one.status === 'open' && one.dueDate === valueDate)
        deadlines(wholeFirm(firm)).patch(one.id, { dueDate })
  }
}

/** Gives a document the deadlines that its facts name, and moves or drops them when a fact or its project changed. */
export function deriveDeadlines(firm: Firm, document: StoredDocument, isFollowing = false) {
  const rows = deadlines(wholeFirm(firm))
  const named = new Set<Deadline['kind']>()
  const openCents = isPaid(document) ? null : owedCentsOf(firm, document)
  const amount = openCents === null ? billedAmount(document) : toEuros(Math.max(openCents, 0))
  const isSettled = isPaid(document) || openCents === 0
  const givesBack = document.docType === 'gutschrift' || (billedAmount(document) ?? 0) < 0
  const isCopy = isFurtherCopy(wholeFirm(firm), document)
  const isOwed = !givesBack && !isCopy && !isClientsBill(firm, document) && document.docType !== 'angebot'
  const others = document.senderId ? documents(wholeFirm(firm)).where('senderId', document.senderId) : []
  const isWrittenHere = document.source === 'editor' // then what is credited is already taken off
  const asked = [document, ...invoicesOf(firm, document)]
  const credit = isWrittenHere
    ? undefined
    : others.find((one) => asked.some((bill) => credits(firm, one, bill)))
  const remarks = remarksOn(firm, document, credit)
  for (const { key, valueDate } of document.facts.filter(isActive)) {
    const [kind, what] = DEADLINE_FACTS.get(key) ?? []
    if (!kind || !valueDate) continue
    const isMoney = isAboutMoney(kind)
    if (isMoney && !isOwed) continue
    // The discount is the customer's to use, or taken off by whoever debits the sum.
    if (kind === 'skonto' && paymentHeading(firm, document) !== 'Bezahlen') continue
    named.add(kind)
    const heading = kind === 'payment' ? paymentHeading(firm, document) : what
    // On site, several are reported a day, and their papers bear one name.
    const defect = key === 'fix_by' && activeFact(document.facts, ['defect'])?.valueText
    const derived = {
      title: `${heading}${isMoney ? remarks : ''}: ${defect ? clipText(defect, 150) : document.title}`,
      dueDate: valueDate,
      caseId: document.caseId,
      amount: isMoney ? amount : null,
    }
    const isPast = (dueDate: string) => isLongPaid(document, kind, dueDate) || hasRunOut({ kind, dueDate })
    const status = isPast(valueDate) || (isMoney && isSettled) ? 'done' : 'open'
    const present = deadlinesOf(firm, document).find((deadline) => deadline.kind === kind)
    const wasMisread = present && isPast(present.dueDate) && !isPast(valueDate)
    // Ticked off was the former day: a contract that has gone on can be cancelled until the next. Whoever has objected or
    // answered has done so for good, also when there was more time.
    const isLater = present && valueDate > present.dueDate && valueDate >= todayIso()
    const isNext = isLater && (kind === 'cancellation' || present.debitedOn)
    if (present) rows.patch(present.id, { ...derived, ...((wasMisread || isNext) && { status }) })
    else rows.add({ ...derived, kind, status, documentId: document.id, ownerId: null, note: null })
  }
  // Only facts lead to deadlines about money. A settled one stays: it tells that the invoice was paid.
  for (const { id, kind, status } of deadlinesOf(firm, document))
    if (isAboutMoney(kind) && status === 'open' && !named.has(kind)) rows.remove(id)
  for (const reminder of remindersOf(firm, document)) deriveDeadlines(firm, reminder)
  for (const bill of others) if (credits(firm, document, bill)) deriveDeadlines(firm, bill)
  if (!isFollowing) deriveCopies(firm, document)
}

/** Once an invoice asks for its money, or no longer does, as from the trash: the others with its number follow. */
export function deriveCopies(scope: Firm, invoice: StoredDocument) {
  const firm = wholeFirm(scope)
  for (const other of [...copiesOf(firm, invoice), ...correctionsOf(firm, invoice)])
    deriveDeadlines(firm, other, true)
}

/** To be called before a fact goes that had only been typed: what is to be done by its day goes with it. */
export function withdrawDeadline(firm: Firm, document: StoredDocument, { key }: { key: string }) {
  const [withdrawn] = DEADLINE_FACTS.get(key) ?? []
  for (const { id, kind, status } of deadlinesOf(firm, document))
    if (kind === withdrawn && status === 'open') deadlines(wholeFirm(firm)).remove(id)
}

/** Nothing is owed on a voided document, and nobody has paid it; what else was to do is done with, except what `stays`. */
export function closeDeadlines(
  firm: Firm,
  document: StoredDocument,
  stays: (deadline: StoredDeadline) => boolean = () => false,
) {
  for (const deadline of deadlinesOf(firm, document)) {
    if (deadline.status !== 'open') continue
    if (isAboutMoney(deadline.kind)) deadlines(wholeFirm(firm)).remove(deadline.id)
    else if (!stays(deadline)) deadlines(wholeFirm(firm)).patch(deadline.id, { status: 'done' })
  }
}

/** Paying settles the payment and its discount; taking that back opens what is still to come. */
export function settleDeadlines(firm: Firm, document: StoredDocument, isTickedOff = false) {
  if (document.status === 'voided') return // nothing is owed on it
  const openCents = owedCentsOf(firm, document)
  // A credit note to a final invoice may also give back what was paid on partial ones: then less than nothing is open.
  const isSettled = isTickedOff || isPaid(document) || (openCents !== null && openCents <= 0)
  for (const deadline of deadlinesOf(firm, document)) {
    const status = isSettled || hasRunOut(deadline) ? 'done' : 'open'
    if (isAboutMoney(deadline.kind)) deadlines(wholeFirm(firm)).patch(deadline.id, { status })
  }
  for (const reminder of remindersOf(firm, document)) {
    deriveDeadlines(firm, reminder)
    // Its fee may be left: whether that is done with stays as it was.
    if (!isSettled || owedCentsOf(firm, reminder) === 0) settleDeadlines(firm, reminder)
  }
}

/** Whoever pays a reminder pays its invoice. */
export function settleDebt(firm: Firm, document: StoredDocument, isSettled: boolean) {
  for (const paper of [document, ...invoicesOf(firm, document)]) settleDeadlines(firm, paper, isSettled)
}
