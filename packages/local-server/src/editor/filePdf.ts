import {
  computeInvoiceTotals,
  docTypeById,
  fileTitle,
  formatEur,
  formatNumber,
  looseText,
  outwardTitle,
  recipientLines,
  todayIso,
  type DocTypeId,
} from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import { cases } from '../cases/cases'
import { together, wholeFirm, type Firm, type Session } from '../core/session'
import { senderName } from '../core/tenants'
import { deriveDeadlines } from '../deadlines/deadlines'
import { documents, historyEntry, partyIdFor, type StoredDocument } from '../documents/documents'
import { newFact, summarizeFacts } from '../documents/facts'
import { fileWrittenPdf } from '../filing/fileWrittenPdf'
import { runFileTool } from '../fileTools/runFileTool'
import { folders, projectIdOf } from '../folders/folders'
import { safeName } from '../exports/zipFile'
import type { WrittenPdf } from '../pdf/writeLetters'
import { documentWithFile, sha256Of } from '../uploads/intake'
import { editorDocs, outgoingKind, signOf, type StoredEditorDoc } from './editorDocs'
import { dayOf, letterOf } from './letterOf'

export const pdfOf = (firm: Firm, ...docs: StoredEditorDoc[]) =>
  runFileTool(
    firm.server,
    'writeLetters',
    docs.map((doc) => letterOf(firm, doc)),
  )

/** An offer or invoice counts as one only when it is final: a draft must not turn up among the open invoices. */
function docTypeOf(firm: Firm, { issue, kind, sourceId }: StoredEditorDoc): DocTypeId {
  // A cancellation counts against its own kind: as a negative invoice it would double a credit note.
  if (issue?.billingType === 'stornorechnung')
    return docTypeOf(firm, editorDocs(wholeFirm(firm)).require(sourceId))
  if (issue) return outgoingKind(issue.billingType).docType
  return kind === 'letter' ? 'brief' : kind === 'report' ? 'protokoll' : 'sonstiges'
}

/**
 * Whoever has moved a letter's paper, say to those about the staff, means its corrected version, too. A project that the
 * letter was given since is newer than the paper's.
 */
function chosenPlace(session: Session, doc: StoredEditorDoc) {
  const former = doc.issue ? undefined : documents(session).get(doc.exportedDocumentId)
  if (!former?.filing) return {}
  const { filing, folderId, dataClass, caseId, lentCase } = former
  const isChosen = filing.folderId !== folderId || filing.by === 'kept'
  if (!isChosen) return {}
  const { filedCaseId = doc.caseId } = doc
  const firm = wholeFirm(session)
  const folder = folders(firm).get(folderId)
  const project = folder && projectIdOf(firm, folder)
  // Many write the next client's letter over the last one's, whose file others may read.
  if (filedCaseId !== doc.caseId && project && project !== doc.caseId) return {}
  return { folderId, dataClass, ...(filedCaseId === doc.caseId && { caseId, lentCase }) }
}

/** Who may not see the rents must not read in the archive what a tenant owes. */
function placeForAdmins(firm: Firm, { isForAdmins }: StoredEditorDoc) {
  const folder = isForAdmins && folders(wholeFirm(firm)).where('packKey', 'vermieter/mieterpost')[0]
  return folder ? { folderId: folder.id } : {}
}

/** Puts a document's PDF into the archive. Nothing has to be read: its facts are known. */
export function filePdf(
  session: Session,
  doc: StoredEditorDoc,
  pdf: WrittenPdf,
  { title = outwardTitle(doc), ...details }: Partial<StoredDocument> = {},
): StoredDocument {
  const docType = docTypeOf(session, doc)
  const facts = factsOf(session, doc, docType)
  const { documentDate, amountGross } = summarizeFacts(facts)
  return together(session, () => {
    const filed = fileWrittenPdf(session, pdf, {
      title: title.slice(0, 200),
      fileName: `${safeName(fileTitle({ title, meta: doc.meta }, doc.issue?.number))}.pdf`,
      createdBy: session.account.id,
      source: 'editor',
      docType,
      dataClass: doc.issue && doc.kind === 'invoice' ? 'finance' : 'general',
      facts,
      documentDate,
      amountGross,
      senderId: partyIdFor(session, senderName(session)),
      caseId: cases(session).get(doc.caseId)?.id ?? null,
      history: [historyEntry(session, ['document.created', 'Geschrieben'])],
      ...placeForAdmins(session, doc),
      ...chosenPlace(session, doc),
      ...details,
    })
    deriveDeadlines(session, filed)
    return filed
  })
}

/** The same for what people ask for again when its answer got lost: the same letter leads to the paper there is. */
export const filePdfOnce: typeof filePdf = (session, doc, pdf, details) =>
  documentWithFile(session, sha256Of(pdf.bytes)) ?? filePdf(session, doc, pdf, details)

/** A supplier's order confirmation is read for its net sum; the firm's own has the one of its offer, too. */
const GROSS = { key: 'total_gross', label: 'Brutto', type: 'money' } as const

function factsOf(firm: Firm, doc: StoredEditorDoc, docType: DocTypeId): Fact[] {
  const { title, meta, issue, sourceId } = doc
  const money = (euros: number) => formatEur(signOf(doc) * euros)
  const totals = computeInvoiceTotals(meta)
  // A cancellation takes back what its invoice asked for, which is less than the work when partial invoices came before.
  const cancelled = issue?.billingType === 'stornorechnung' && editorDocs(wholeFirm(firm)).get(sourceId)
  const { prepaid, due } = cancelled ? computeInvoiceTotals(cancelled.meta) : totals
  const date = dayOf(meta.date) || dayOf(todayIso())
  const isOwed = issue?.billingType !== 'gutschrift' && totals.due > 0
  const known: Record<string, string | false | null | undefined> = {
    sender: senderName(firm),
    recipient: recipientLines(meta.recipient)[0],
    subject: looseText(meta.subject) || title,
    reference: looseText(meta.reference),
    invoice_number: issue?.number,
    offer_number: issue?.number,
    order_number: docType === 'auftragsbestaetigung' && issue?.number,
    ...Object.fromEntries(
      ['invoice', 'offer', 'confirmation', 'letter', 'meeting', 'document'].map((what) => [
        `${what}_date`,
        date,
      ]),
    ),
    service_period_start: dayOf(meta.serviceDate),
    valid_until: dayOf(meta.validUntil),
    total_net: money(totals.net),
    total_tax: money(totals.vat),
    total_gross: money(totals.gross),
    prepaid: prepaid !== 0 && money(prepaid),
    amount_due: prepaid !== 0 && money(due),
    due_date: isOwed && dayOf(totals.dueDate),
    skonto_percent: totals.skonto && formatNumber(totals.skonto.percent),
    skonto_date: totals.skonto && dayOf(totals.skonto.until),
  }
  const { fields } = docTypeById(docType)
  return (docType === 'auftragsbestaetigung' ? [...fields, GROSS] : fields).flatMap((field) => {
    const text = known[field.key]
    return text
      ? newFact(field, text, {
          source: 'form',
          status: 'confirmed',
          confidence: 1,
          page: null,
          bbox: null,
          quote: null,
        })
      : []
  })
}
