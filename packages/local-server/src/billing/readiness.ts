/*
 * Judges whether an offer or invoice can be finished, and returns two lists of German sentences.
 * What stands in missing makes finalize refuse; warnings are only shown and block nothing.
 * readinessOf gathers the totals, the company data and the other invoices over the same order,
 * then turns each failed check into its sentence. It changes nothing, and finalize calls it again
 * itself, so an earlier answer is never relied on. The helpers that compare a draft with other
 * documents skip issued ones, as later events can't make a finished invoice incomplete.
 */
import {
  computeInvoiceTotals,
  formatIsoDate,
  givesBack,
  looseText,
  parseIsoDay,
  positionListOf,
  readPositions,
  recipientLines,
  toCents,
  todayIso,
  type ReadPosition,
} from '@vandrel/shared'
import type { InvoiceCheck } from '@vandrel/shared/wire/editor'
import { companyOf } from '../company/company'
import type { Firm } from '../core/session'
import { billingTypeOf, editorDocs, type StoredEditorDoc } from '../editor/editorDocs'
import { readPaymentTerms } from '../reading/paymentTerms'
import {
  billsOrder,
  creditedCents,
  deductionsOf,
  dueDeductionsOf,
  finishedMeanwhile,
  nameOf,
  orderInvoicesOf,
} from './followUps'

/**
 * Both parts of a pair are worked out before the filter, even if the check passes. A sentence
 * about something that may not exist therefore needs a guard, as in billed?.name.
 */
const sentences = (...checks: [fails: unknown, sentence: string][]) =>
  checks.filter(([fails]) => fails).map(([, sentence]) => sentence)

/** A partial invoice may have been issued or cancelled after this draft was made. */
function missesDeductions(firm: Firm, doc: StoredEditorDoc, deducted: readonly { number: string }[]) {
  // Compares the numbers that the draft deducts with those it would deduct if it were made now.
  // Drafts without a source are left alone, as there is nothing to compare with.
  const type = billingTypeOf(doc)
  // A partial invoice over a measurement bills all work so far, as the others do.
  const billsAll = type === 'abschlagsrechnung' ? doc.meta.deductions : billsOrder(type)
  if (!billsAll || !doc.sourceId || doc.issue) return false
  // Joined in order, so the same numbers in another order count as different. An empty list gives
  // an empty text, which matches a draft that rightly deducts nothing.
  const numbers = (list: typeof deducted) => list.map(({ number }) => number).join()
  // What was measured bills all work so far, also after a final invoice.
  const lists = type === 'rechnung' ? [dueDeductionsOf] : [deductionsOf, dueDeductionsOf]
  // One matching list is enough. The expected deductions go through the same calculation as those
  // of the draft, so that both sides are filtered alike.
  return !lists.some((expected) => {
    const { deductions } = computeInvoiceTotals({ deductions: expected(firm, doc) }) // none over nothing
    return numbers(deductions) === numbers(deducted)
  })
}

/** The latest invoice over the order that this draft would bill, too. */
function billedBefore(firm: Firm, doc: StoredEditorDoc) {
  // A credit note bills nothing, so it never counts as billing the order twice.
  const isAnother =
    doc.sourceId && !doc.issue && doc.kind === 'invoice' && billingTypeOf(doc) !== 'gutschrift'
  const [latest] = isAnother
    ? orderInvoicesOf(firm, doc).toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt))
    : []
  // An invoice touched after the draft was made is news that its writer couldn't know; an older
  // one was there already. The first blocks finishing, the second only warns. Without another
  // invoice the result is undefined.
  return latest && { name: nameOf(latest), isNews: latest.updatedAt > doc.createdAt }
}

function creditsTooMuch(firm: Firm, doc: StoredEditorDoc, gross: number) {
  const invoice = billingTypeOf(doc) === 'gutschrift' && !doc.issue && editorDocs(firm).get(doc.sourceId)
  if (!invoice) return false
  // An invoice over 1,000 € with 700 € credited and a draft over 400 € gives 110,000 > 100,000
  // cents, so it warns. Crediting exactly the rest passes.
  return creditedCents(firm, invoice) + toCents(gross) > toCents(computeInvoiceTotals(invoice.meta).gross)
}

/** "1/2" days at 480 €, "pauschal" 650 €: meant to count, unlike an option, which has no quantity or "nach Bedarf". */
const hasUnreadQuantity = ({ line, entry }: ReadPosition) =>
  line.quantity === null &&
  line.unitPrice !== null &&
  /\p{N}|^\s*(?:pausch|psch)/iu.test(looseText(entry.quantity))

/** Of used goods, as cars, the law prescribes „Gebrauchtgegenstände/Sonderregelung“; court fees are passed on. */
const saysWhyTaxFree = ({ content, meta }: StoredEditorDoc) =>
  /steuerfrei|befreit|UStG|Sonderregelung|durchlaufend/i.test(JSON.stringify([content, meta]))

