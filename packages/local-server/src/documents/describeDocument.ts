/*
 * Turns a stored document into what the client shows: a summary for lists, a detail for the open
 * paper, a filing report, and a reduced view for somebody who handed a paper in. The detail builds
 * on the summary and the reduced view on the detail, so a field added below appears further up as
 * well. Names, folders, deadlines and links are looked up through the given firm or session on
 * each call, and nothing is written.
 */
import { docTypeLabel, formatComingDay, todayIso } from '@vandrel/shared'
import type { DocumentChip, DocumentDetail, DocumentSummary } from '@vandrel/shared/wire/documents'
import type { FilingSummary } from '@vandrel/shared/wire/filingSummary'
import { cases, fileNumberOf } from '../cases/cases'
import { isSession, wholeFirm, type Firm, type Session } from '../core/session'
import { deadlinesOf, describeDeadline, soonestFirst } from '../deadlines/deadlines'
import { whyNotToPay } from '../deadlines/whyNotToPay'
import { fieldValue } from '../folders/fieldValues'
import { describePlace, folders } from '../folders/folders'
import { linksOf } from '../links/links'
import { describeTask, tasks } from '../tasks/tasks'
import { versionsOf } from '../uploads/replaceFile'
import { documents, parties, senderOf, textOf, type StoredDocument } from './documents'
import { currencyOf, missingFields } from './facts'

const PREVIEW_CHARACTERS = 2000

export function describeSummary(firm: Firm, document: StoredDocument) {
  // Sender and case are optional: where the lookup finds none, the summary says null.
  const sender = parties(firm).get(document.senderId)
  const project = cases(firm).get(document.caseId)
  // A document without pages yet is given as one page long, never as zero.
  const summary: DocumentSummary = {
    id: document.id,
    title: document.title,
    docType: document.docType,
    typeConfidence: document.typeConfidence,
    // In the trash it waits for nobody; fetched back, it asks again.
    status: document.trash && document.status === 'needs_review' ? 'filed' : document.status,
    source: document.source,
    mime: document.mime,
    pageCount: Math.max(1, document.pages.length),
    documentDate: document.documentDate,
    amountGross: document.amountGross,
    currency: currencyOf(document.facts),
    isEinvoice: document.isEinvoice,
    sender: sender ? { id: sender.id, name: sender.name } : null,
    case: project
      ? { id: project.id, name: project.name, number: fileNumberOf(project), kind: project.kind }
      : null,
    tags: document.tags,
    chips: chipsOf(firm, document),
    createdAt: document.createdAt,
  }
  // Added after the typed summary, and passed on by describeDetail too through its spread.
  return { ...summary, dataClass: document.dataClass }
}

export function describeDetail(firm: Firm, document: StoredDocument): DocumentDetail {
  // The text is cut to the first 2,000 characters; the full text isn't part of the answer.
  return {
    ...describeSummary(firm, document),
    fileName: document.fileName,
    sizeBytes: document.sizeBytes,
    sha256: document.sha256,
    pages: document.pages,
    capturedAt: document.capturedAt,
    geo: document.geo,
    errorMessage: document.errorMessage,
    summary: document.summary,
    textPreview: textOf(firm, document).slice(0, PREVIEW_CHARACTERS),
    receivedAt: document.receivedAt,
    receivedSource: document.receivedSource,
    receivedQuote: document.receivedQuote,
    filingNo: document.filingNo,
    folder: describePlace(firm, document.folderId),
    facts: document.facts,
    links: linksOf(firm, document),
    deadlines: deadlinesOf(firm, document)
      .sort(soonestFirst)
      .map((one) => describeDeadline(firm, one)),
    tasks: tasks(firm)
      .where('documentId', document.id)
      .map((task) => describeTask(firm, task)),
    history: historyFor(firm, document),
    organizedSummary: describeFiling(firm, document),
  }
}

/** Guests aren't told to which others a paper went by link, or who sent it by one. */
function historyFor(firm: Firm, { history }: StoredDocument) {
  // A Firm need not be a session. Without one there is no role, so the history stays whole.
  const isGuest = isSession(firm) && firm.role === 'guest'
  return isGuest ? history.filter(({ action }) => !action.startsWith('document.link_')) : history
}

