import { formatEur, isPaid, tagsWithPaid, toCents, toEuros } from '@vandrel/shared'
import { bookPaidBill } from '../bank/paidByHand'
import { forgetPayments, isBooked, openCentsOf, payments, type Payment } from '../billing/payments'
import { wholeFirm, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { deriveCopies, deriveDeadlines, owedCentsOf, settleDebt } from '../deadlines/deadlines'
import { invoicesOf, remindersOf } from '../deadlines/sameDebt'
import { copiesOf } from '../documents/copies'
import { changeDocument, documents, numberOf, textOf, type StoredDocument } from '../documents/documents'
import { activeFact, billedAmount, wordPattern } from '../documents/facts'
import { notify } from '../notifications/notifications'

/** Marks a paper as paid or open, with all that follows from it. */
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
export function takeBackPaid(session: Session, document: StoredDocument) {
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
