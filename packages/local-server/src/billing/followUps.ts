import { randomUUID } from 'node:crypto'
import {
  addDays,
  computeInvoiceTotals,
  docPlainText,
  draftVatRateOf,
  formatEur,
  formatNumber,
  looseText,
  makeNode,
  makeText,
  normalizeEditorDoc,
  paragraph,
  percentOfCents,
  POSITIONS_NODE,
  recipientLines,
  sanitizeVatRate,
  toCents,
  todayIso,
  toEuros,
  type InvoiceLine,
  type OutgoingDocKind,
  type RichTextNode,
} from '@vandrel/shared'
import type { EditorDocMeta, InvoiceChainEntry, StoredPosition } from '@vandrel/shared/wire/editor'
import { companyOf } from '../company/company'
import { newlyKept } from '../core/collection'
import { wholeFirm, type Firm, type Session } from '../core/session'
import {
  addEditorDoc,
  billingStatusOf,
  billingTypeOf,
  caseIdOf,
  editorDocs,
  outgoingKind,
  signOf,
  type EditorDocValues,
  type StoredEditorDoc,
} from '../editor/editorDocs'
import { childrenOf, dayOf } from '../editor/letterOf'
import { invalid } from '../http/refusal'

const FOLLOW_UPS: Partial<Record<OutgoingDocKind, OutgoingDocKind[]>> = {
  angebot: ['auftragsbestaetigung', 'rechnung', 'abschlagsrechnung', 'schlussrechnung'],
  auftragsbestaetigung: ['rechnung', 'abschlagsrechnung', 'schlussrechnung'],
  abschlagsrechnung: ['abschlagsrechnung', 'schlussrechnung'],
  rechnung: ['gutschrift'],
  schlussrechnung: ['gutschrift'],
}

const INTROS: Partial<Record<OutgoingDocKind, (source: string) => string>> = {
  auftragsbestaetigung: (source) => `vielen Dank für Ihren Auftrag. Wir bestätigen ihn gemäß ${source}:`,
  abschlagsrechnung: (source) => `gemäß ${source} berechnen wir Ihnen als Abschlag:`,
  gutschrift: (source) => `zur ${source} schreiben wir Ihnen gut:`,
  stornorechnung: (source) => `hiermit heben wir die ${source} auf. Sie ist damit gegenstandslos:`,
}
const invoiceIntro = (source: string) => `vielen Dank für Ihren Auftrag. Gemäß ${source} berechnen wir Ihnen:`

const DEFAULT_PAYMENT_DAYS = 14
/** For what asks for no money. */
const WITHOUT_TERMS = {
  paymentDays: undefined,
  paymentTerms: undefined,
  skonto: undefined,
  deductions: undefined,
}

/** A letter in the firm's words: salutation, the given blocks, greeting. */
export function letterContent(session: Session, blocks: (RichTextNode | string)[], like?: StoredEditorDoc) {
  const first = like && docPlainText(childrenOf(normalizeEditorDoc(like.content))[0])
  const salutation = first && /^.{1,80},$/.test(first) ? first : 'Sehr geehrte Damen und Herren,'
  const all = [salutation, ...blocks, 'Mit freundlichen Grüßen', session.account.name]
  return makeNode(
    'doc',
    all.map((block) => (typeof block === 'string' ? paragraph(makeText(block)) : block)),
  )
}

export const nameOf = (doc: StoredEditorDoc) =>
  [
    outgoingKind(billingTypeOf(doc)!).label,
    doc.issue?.number,
    dayOf(doc.meta.date) && `vom ${dayOf(doc.meta.date)}`,
  ]
    .filter(Boolean)
    .join(' ')

/** What it is about stays behind the new kind: “Angebot: Küche” leads to “Rechnung: Küche”, “Angebot für …” to “Rechnung für …”. */
function subjectFrom(source: StoredEditorDoc, label: string) {
  const former = outgoingKind(billingTypeOf(source)!).label
  const subject = looseText(source.meta.subject)
  if (new RegExp(`^${former} (für|über(?! \\d)|zu[mr]?) `).test(subject))
    return subject.replace(former, label)
  const about = subject.replace(new RegExp(`^${former}(: |$)`), '')
  return about ? `${label}: ${about}` : label
}

