/*
 * Turns the content read from a file into the state of its document and sets off what depends on
 * it. Type and facts are worked out first; then the changes, the filing, the deadlines, the review
 * and the workflows follow within one together call, and at last the uploader is told. A file that
 * can't be read ends in markUnreadable instead. Both ways begin only from the status 'processing'
 * and leave it, so a second result for the same reading changes nothing.
 */
import { docTypeLabel } from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import { companyOf } from '../company/company'
import { sessionIn, together, type Firm } from '../core/session'
import { deriveCopies, deriveDeadlines, withdrawDeadline } from '../deadlines/deadlines'
import {
  changeDocument,
  documents,
  partyIdFor,
  submittedPapers,
  texts,
  type StoredDocument,
} from '../documents/documents'
import { activeFact, isActive, summarizeFacts, titleAfter, titleByFacts } from '../documents/facts'
import { fileDocument } from '../filing/fileDocument'
import { followCorrectedSum, markLikeCopy, markLikeReminder } from '../filing/paidMark'
import { moveToNamedProject } from '../filing/projectOfPaper'
import { proposeLinks } from '../links/links'
import { supplierOf } from '../lookups/lookups'
import { checkBankAccount } from '../protection/bankCheck'
import { notify } from '../notifications/notifications'
import { questionFor, SURE } from '../tasks/reviewQuestion'
import { askForReview, closeReview } from '../tasks/reviews'
import { startMatching } from '../workflows/runs'
import { classifyText } from './classify'
import type { TextLine } from './pdfReader'
import type { FileContent } from './readContent'
import { einvoiceType, factsOf } from './readFacts'
import { countFromReceipt } from './reckonFacts'

/**
 * Counted in characters for one page; what goes beyond is cut off and the page is kept.
 */
const PAGE_TEXT_MAX = 200_000

export function markUnreadable(firm: Firm, id: string) {
  if (documents(firm).get(id)?.status !== 'processing') return
  const errorMessage = 'Die Datei ist beschädigt oder geschützt und lässt sich nicht lesen.'
  together(firm, () => {
    const failed = changeDocument(firm, id, { status: 'error', errorMessage }, [
      'document.failed',
      'Konnte nicht gelesen werden',
    ])
    fileDocument(firm, failed, { keepsPlace: true })
  })
}

