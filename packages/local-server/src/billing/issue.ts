import {
  computeInvoiceTotals,
  formatEur,
  looseText,
  parseIsoDay,
  recipientLines,
  todayIso,
  type OutgoingDocKind,
} from '@vandrel/shared'
import { together, wholeFirm, type Session } from '../core/session'
import { deadlines, deadlinesOf, deriveDeadlines, settleDeadlines } from '../deadlines/deadlines'
import { changeDocument, documents } from '../documents/documents'
import { versionConflict } from '../editor/docRoutes'
import { editorDocs, historyStep, noteStep, outgoingKind, type StoredEditorDoc } from '../editor/editorDocs'
import { filePdf, pdfOf } from '../editor/filePdf'
import { invalid } from '../http/refusal'
import { cancellationOf, nameOf, standingOn } from './followUps'
import { countAsIssued, nextOf, rangeOf } from './numberRanges'
import { forgetPayments } from './payments'
import { readinessOf } from './readiness'

const CANCELLED_TAG = 'storniert'

/**
 * Gives a draft the next number of its type and files its PDF. The number is spent only together with both, so no
 * failure leaves a gap. `confirm` runs in the same step: it refuses, or gives a result that another call was faster with.
 */
async function issue(
  session: Session,
  draft: StoredEditorDoc,
  billingType: OutgoingDocKind,
  confirm: (issued: StoredEditorDoc) => StoredEditorDoc | undefined,
): Promise<StoredEditorDoc> {
  const next = nextOf(rangeOf(session, billingType))
  const date = parseIsoDay(looseText(draft.meta.date)) ? draft.meta.date : todayIso()
  const dueDate = draft.kind === 'invoice' && computeInvoiceTotals({ ...draft.meta, date }).dueDate
  const issued = {
    ...draft,
    meta: { ...draft.meta, billingType, number: next.number, date, ...(dueDate && { dueDate }) },
    issue: { ...next, billingType, pdfDocumentId: '', isCancelled: false },
  }
  const pdf = await pdfOf(session, issued)

  const range = rangeOf(session, billingType)
  if (nextOf(range).number !== next.number) return issue(session, draft, billingType, confirm) // taken meanwhile
  return together(session, () => {
    const earlier = confirm(issued)
    if (earlier) return earlier
    const title = [
      `${outgoingKind(billingType).label} ${next.number}`,
      recipientLines(draft.meta.recipient)[0],
    ]
    const { id: pdfDocumentId } = filePdf(session, issued, pdf, { title: title.filter(Boolean).join(', ') })
    const step = historyStep(session, `Abgeschlossen als ${next.number}`, pdfDocumentId)
    countAsIssued(session, range)
    const final = editorDocs(session).put({
      ...issued,
      issue: { ...issued.issue, pdfDocumentId },
      exportedDocumentId: pdfDocumentId,
      version: draft.version + 1,
      updatedAt: step.at,
      history: [...draft.history, step],
    })
    if (billingType === 'gutschrift') awaitWhatIsOpen(session, final)
    return final
  })
}

/** Asked twice, as after a lost answer, it gives the same number twice. */
export async function finalize(session: Session, doc: StoredEditorDoc, billingType: OutgoingDocKind) {
  if (doc.issue) return doc
  const { missing } = readinessOf(session, doc)
  if (missing.length > 0) throw invalid('meta', `Zum Abschließen fehlt noch: ${missing.join('; ')}.`)
  return issue(session, doc, billingType, () => {
    const now = editorDocs(session).require(doc.id)
    if (now.issue) return now
    if (now.version !== doc.version) throw versionConflict()
    if (billingType === 'gutschrift') refuseIfCancelled(session, now)
  })
}

/** Gives the cancellation invoice; asked twice, the same one. */
export async function cancel(session: Session, invoice: StoredEditorDoc) {
  const { issue: original } = invoice
  if (!original || invoice.kind !== 'invoice' || original.billingType === 'stornorechnung')
    throw invalid('id', 'Stornieren lässt sich nur eine abgeschlossene Rechnung.')
  const earlier = () =>
    editorDocs(wholeFirm(session))
      .where('sourceId', invoice.id)
      .find((doc) => doc.issue?.billingType === 'stornorechnung')

  const made = earlier()
  if (made) return made
  refuseIfReckonedWith(session, invoice)
  return issue(session, cancellationOf(session, invoice), 'stornorechnung', ({ meta }) => {
    const made = earlier()
    if (made) return made
    refuseIfReckonedWith(session, invoice)
    const label = `Storniert mit ${meta.number}`
    noteStep(session, invoice.id, historyStep(session, label), {
      issue: { ...original, isCancelled: true },
    })
    markCancelled(session, original.pdfDocumentId, label)
    if (original.billingType === 'gutschrift') awaitWhatIsOpen(session, invoice)
  })
}

function refuseIfReckonedWith(session: Session, invoice: StoredEditorDoc) {
  const [first] = standingOn(session, invoice)
  if (!first) return
  const { gross } = computeInvoiceTotals(first.meta)
  throw invalid(
    'id',
    first.issue?.billingType === 'gutschrift'
      ? `Dagegen steht schon die ${nameOf(first)} über ${formatEur(gross)}. Storniere zuerst sie, sonst wird der Betrag zweimal erstattet.`
      : `Die ${nameOf(first)} zieht diese Rechnung ab. Storniere zuerst sie, sonst fehlt der Betrag darin.`,
  )
}

/** The draft of a credit note may be older than the cancellation of its invoice. */
function refuseIfCancelled(session: Session, { sourceId }: StoredEditorDoc) {
  const invoice = editorDocs(wholeFirm(session)).get(sourceId)
  if (invoice?.issue?.isCancelled)
    throw invalid(
      'id',
      `Die ${nameOf(invoice)} ist inzwischen storniert. Mit dieser Gutschrift würde der Betrag zweimal erstattet.`,
    )
}

/** A credit note changes what is still to come in for its invoice. */
function awaitWhatIsOpen(session: Session, { sourceId }: StoredEditorDoc) {
  const firm = wholeFirm(session)
  const invoice = documents(firm).get(editorDocs(firm).get(sourceId)?.issue?.pdfDocumentId)
  if (!invoice) return
  deriveDeadlines(firm, invoice)
  settleDeadlines(firm, invoice)
}

/** The filed invoice stays, but nobody waits for its money any more. What came in may pay the one written instead. */
function markCancelled(session: Session, documentId: string, label: string) {
  const firm = wholeFirm(session)
  const filed = documents(firm).get(documentId)
  if (!filed) return
  changeDocument(firm, filed.id, { tags: [...filed.tags, CANCELLED_TAG] }, ['document.cancelled', label])
  forgetPayments(firm, filed)
  for (const { id } of deadlinesOf(firm, filed)) deadlines(firm).patch(id, { status: 'done' })
}