function followUpValues(
  session: Session,
  source: StoredEditorDoc,
  billingType: OutgoingDocKind,
  changes: EditorDocMeta,
  closing: string[] = [],
): EditorDocValues {
  const { label, kind } = outgoingKind(billingType)
  const {
    number: _number,
    comments: _comments,
    validUntil: _validUntil,
    dueDate: _dueDate,
    ...kept
  } = source.meta
  const intro = (INTROS[billingType] ?? invoiceIntro)(nameOf(source))
  return {
    title: `${label} ${recipientLines(kept.recipient)[0] ?? ''}`.slice(0, 300),
    kind,
    content: letterContent(session, [intro, makeNode(POSITIONS_NODE), ...closing], source),
    meta: {
      ...kept,
      billingType,
      subject: subjectFrom(source, label),
      date: todayIso(),
      contact: session.account.name,
      ...changes,
    },
    caseId: caseIdOf(session, source),
  }
}

/** The document and those that it was made from, back to the first. */
function lineageOf(firm: Firm, doc: StoredEditorDoc): StoredEditorDoc[] {
  const source = editorDocs(firm).get(doc.sourceId)
  return source ? [doc, ...lineageOf(firm, source)] : [doc]
}

/** Everything that goes back to the same first document, oldest first. */
function chainOf(firm: Firm, doc: StoredEditorDoc): StoredEditorDoc[] {
  const withFollowUps = (one: StoredEditorDoc): StoredEditorDoc[] => [
    one,
    ...editorDocs(firm).where('sourceId', one.id).flatMap(withFollowUps),
  ]
  return withFollowUps(lineageOf(firm, doc).at(-1)!).sort((a, b) => a.createdAt.localeCompare(b.createdAt))
}

export const describeChain = (session: Session, doc: StoredEditorDoc): InvoiceChainEntry[] =>
  chainOf(session, doc).flatMap((one) => {
    const billingType = billingTypeOf(one)
    if (!billingType) return []
    const { gross, hasAmounts } = computeInvoiceTotals(one.meta)
    const number = one.issue?.number ?? null
    return {
      id: one.id,
      billingType,
      number,
      gross: hasAmounts ? signOf(one) * gross : null,
      status: billingStatusOf(one),
      current: one.id === doc.id,
    }
  })

export function derive(
  session: Session,
  source: StoredEditorDoc,
  billingType: OutgoingDocKind,
  percent: number | null,
) {
  const { issue } = source
  if (!issue || issue.isCancelled || !FOLLOW_UPS[issue.billingType]?.includes(billingType))
    throw invalid('billingType', 'Aus diesem Beleg lässt sich das nicht erstellen.')
  // A partial invoice names only its share: what was ordered stands in the offer or confirmation before it.
  const order =
    billingType === 'gutschrift'
      ? source
      : (lineageOf(wholeFirm(session), source).find(({ kind }) => kind === 'offer') ?? source)

  const changes: EditorDocMeta = { positions: order.meta.positions }
  if (billingType === 'gutschrift') Object.assign(changes, WITHOUT_TERMS)
  if (billingType === 'abschlagsrechnung')
    Object.assign(changes, { positions: shareOf(order, percent, source.meta), deductions: undefined })
  if (billsOrder(billingType)) changes.deductions = dueDeductionsOf(session, source)
  if (outgoingKind(billingType).kind === 'invoice' && billingType !== 'gutschrift')
    Object.assign(changes, termsOfInvoice(session, source))
  const values = followUpValues(
    session,
    { ...order, meta: { ...source.meta, date: order.meta.date, subject: order.meta.subject } },
    billingType,
    changes,
  )
  return addEditorDoc(session, { ...values, sourceId: source.id }, `Erstellt aus ${issue.number}`)
}