/** Lays what was read over the document as it is now. */
export function applyReading(firm: Firm, id: string, content: FileContent) {
  const document = documents(firm).get(id)
  if (document?.status !== 'processing') return
  const { lines, pages, einvoice } = content
  // The type has to be settled first, because the facts are looked for by type. The stored
  // document still has its old one, hence the new docType is passed along below.
  const { docType, confidence } = typeOf(document, content)
  const found = factsOf(document, docType, content, companyOf(firm))
  const facts = countFromReceipt({ ...document, docType }, found, lines.map(({ text }) => text).join(' '))
  const now = { docType, facts }
  // The sender leaves the summary because it is stored as a party's id, under the supplier's label
  // where one is found.
  const { sender, ...summary } = summarizeFacts(facts)
  const supplier = supplierOf(firm, sender, activeFact(facts, ['vat_id'])?.valueText)
  const isNamed = document.filing || document.mime === 'message/rfc822' // by its subject
  // This one value decides several things below: a question means 'needs_review' and a review,
  // none means 'filed' and the workflows for filed papers.
  const question = questionFor({ docType, typeConfidence: confidence, facts }, lines.length > 0)

  const filed = together(firm, () => {
    texts(firm).put({ id, pages: pageTexts(lines) })
    const changes: Partial<StoredDocument> = {
      ...summary,
      docType,
      typeConfidence: confidence,
      title: isNamed ? titleAfter(document, now) : (titleByFacts(now) ?? document.title),
      status: question ? 'needs_review' : 'filed',
      errorMessage: null,
      pages,
      isEinvoice: einvoice !== null,
      facts,
      senderId: partyIdFor(firm, supplier?.label ?? sender),
      dataClass: docType === 'lohnabrechnung' ? 'personnel' : document.dataClass,
    }
    // From here on, document is still the state before this reading, while read, placed, followed
    // and after each build on the one before. The steps that compare old with new need the old
    // state, so the names can't be swapped freely.
    const read = changeDocument(firm, id, changes, ['document.read', `Gelesen als ${docTypeLabel(docType)}`])
    // A paper just split from a stack may be moved to another place; one that was filed before
    // keeps its own, even if it once came from a stack.
    const isFromStack = !document.filing && document.history.some(({ action }) => action === 'document.split')
    const placed = fileDocument(firm, read, { keepsPlace: !isFromStack })
    // A paper read again can only have its sum corrected. A new one may first move to the project
    // it names and is then checked as a reminder.
    const followed = document.filing
      ? followCorrectedSum(firm, document, placed)
      : markLikeReminder(firm, moveToNamedProject(firm, placed))
    const after = markLikeCopy(firm, followed)
    deriveDeadlines(firm, after)
    deriveCopies(firm, document)
    // The wrong file, once taken back, asks for nothing. A better copy of the same may only be harder to read.
    const isTakenBack = document.history.at(-1)?.action === 'document.restored'
    // True for a fact that counted before and has no counting successor under the same key: an old
    // due_date, say, when the new reading finds none.
    const isGone = (fact: Fact) => isActive(fact) && !activeFact(after.facts, [fact.key])
    if (isTakenBack) for (const fact of document.facts.filter(isGone)) withdrawDeadline(firm, after, fact)
    checkBankAccount(firm, after)
    proposeLinks(firm, after)
    if (question) askForReview(firm, after, question)
    else closeReview(firm, id)
    // A new paper without a question starts both workflows, a new one with a question only the
    // first, and a paper read again with a question neither.
    if (!document.filing) startMatching(firm, id, 'document.received')
    if (!question) startMatching(firm, id, 'document.filed')
    return after
  })
  // Looked up after the filing, since the place the paper ended up in decides whether its uploader
  // can see it.
  const uploader = sessionIn(firm, filed.createdBy)
  const isSeen = uploader && documents(uploader).get(id)
  // It lies where only others look: without a word of it, its uploader would take it for lost, and hand it in again.
  if (uploader && !isSeen && !document.filing) submittedPapers(firm).put(filed)
  if (question && isSeen) {
    notify(firm, filed.createdBy, {
      kind: 'review',
      title: 'Bitte kurz prüfen',
      body: filed.title,
      href: `/dokument/${id}`,
    })
  }
}

/**
 * Goes from the surest source to the weakest: a person's word, an e-invoice, a type accepted
 * earlier, and last the text with the file name. An accepted type comes back with at least SURE,
 * even if it was first guessed with less. 'sonstiges' is no such answer and is guessed anew.
 */
export function typeOf(document: StoredDocument, { lines, einvoice }: FileContent) {
  const known = { docType: document.docType, confidence: document.typeConfidence }
  if (known.confidence === 1) return known // somebody said so
  if (einvoice) return { docType: einvoiceType(einvoice), confidence: 0.99 }
  const wasAccepted =
    known.confidence >= SURE || document.history.some(({ action }) => action === 'document.filed')
  if (wasAccepted && known.docType !== 'sonstiges')
    return { ...known, confidence: Math.max(known.confidence, SURE) }
  return classifyText(
    lines.map(({ text }) => text),
    document.fileName,
  )
}

/**
 * Gives one string for each page, counted by the page of the last line, so the lines have to come
 * in page order. Lines on pages 1 and 3 give three strings, the second one empty; no lines give an
 * empty list.
 */
function pageTexts(lines: TextLine[]): string[] {
  const pages = Array.from({ length: lines.at(-1)?.page ?? 0 }, (): string[] => [])
  for (const { page, text } of lines) pages[page - 1]?.push(text)
  return pages.map((page) => page.join('\n').slice(0, PAGE_TEXT_MAX))
}
