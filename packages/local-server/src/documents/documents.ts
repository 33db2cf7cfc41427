import { randomUUID } from 'node:crypto'
import { formatTwoDecimals, normalizeSearchText, toCents, toEuros } from '@vandrel/shared'
import type { DocumentDetail, DocumentStatus, Fact, HistoryEntry } from '@vandrel/shared/wire/documents'
import type { FilingReason } from '@vandrel/shared/wire/filingSummary'
import {
  everybody,
  firmTable,
  isSession,
  together,
  wholeFirm,
  type Firm,
  type Session,
} from '../core/session'
import { senderName } from '../core/tenants'
import { folders } from '../folders/folders'
import { forbidden, Refusal } from '../http/refusal'
import { log } from '../protection/auditChain'
import { activeFact, dueAmount, euroAmount, wordPattern } from './facts'

export type CellValue = string | number | boolean | null

/** What the server did when it filed a document. */
export interface Filing {
  at: string
  folderId: string
  by: FilingReason
  reason: string
  addedTags: string[]
}

export interface StoredDocument extends Pick<
  DocumentDetail,
  | 'id'
  | 'title'
  | 'docType'
  | 'typeConfidence'
  | 'source'
  | 'mime'
  | 'fileName'
  | 'sizeBytes'
  | 'pages'
  | 'documentDate'
  | 'amountGross'
  | 'isEinvoice'
  | 'tags'
  | 'createdAt'
  | 'capturedAt'
  | 'geo'
  | 'errorMessage'
  | 'summary'
  | 'receivedAt'
  | 'receivedSource'
  | 'receivedQuote'
  | 'filingNo'
> {
  status: DocumentStatus
  sha256: string
  dataClass: NonNullable<DocumentDetail['dataClass']>
  /** The capture it came from: a capture sent twice becomes one document. */
  clientId: string | null
  createdBy: string
  zoneId: string | null
  /** Null until it is filed for the first time; only its uploader sees it until then. */
  folderId: string | null
  caseId: string | null
  /** Set while its project is only that of the folder it was moved into. */
  lentCase: { caseId: string; formerId: string | null } | null
  senderId: string | null
  /** Where each page stood before any was moved; those that were added have numbers of their own. */
  pageOrigins?: number[]
  /** What gave this bill its mark as paid: a reminder that was paid, its `stamp`, or a corrected `sum`. */
  paidWith?: string
  /** What was asked for when it was paid, while a new version asks for less. */
  paidSum?: number
  /** The bookings that had paid it before its mark was taken back. */
  formerBookings?: string[]
  facts: Fact[]
  history: HistoryEntry[]
  /** Values that someone typed into columns of the folder. */
  fieldValues: Record<string, CellValue>
  filing: Filing | null
  /** Held back until its defects are accepted, in euros. */
  retained?: number
  thumbMime: string | null
  trash: { deletedAt: string; deletedBy: string; reason: string | null } | null
}

/** Marks an invoice of which something is retained. */
export const RETENTION_TAG = 'Einbehalt'

/** Through a session: the documents in the folders that the person may see, those in the trash included. */
export const documents = firmTable<StoredDocument>('documents', {
  missing: 'Dieses Dokument gibt es nicht.',
  visibleTo(session) {
    const seen = new Map<string, boolean>()
    return ({ folderId, createdBy }) => {
      if (!folderId) return createdBy === session.account.id
      if (!seen.has(folderId)) seen.set(folderId, folders(session).get(folderId) !== undefined)
      return seen.get(folderId)!
    }
  },
})

/**
 * Papers as they were handed in, under the document's id: all that whoever did so still sees of one that lies where only
 * the office looks.
 */
export const submittedPapers = firmTable<StoredDocument>('submittedPapers', {
  visibleTo:
    ({ account }) =>
    ({ createdBy }) =>
      createdBy === account.id,
})

/** The recognised text of each page, under the document's id; apart, because documents change often. */
export const texts = firmTable<{ id: string; pages: string[] }>('texts', { visibleTo: visibleWithPaper })

export const parties = firmTable<{ id: string; name: string; kind: 'company' | 'person' | 'authority' }>(
  'parties',
  { visibleTo: everybody },
)

/** For `visibleTo` of a table whose records belong to a document, or are kept under its id; also in the trash. */
export function visibleWithPaper(session: Session) {
  const visible = documents(session)
  return ({ id, documentId = id }: { id: string; documentId?: string | null }) =>
    documentId === null || visible.get(documentId) !== undefined
}

/** For `visibleTo` of a table whose records tell of a document: they are hidden, and trashed, with it. */
export function visibleWithDocument(session: Session) {
  const visible = documents(session)
  return ({ documentId }: { documentId: string | null }) =>
    !documentId || visible.get(documentId)?.trash === null
}