/** With a term in days, the due day follows from the day of the invoice. */
const termsOfInvoice = (firm: Firm, source: StoredEditorDoc): EditorDocMeta => ({
  ...(source.kind === 'offer' && exemptionOf(firm, source)),
  serviceDate: todayIso(),
  ...(source.meta.paymentDays === undefined && { dueDate: addDays(todayIso(), DEFAULT_PAYMENT_DAYS) }),
})

/** An offer may be older than what decides on tax: the last partial invoice for the order, else the firm. */
function exemptionOf(firm: Firm, order: StoredEditorDoc): EditorDocMeta {
  const { reverseCharge, buyerVatId } = partialInvoicesOf(firm, order).at(-1)?.meta ?? {}
  if (reverseCharge) return { reverseCharge, buyerVatId }
  return { smallBusiness: companyOf(firm).smallBusiness || undefined }
}

const AFTER_MEASUREMENT = 'Erstellt nach Aufmaß'

/** The invoice over all that was measured of an order so far, less the partial invoices before it. */
export function billMeasured(
  session: Session,
  order: StoredEditorDoc,
  billingType: 'abschlagsrechnung' | 'schlussrechnung',
  positions: StoredPosition[],
) {
  const deductions = deductionsOf(session, order)
  const changes = { ...termsOfInvoice(session, order), positions, deductions }
  const values = followUpValues(session, order, billingType, changes)
  return addEditorDoc(session, { ...values, sourceId: order.id }, AFTER_MEASUREMENT)
}

/** What such invoices have billed for other orders of the project: the last one for each names all so far. */
export function measuredForOthers(session: Session, order: StoredEditorDoc): InvoiceLine[][] {
  const firm = wholeFirm(session)
  const caseId = caseIdOf(session, order)
  const firstOf = (doc: StoredEditorDoc) => lineageOf(firm, doc).at(-1)!.id
  const invoices = editorDocs(firm)
    .list((doc) => caseIdOf(session, doc) === caseId)
    .filter(({ issue, history }) => issue && !issue.isCancelled && history[0]?.label === AFTER_MEASUREMENT)
  const lastOf = new Map(invoices.map((invoice) => [firstOf(invoice), invoice]))
  lastOf.delete(firstOf(order))
  return [...lastOf.values()].map(({ meta }) => computeInvoiceTotals(meta).lines)
}

/** One line for each tax rate of the order; without a percentage, its price is left to the user. */
function shareOf(order: StoredEditorDoc, percent: number | null, meta: EditorDocMeta): StoredPosition[] {
  // Without the exemptions, which hold for the whole invoice and can be switched off again.
  const { groups } = computeInvoiceTotals({ ...order.meta, reverseCharge: false, smallBusiness: false })
  return groups.map(({ net, rate }) => ({
    description: `${percent ? `${formatNumber(percent)} % ` : ''}Abschlag auf ${nameOf(order)}`,
    quantity: 1,
    unit: 'psch',
    unitPrice: percent && toEuros(percentOfCents(toCents(net), percent)),
    ...(rate !== sanitizeVatRate(draftVatRateOf(meta)) && { vatRate: rate }),
  }))
}

/** Those that hold for the same order, oldest first. */
const partialInvoicesOf = (firm: Firm, doc: StoredEditorDoc) =>
  chainOf(wholeFirm(firm), doc).filter(
    ({ issue }) => issue?.billingType === 'abschlagsrechnung' && !issue.isCancelled,
  )

/** What was billed in part before, to be taken off. */
export const deductionsOf = (firm: Firm, doc: StoredEditorDoc) =>
  partialInvoicesOf(firm, doc).map(({ issue, meta }) => {
    const { net, vat, due, deductions } = computeInvoiceTotals(meta)
    // One that follows a measurement names all work so far, and has taken off what was billed before.
    const less = (part: 'net' | 'vat', whole: number) =>
      toEuros(deductions.reduce((cents, earlier) => cents - toCents(earlier[part]), toCents(whole)))
    const date = looseText(meta.date)
    return { number: issue!.number, date, net: less('net', net), vat: less('vat', vat), gross: due }
  })

