/*
 * Finds the firm's own invoices that are overdue and still open, and drafts the next letter for
 * one of them. dunningItems drops invoices whose money seems to have arrived and lets itemOf work
 * out amount, level and interest for the others; writeReminder turns such an item into an editor
 * draft. The stored reminders link the steps: writeReminder adds one for each draft, and itemOf
 * counts them to find the next level and its earliest day. whyReminderIsOutdated runs itemOf again
 * to compare an unsent draft with the present state.
 */
import {
  addDays,
  daysBetween,
  docPlainText,
  formatEur,
  formatIsoDate,
  normalizeEditorDoc,
  toCents,
  todayIso,
  toEuros,
} from '@vandrel/shared'
import type { DunningDraft, DunningItem } from '@vandrel/shared/wire/editor'
import { findCovered, findMatches, isSafe } from '../bank/matching'
import { together, wholeFirm, type Session } from '../core/session'
import { isGivenBack, isPaidOrDone } from '../deadlines/deadlines'
import { counts, directionOf, documents, documentsOf, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'
import { addEditorDoc, describeEditorDoc, editorDocs, type StoredEditorDoc } from '../editor/editorDocs'
import { Refusal } from '../http/refusal'
import { letterContent } from './followUps'
import { interestOn } from './interest'
import { openCentsOf, partsPaid, sourceOf } from './payments'
import { reminders } from './reminders'

/**
 * The position is the number of letters already written, so the order matters, and the first entry
 * is the one that claims no interest. Labels must differ, since writeReminder finds its level by
 * label. Openings start in lower case because they follow a salutation ending in a comma.
 */
const LEVELS = [
  { label: 'Zahlungserinnerung', opening: 'sicher ist es Ihnen nur entgangen:' },
  { label: '1. Mahnung', opening: 'trotz unserer Erinnerung ist noch nicht alles bezahlt:' },
  { label: '2. Mahnung', opening: 'wir mahnen hiermit zum letzten Mal, ehe wir weitere Schritte gehen:' },
] as const

/** How long the customer is given after each letter. */
const GRACE_DAYS = 10
/**
 * Must stay in lower case: it is compared with the lowercased tag.
 */
const BUSINESS_TAG = 'geschäftskunde'

/**
 * Null means there is nothing to remind of. An overdue invoice still yields an item while the last
 * letter's term runs or after the last level, only with nextLevel null.
 */
function itemOf(session: Session, invoice: StoredDocument, today = todayIso()): DunningItem | null {
  const fact = (...keys: string[]) => activeFact(invoice.facts, keys)
  const dueDate = fact('due_date')?.valueDate
  const isOwed = invoice.docType === 'rechnung' && counts(invoice) && !isPaidOrDone(session, invoice)
  if (!isOwed || !dueDate || dueDate >= today || directionOf(session, invoice) !== 'out') return null
  if (isGivenBack(session, invoice)) return null

  // A null here means the open amount is unknown: the invoice stays listed without amount or
  // interest. A known amount of zero or less drops it.
  const openCents = openCentsOf(session, invoice)
  const amount = openCents === null ? null : toEuros(openCents)
  if (amount !== null && amount <= 0) return null

  // A draft that was deleted again has reminded nobody.
  const written = reminders(session)
    .where('documentId', invoice.id)
    .filter(({ editorDocId }) => editorDocs(wholeFirm(session)).get(editorDocId))
  // After three letters this is undefined, and no further level is offered.
  const next = LEVELS[written.length]
  // An invoice due on 1 March can get its first letter on 2 March. If that is written the same
  // day, its term ends on 12 March and the next level starts on 13 March.
  const nextFrom = written.length > 0 ? addDays(written.at(-1)!.day, GRACE_DAYS + 1) : addDays(dueDate, 1)
  const isBusiness = invoice.tags.some((tag) => tag.toLowerCase() === BUSINESS_TAG)
  return {
    documentId: invoice.id,
    invoiceNumber: fact('invoice_number')?.valueText ?? null,
    title: invoice.title,
    amount,
    customer: fact('recipient')?.valueText,
    dueDate,
    daysOverdue: daysBetween(dueDate, today),
    lastLevel: LEVELS[written.length - 1]?.label ?? null,
    nextLevel: next && nextFrom <= today ? next.label : null,
    nextFrom: next ? nextFrom : null,
    interest: openCents
      ? interestOn(
          session,
          [{ cents: openCents, lastDay: today }, ...partsPaid(session, invoice)],
          dueDate,
          today,
          isBusiness,
        )
      : null,
  }
}

const findReceived = (session: Session) => [...findMatches(session), ...findCovered(session)]

/** The firm's own invoices that are overdue, the longest first; none whose money has come and only waits for a yes. */
export function dunningItems(session: Session) {
  // Only matches that pass isSafe hide an invoice here; whyReminderIsOutdated warns about the
  // others too.
  const received = findReceived(session).filter(isSafe)
  return documentsOf(session)
    .filter(({ id }) => !received.some(({ invoice }) => invoice.document.id === id))
    .flatMap((invoice) => itemOf(session, invoice) ?? [])
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
}

/** For whoever opens a reminder that has lain as a draft: why it shouldn't go out as it stands. */
export function whyReminderIsOutdated(session: Session, doc: StoredEditorDoc): string | null {
  // An exported letter gets an empty list, so it ends in null below.
  const [reminder] = doc.exportedDocumentId ? [] : reminders(session).where('editorDocId', doc.id)
  const invoice = documents(session).get(reminder?.documentId)
  if (!reminder || !invoice) return null
  const item = itemOf(session, invoice)
  if (!item) return `${invoice.title} ist inzwischen bezahlt oder nicht mehr fällig.`
  const payment = findReceived(session).find((one) => one.invoice.document.id === invoice.id)
  if (payment) {
    const amount = formatEur(toEuros(payment.booking.cents))
    return `Auf dem Kontoauszug stehen ${amount}, die wohl dafür sind. Sieh erst unter „Bank & Zahlungen“ nach.`
  }
  const text = docPlainText(normalizeEditorDoc(doc.content))
  // Compares formatted text, so the amount must be written just as formatEur does it. An unknown
  // amount skips this check.
  if (item.amount && !text.includes(formatEur(item.amount)))
    return `Offen sind jetzt ${formatEur(item.amount)}.`
  // The same sum as in writeReminder, so the date matches the one in the letter. If the user has
  // put in another date, no warning appears.
  const term = addDays(reminder.day, GRACE_DAYS)
  const isOver = term < todayIso() && text.includes(formatIsoDate(term))
  return isOver ? `Die Frist bis zum ${formatIsoDate(term)} ist schon vorbei.` : null
}

/** Writes the letter of the level that is due, as a draft. */
export function writeReminder(
  session: Session,
  invoice: StoredDocument,
  items = dunningItems(session),
): DunningDraft {
  const item = items.find(({ documentId }) => documentId === invoice.id)
  const level = LEVELS.find(({ label }) => label === item?.nextLevel)
  // A colleague has written it, or the invoice is paid or cancelled meanwhile.
  if (!item || !level) throw new Refusal(409, 'not_due', 'Für diese Rechnung ist gerade keine Mahnung dran.')

  const today = todayIso()
  const source = sourceOf(session, invoice)
  const name = item.invoiceNumber ? `Rechnung ${item.invoiceNumber}` : `Rechnung „${item.title}“`
  const { interest } = item
  // A missing rate leaves out the flat fee as well, since both stand in the same sentence.
  const claimsInterest = level !== LEVELS[0] && interest && interest.amount > 0 && !interest.missingRateFrom
  // Interest of 12.34 and a flat fee of 40 give 5234 cents; a letter without a claim stores 0.
  const extraCents = claimsInterest ? toCents(interest.amount + (interest.flatFee ?? 0)) : 0
  const fee = interest?.flatFee ? ` und die Pauschale von ${formatEur(interest.flatFee)}` : ''
  const text = [
    `${level.opening} Unsere ${name} war am ${formatIsoDate(item.dueDate)} fällig.${item.amount ? ` Offen sind ${formatEur(item.amount)}.` : ''}`,
    ...(claimsInterest
      ? [
          `Dazu kommen Verzugszinsen von ${formatEur(interest.amount)} seit dem ${formatIsoDate(interest.from)}${fee} (§ 288 BGB).`,
        ]
      : []),
    `Bitte überweisen Sie den Betrag bis zum ${formatIsoDate(addDays(today, GRACE_DAYS))}. Haben Sie inzwischen bezahlt, ist dieses Schreiben erledigt; nach einer Teilzahlung fehlt nur noch der Rest.`,
  ]
  // Draft and reminder belong together: without its reminder the draft would not count, and the
  // same level would be due again.
  return together(session, () => {
    const doc = addEditorDoc(session, {
      title: `${level.label} ${item.customer ?? name}`.slice(0, 300),
      kind: 'letter',
      content: letterContent(session, text, source),
      meta: {
        recipient: source?.meta.recipient ?? item.customer ?? '',
        recipientEmail: source?.meta.recipientEmail,
        subject: `${level.label} zur ${name}`,
        date: today,
        contact: session.account.name,
      },
      caseId: invoice.caseId,
    })
    reminders(session).add({ documentId: invoice.id, editorDocId: doc.id, day: today, extraCents })
    return { level: level.label, doc: describeEditorDoc(session, doc) }
  })
}