const newestFirst = (a: StoredDocument, b: StoredDocument) => (a.createdAt < b.createdAt ? 1 : -1)

/** Newest first, with those in the trash. */
export const allDocumentsOf = (firm: Firm) => documents(firm).sorted(newestFirst)

/** Newest first, without those in the trash. */
export const documentsOf = (firm: Firm) => allDocumentsOf(firm).filter(({ trash }) => !trash)

/** What every count counts: neither trashed nor voided. */
export const counts = ({ trash, status }: StoredDocument) => !trash && status !== 'voided'

/** What the caller has handed in and now sees only as it was then; undefined for all other documents. */
export const onlySubmitted = (firm: Firm, id: string | undefined) =>
  isSession(firm) && !documents(firm).get(id) ? submittedPapers(firm).get(id) : undefined

/** A document to look at, also in the trash; 404 for one that the caller may not see. */
export function findDocument(firm: Firm, id: string | undefined) {
  if (onlySubmitted(firm, id))
    throw forbidden('Das liegt jetzt im Büro. Du kannst es ansehen, aber nicht ändern.')
  return documents(firm).require(id)
}

/** A document to change: 409 while it lies in the trash. */
export function findEditableDocument(firm: Firm, id: string | undefined) {
  const document = findDocument(firm, id)
  if (document.trash) throw new Refusal(409, 'trashed', 'Dieses Dokument liegt im Papierkorb.')
  return document
}

/**
 * Those of many that can be changed, and why the others can't. The refusal of all is that of the first; `check` may
 * throw one, too.
 */
export function sortEditableDocuments(
  firm: Firm,
  ids: readonly string[],
  check?: (document: StoredDocument) => void,
) {
  const editable: StoredDocument[] = []
  const refusals: { id: string; refusal: Refusal }[] = []
  for (const id of ids) {
    try {
      const document = findEditableDocument(firm, id)
      check?.(document)
      editable.push(document)
    } catch (refusal) {
      if (!(refusal instanceof Refusal)) throw refusal
      refusals.push({ id, refusal })
    }
  }
  if (editable.length === 0 && refusals[0]) throw refusals[0].refusal
  return { editable, skipped: refusals.map(({ id, refusal }) => ({ id, reason: refusal.message })) }
}

/** A document to work on: 409 also when it is voided, for nothing brings that back into use. */
export function findValidDocument(firm: Firm, id: string | undefined) {
  const document = findEditableDocument(firm, id)
  if (document.status === 'voided')
    throw new Refusal(409, 'voided', 'Dieses Dokument ist als ungültig markiert.')
  return document
}

export function refuseWhileReading({ status }: StoredDocument) {
  if (status === 'processing') {
    throw new Refusal(409, 'processing', 'Ich lese das Dokument noch. Bitte versuche es gleich noch einmal.')
  }
}

export type DocumentEvent = [action: string, label: string]

/** Changes a document and writes the event into its history: by the person of a session, else by the server. */
export function changeDocument(
  firm: Firm,
  id: string,
  changes: Partial<StoredDocument>,
  event: DocumentEvent,
) {
  const { history } = findDocument(firm, id)
  return together(firm, () => {
    log(firm, event[1], id)
    return documents(firm).patch(id, { ...changes, history: [...history, historyEntry(firm, event)] })
  })
}

export function historyEntry(firm: Firm, [action, label]: DocumentEvent): HistoryEntry {
  const actor = isSession(firm)
    ? { actor: firm.account.name, actorKind: 'user' }
    : { actor: 'Vandrel', actorKind: 'system' }
  return { id: randomUUID(), action, label, ...actor, at: new Date().toISOString() }
}

type FileDetails = Pick<StoredDocument, 'title' | 'mime' | 'fileName' | 'sizeBytes' | 'sha256' | 'createdBy'>

/** When and how a document came in, unless somebody knows better. */
export const receiptAtArrival = (createdAt: string, source: string) => ({
  receivedAt: createdAt,
  receivedSource: (['camera', 'share', 'mail'] as const).find((way) => way === source) ?? ('upload' as const),
  receivedQuote: null,
})

/** The record of a file that has just arrived and is not read yet. */
export function newDocument(details: FileDetails & Partial<StoredDocument>): StoredDocument {
  const { createdAt = new Date().toISOString(), source = 'upload' } = details
  return {
    id: randomUUID(),
    clientId: null,
    zoneId: null,
    folderId: null,
    caseId: null,
    lentCase: null,
    docType: 'sonstiges',
    typeConfidence: 0,
    status: 'processing',
    source,
    pages: [],
    documentDate: null,
    amountGross: null,
    isEinvoice: false,
    senderId: null,
    tags: [],
    createdAt,
    capturedAt: null,
    geo: null,
    dataClass: 'general',
    errorMessage: null,
    summary: null,
    ...receiptAtArrival(createdAt, source),
    filingNo: null,
    facts: [],
    history: [],
    fieldValues: {},
    filing: null,
    thumbMime: null,
    trash: null,
    ...details,
  }
}