export const billsOrder = (type: string | null | undefined) =>
  type === 'rechnung' || type === 'schlussrechnung'

/** The invoices over the whole order that hold. */
export const orderInvoicesOf = (firm: Firm, doc: StoredEditorDoc) =>
  chainOf(wholeFirm(firm), doc).filter(
    ({ issue }) => issue && !issue.isCancelled && billsOrder(issue.billingType),
  )

/** What a colleague has made of the same order and finished since this draft was begun: the customer would get it twice. */
export function finishedMeanwhile(firm: Firm, draft: StoredEditorDoc): StoredEditorDoc | undefined {
  const type = billingTypeOf(draft)
  if (draft.issue || (type !== 'auftragsbestaetigung' && type !== 'abschlagsrechnung')) return undefined
  return chainOf(wholeFirm(firm), draft).findLast(
    ({ issue, updatedAt }) =>
      issue?.billingType === type && !issue.isCancelled && updatedAt > draft.createdAt,
  )
}

/** Those that no invoice over the whole order has taken off yet: what is billed after it is extra work. */
export function dueDeductionsOf(firm: Firm, doc: StoredEditorDoc) {
  const settled = orderInvoicesOf(firm, doc).flatMap(({ meta }) => computeInvoiceTotals(meta).deductions)
  return deductionsOf(firm, doc).filter(({ number }) => !settled.some((one) => one.number === number))
}

/** The credit notes to an invoice that hold. */
const creditNotesTo = (firm: Firm, invoice: StoredEditorDoc) =>
  editorDocs(wholeFirm(firm))
    .where('sourceId', invoice.id)
    .filter(({ issue }) => issue?.billingType === 'gutschrift' && !issue.isCancelled)

/** What the credit notes to an invoice give back, in cents. */
export const creditedCents = (firm: Firm, invoice: StoredEditorDoc) =>
  creditNotesTo(firm, invoice).reduce(
    (cents, { meta }) => cents + toCents(computeInvoiceTotals(meta).gross),
    0,
  )

/** What reckons with an invoice: undone together with it, its amount would be given back or taken off twice. */
export const standingOn = (firm: Firm, invoice: StoredEditorDoc): StoredEditorDoc[] => [
  ...creditNotesTo(firm, invoice),
  ...chainOf(wholeFirm(firm), invoice).filter(
    ({ issue, meta }) =>
      issue &&
      !issue.isCancelled &&
      computeInvoiceTotals(meta).deductions.some(({ number }) => number === invoice.issue?.number),
  ),
]

/** A final invoice names the whole work, but asked only for the rest. */
function whatStillHolds({ meta }: StoredEditorDoc): string[] {
  const { deductions, due, vat } = computeInvoiceTotals(meta)
  if (deductions.length === 0) return []
  const numbers = deductions.map(({ number }) => number).join(', ')
  const tax = toEuros(deductions.reduce((cents, part) => cents - toCents(part.vat), toCents(vat)))
  return [
    `Was wir davor als Abschlag berechnet haben, gilt weiter (${numbers}). Aufgehoben ist der Rest von ${formatEur(due)}, darin ${formatEur(tax)} Umsatzsteuer.`,
  ]
}

/**
 * The draft of the invoice that undoes another; it is stored only once it has its number. It repeats the figures as
 * they were: with their signs turned, half a cent of tax would be rounded the other way.
 */
export function cancellationOf(session: Session, invoice: StoredEditorDoc): StoredEditorDoc {
  const values = followUpValues(session, invoice, 'stornorechnung', WITHOUT_TERMS, whatStillHolds(invoice))
  return {
    ...values,
    ...newlyKept(),
    id: randomUUID(),
    version: 0,
    createdBy: session.account.id,
    exportedDocumentId: null,
    history: [],
    issue: null,
    sourceId: invoice.id,
  }
}