/** What somebody has handed in, and how it stands today. What the office has done with it since is the office's. */
export function describeSubmitted(session: Session, paper: StoredDocument): DocumentDetail {
  // The given paper may differ from the stored one, so status and history are read again from the
  // whole firm. Approvals made since then show up that way.
  const { status, history } = documents(wholeFirm(session)).require(paper.id)
  // The anchors let just these two actions through, not others that begin alike.
  const decisions = history.filter(({ action }) => /^approval\.(approved|rejected)$/.test(action))
  // The overrides must follow the spread, or the detail's chips, deadlines and summary would show
  // through. The text comes from the first entry of versionsOf, and of the paper's own history
  // just the first event is kept, followed by the decisions.
  return {
    // Its question is for those who may answer it.
    ...describeDetail(session, { ...paper, status: status === 'needs_review' ? 'filed' : status }),
    chips: [],
    deadlines: [],
    textPreview: versionsOf(session, paper)[0]!.text.slice(0, PREVIEW_CHARACTERS),
    history: [...paper.history.slice(0, 1), ...decisions],
    organizedSummary: null,
  }
}

/** What was done with the document; it names the place where the document lies now. */
export function describeFiling(firm: Firm, document: StoredDocument): FilingSummary | null {
  const { filing, docType, facts, source } = document
  // Nothing was filed, so there is nothing to report.
  if (!filing) return null
  const place = describePlace(firm, document.folderId)
  // The stored reason explains the folder chosen at filing. If the paper lies elsewhere now, that
  // reason no longer fits, and the place is put down to a user without a reason.
  const why = filing.folderId === document.folderId ? filing : { by: 'user' as const, reason: '' }
  // Joins each column of the present folder with the paper's value for it. A paper in no folder
  // gets no cells.
  const cells = (folders(firm).get(document.folderId)?.fields ?? []).map((field) => ({
    ...field,
    ...fieldValue(firm, document, field),
  }))
  // Of the cells, those that rest on a fact are reported, so a column without a value read from
  // the paper is left out. Rejected links are dropped, while those still open to a decision stay
  // with their status.
  return {
    text: filingText(firm, document),
    at: filing.at,
    folder: place && { ...place, by: why.by, reason: why.reason },
    fields: cells
      .filter(({ factId }) => factId)
      .map(({ key, label, text, page }) => ({ key, label, text, page })),
    tags: { added: filing.addedTags },
    links: linksOf(firm, document)
      .filter(({ status }) => status !== 'rejected')
      .map(({ other, label, status }) => ({ documentId: other.id, label, title: other.title, status })),
    deadlines: deadlinesOf(firm, document)
      .sort(soonestFirst)
      .map(({ id, kind, dueDate }) => ({ id, kind, title: document.title, dueDate })),
    // Of what was written here, nothing had to be read.
    missing: source === 'editor' ? [] : missingFields(docType, facts).map((label) => ({ label })),
    deviations: [],
  }
}

function filingText(firm: Firm, document: StoredDocument): string {
  // For this type the sender isn't mentioned, even if one is known.
  if (document.docType === 'sonstiges') return 'Ich konnte nicht erkennen, was für ein Dokument das ist.'
  const sender = senderOf(firm, document)
  // Without a sender the words after the type fall away and the sentence still holds.
  return `Ich habe das Dokument als ${docTypeLabel(document.docType)}${sender ? ` von ${sender}` : ''} erkannt.`
}

function chipsOf(firm: Firm, document: StoredDocument): DocumentChip[] {
  // The trash outweighs everything: no deadline is shown beside it.
  if (document.trash) return [{ label: 'Im Papierkorb', tone: 'rose' }]
  // Only open deadlines count, and of those the soonest; the rest are left to the detail.
  const [next] = deadlinesOf(firm, document)
    .filter(({ status }) => status === 'open')
    .sort(soonestFirst)
  if (!next) return []
  // Asked only once an open deadline exists, so a paper without one shows no reason either.
  const whyNot = whyNotToPay(firm, document)
  // Up to two chips, the reason not to pay first. The days compare as strings because ISO dates
  // sort by time: one due yesterday turns rose, one due today is still yellow.
  return [
    ...(whyNot ? [{ label: whyNot, tone: 'rose' as const }] : []),
    {
      label: `bis ${formatComingDay(next.dueDate, todayIso())}`,
      tone: next.dueDate < todayIso() ? 'rose' : 'yellow',
    },
  ]
}