export function cameSinceYesterday() {
  const yesterday = new Date(Date.now() - 24 * 3_600_000).toISOString()
  return ({ createdAt }: StoredDocument) => createdAt > yesterday
}

/** Of a document that the caller has already found. */
export const pageTextsOf = (firm: Firm, { id }: StoredDocument): readonly string[] =>
  texts(wholeFirm(firm)).get(id)?.pages ?? []

export const textOf = (firm: Firm, document: StoredDocument) => pageTextsOf(firm, document).join('\n')

/** Whether it is about that person: "Wessels, Gerd" names Gerd Wessels. */
export function namesPerson(firm: Firm, document: StoredDocument, name: string) {
  const words = normalizeSearchText(textOf(firm, document)).split(' ')
  return normalizeSearchText(name)
    .split(' ')
    .every((word) => words.includes(word))
}

export const senderOf = (firm: Firm, { senderId }: StoredDocument) =>
  parties(firm).get(senderId)?.name ?? null

/** A paper of the firm itself goes out, everyone else's came in. */
export const directionOf = (firm: Firm, document: StoredDocument) =>
  senderOf(firm, document)?.toLowerCase().includes(senderName(firm).toLowerCase()) ? 'out' : 'in'

/** What is billed, or given back. */
export const isBill = ({ docType }: StoredDocument) => docType === 'rechnung' || docType === 'gutschrift'

/** Empty without one. */
export const numberOf = ({ facts }: StoredDocument) => activeFact(facts, ['invoice_number'])?.valueText ?? ''

export const ibanOf = ({ facts }: StoredDocument) =>
  activeFact(facts, ['iban'])?.valueText.replace(/\s/g, '').toUpperCase()

/**
 * How much of an invoice stands on earlier ones that we have. Whatever else it takes off was paid without one, as by card.
 */
function billedBefore(scope: Firm, invoice: StoredDocument): number {
  const deducted = (invoice.amountGross ?? 0) - (dueAmount(invoice) ?? 0)
  if (deducted <= 0) return 0
  const firm = wholeFirm(scope)
  // A credit note that is set off names its invoice, too, and counts by itself.
  const lines = textOf(firm, invoice)
    .split('\n')
    .filter((line) => !/gutschrift|storno/i.test(line))
  const cents = documents(firm)
    .where('senderId', invoice.senderId)
    .filter((other) => other.docType === 'rechnung' && counts(other) && numberOf(other) !== numberOf(invoice))
    .reduce((sum, other) => {
      const number = numberOf(other)
      const amount = dueAmount(other) ?? 0
      const pattern = wordPattern(number)
      // "14" is also a day or a quantity: a short number counts beside its amount.
      const isNamed = lines.some(
        (line) => pattern?.test(line) && (number.length > 3 || line.includes(formatTwoDecimals(amount))),
      )
      return isNamed ? sum + toCents(amount) : sum
    }, 0)
  return Math.min(deducted, toEuros(cents))
}

/**
 * What a document adds to a sum in its currency. A credit note takes from it, whether or not it is printed with a minus; on
 * one that was written here, the minus says that it is cancelled. A final invoice repeats what its partial invoices have
 * billed.
 */
export function summedAmount(firm: Firm, document: StoredDocument): number | null {
  const { amountGross, docType } = document
  if (amountGross === null) return null
  const isOurs = document.source === 'editor'
  const amount = isOurs
    ? dueAmount(document)!
    : toEuros(toCents(amountGross) - toCents(billedBefore(firm, document)))
  if (docType !== 'gutschrift') return amount
  return isOurs ? -amount : -Math.abs(amount)
}

/** What it adds to a sum in euros. */
export const countedAmount = (firm: Firm, document: StoredDocument) =>
  euroAmount(document) === null ? 0 : (summedAmount(firm, document) ?? 0)

/** The id of the firm or office of this name; one not met before is remembered. */
export function partyIdFor(firm: Firm, name: string | null): string | null {
  if (!name) return null
  const wanted = normalizeSearchText(name)
  const known = parties(firm).find((party) => normalizeSearchText(party.name) === wanted)
  const kind = /amt\b|behörde|stadt\b/i.test(name) ? 'authority' : 'company'
  return (known ?? parties(firm).add({ name, kind })).id
}