/** What an offer or invoice still lacks; for an invoice, what § 14 UStG asks of its content. */
export function readinessOf(firm: Firm, doc: StoredEditorDoc): InvoiceCheck {
  const { meta } = doc
  const company = companyOf(firm)
  const totals = computeInvoiceTotals(meta)
  const isInvoice = doc.kind === 'invoice'
  const asksForMoney = isInvoice && billingTypeOf(doc) !== 'gutschrift'
  // Only one of the two sentences about it can appear, by isNews. If it is news, the check of the
  // deductions is silent too, since the draft is to be deleted or made anew anyway.
  const billed = billedBefore(firm, doc)
  const twin = finishedMeanwhile(firm, doc)
  // No line means no recipient; a single line is taken as a name without an address, which is
  // enough for an offer but not for an invoice.
  const addressLines = recipientLines(meta.recipient).length
  // An invoice must have a total for each position. An offer may leave options open, so there a
  // position is reported only if its quantity looks meant to count.
  const unpriced = readPositions(positionListOf(meta))
    .filter((position) => position.line.total === null && (isInvoice || hasUnreadQuantity(position)))
    .map(({ line }) => line.pos)
  const hasDay = (value: unknown) => parseIsoDay(looseText(value))
  const terms = looseText(meta.paymentTerms)
  // The terms are free text and may name a period, which needs a day to count from: the date of
  // the document, or today while it has no valid one.
  const written = readPaymentTerms(terms, hasDay(meta.date) ? looseText(meta.date) : todayIso())
  return {
    missing: sentences(
      [addressLines === 0, 'Der Empfänger'],
      [isInvoice && addressLines === 1, 'Die Anschrift des Empfängers'],
      [!totals.hasAmounts, 'Mindestens eine Position mit Bezeichnung, Menge und Preis'],
      [totals.hasAmounts && unpriced.length > 0, `Menge oder Preis bei Position ${unpriced.join(', ')}`],
      [isInvoice && !hasDay(meta.serviceDate), 'Das Leistungsdatum'],
      [isInvoice && !(company.street && company.zip && company.city), 'Deine Anschrift in den Firmendaten'],
      [
        isInvoice && !company.vatId && !company.taxNumber,
        'Deine Steuernummer oder USt-IdNr. in den Firmendaten',
      ],
      [
        billed?.isNews,
        `Ein offener Auftrag: Diesen hat inzwischen die ${billed?.name} abgerechnet – lösche den Entwurf oder erstelle ihn für Zusätzliches neu`,
      ],
      [
        !billed?.isNews && missesDeductions(firm, doc, totals.deductions),
        'Der richtige Abzug: Seit diesem Entwurf kam eine Abschlagsrechnung dazu oder fiel weg – erstelle die Rechnung neu',
      ],
    ),
    warnings: sentences(
      [
        billed && !billed.isNews,
        `Den Auftrag hat schon die ${billed?.name} abgerechnet. Hier gehört nur Zusätzliches hinein.`,
      ],
      [
        twin,
        `Seit diesem Entwurf kam schon die ${twin && nameOf(twin)} dazu. Schließ ihn nur ab, wenn der Kunde noch eine bekommen soll.`,
      ],
      [
        creditsTooMuch(firm, doc, totals.gross),
        'Mit dem, was schon gutgeschrieben ist, wäre das mehr, als die Rechnung verlangt hat.',
      ],
      [
        billingTypeOf(doc) === 'schlussrechnung' && !doc.sourceId && totals.deductions.length === 0,
        'Hier ist keine Abschlagsrechnung abgezogen. Gab es welche, erstelle die Schlussrechnung aus der letzten davon.',
      ],
      [
        billingTypeOf(doc) === 'angebot' && !hasDay(meta.validUntil),
        'Es steht nicht da, wie lange das Angebot gilt.',
      ],
      [
        asksForMoney && !hasDay(meta.dueDate) && meta.paymentDays === undefined,
        'Ohne Zahlungsziel kommt die Rechnung in keinen Mahnlauf.',
      ],
      [
        asksForMoney && !totals.skonto && written.discount && /skonto/i.test(terms),
        'Skonto steht nur in den Zahlungsbedingungen. Trag es stattdessen unter „Skonto %“ ein, sonst wird der Kunde an den Rest erinnert.',
      ],
      [
        asksForMoney && written.due && totals.dueDate && written.due > totals.dueDate,
        `Laut Zahlungsbedingungen ist erst am ${formatIsoDate(written.due)} zu zahlen. „Fällig am“ ist früher, und danach wird gemahnt.`,
      ],
      [asksForMoney && !company.iban, 'In den Firmendaten steht keine IBAN.'],
      [
        isInvoice && totals.groups.some(({ category }) => category === 'Z') && !saysWhyTaxFree(doc),
        'Bei 0 % Umsatzsteuer gehört der Grund dazu, zum Beispiel „Umsatzsteuerfrei nach § 4 Nr. 14 UStG“.',
      ],
      [totals.reverseCharge && !meta.buyerVatId, 'Bei § 13b gehört die USt-IdNr. des Kunden dazu.'],
      [
        company.smallBusiness && totals.vat !== 0 && !givesBack(meta),
        'Deine Firma ist Kleinunternehmer, der Beleg weist aber Umsatzsteuer aus.',
      ],
      [
        !company.smallBusiness && totals.smallBusiness && !givesBack(meta),
        'Der Beleg ist ohne Umsatzsteuer nach § 19 UStG, Deine Firma ist aber kein Kleinunternehmer.',
      ],
    ),
  }
}
