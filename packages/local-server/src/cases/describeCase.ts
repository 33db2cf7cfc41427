/*
 * Describes a project in two depths: a short record, and a detail that spreads that record and
 * adds documents, deadlines, tasks, trade fields and totals. Documents and deadlines are read
 * through the session, so the figures depend on who asks. The totals split the bills into incoming
 * ones and the rest, and add up each part in cents.
 */
import { tagsWithPaid, toCents, toEuros, type IndustryPack } from '@vandrel/shared'
import type { CaseDetail, CaseRecord, CaseTotals } from '@vandrel/shared/wire/cases'
import { sourceOf } from '../billing/payments'
import { wholeFirm, type Session } from '../core/session'
import { deadlines, describeDeadline, soonestFirst } from '../deadlines/deadlines'
import { copiesOf, isFurtherCopy } from '../documents/copies'
import { describeSummary } from '../documents/describeDocument'
import {
  countedAmount,
  counts,
  directionOf,
  documents,
  documentsOf,
  isBill,
  RETENTION_TAG,
  type StoredDocument,
} from '../documents/documents'
import { isStruck } from '../law/deadlineBook'
import { describeTask, tasksFor } from '../tasks/tasks'
import { detailFieldsOf, fileNumberOf, type StoredCase } from './cases'

export function describeCase(session: Session, stored: StoredCase): CaseRecord {
  // `createdAt` and `details` are taken out so that the spread below doesn't carry them to the top
  // level. The details return under `meta`, and the date is the start value of `lastActivity`,
  // which a project without documents therefore keeps.
  const { createdAt, details = {}, ...record } = stored
  const inside = documents(session).where('caseId', record.id).filter(counts)
  const open = deadlines(session)
    .where('caseId', record.id)
    .filter(({ status }) => status === 'open')
  return {
    ...record,
    number: fileNumberOf(stored),
    documentCount: inside.length,
    openDeadlines: open.length,
    lastActivity: inside.reduce(
      (latest, one) => (one.createdAt > latest ? one.createdAt : latest),
      createdAt,
    ),
    meta: { details },
  }
}

export function describeCaseDetail(
  session: Session,
  packs: readonly IndustryPack[],
  record: StoredCase,
): CaseDetail {
  const inside = documentsOf(session).filter((one) => one.caseId === record.id && counts(one))
  // Sorted once for both lists. `withStatus` filters into a new array, so the `reverse()` that
  // puts the done ones in the opposite order leaves this one as it is.
  const ofCase = deadlines(session).where('caseId', record.id).toSorted(soonestFirst)
  // `caseName` is set to undefined, which JSON leaves out: inside its own project the name would
  // only be repeated.
  const withStatus = (wanted: 'open' | 'done') =>
    ofCase
      .filter((one) => one.status === wanted && !isStruck(session, one))
      .map((one) => ({ ...describeDeadline(session, one), caseName: undefined }))
  // A task follows its document: the project where the document lies now goes before the task's
  // own `caseId`. That one decides only where the document isn't found or lies in no project.
  return {
    ...describeCase(session, record),
    documents: inside.map((document) => describeSummary(session, document)),
    deadlines: withStatus('open'),
    doneDeadlines: withStatus('done').reverse(),
    tasks: tasksFor(session)
      .filter(
        ({ documentId, caseId }) => (documents(session).get(documentId)?.caseId ?? caseId) === record.id,
      )
      .map((task) => describeTask(session, task)),
    details: detailFieldsOf(packs, record),
    totals: totalsOf(session, inside),
  }
}

function totalsOf(session: Session, inside: readonly StoredDocument[]): CaseTotals {
  // A copy counts where the first one lies in no project, or in another.
  const copiesHere = (bill: StoredDocument) =>
    copiesOf(session, bill).filter(({ caseId }) => caseId === bill.caseId)
  const bills = inside.filter((one) => isBill(one) && !isFurtherCopy(session, one, copiesHere(one)))
  const incoming = bills.filter((one) => directionOf(session, one) === 'in')
  // Each incoming bill has exactly one kind of cost, so the categories together make up
  // `invoicedGross`.
  const kinds = [...new Set(incoming.map(kindOfCost))]
  // `documents` counts everything inside, also what is no bill and further copies, while the sums
  // use `bills` alone. Whatever isn't incoming counts as outgoing unless it is undone.
  return {
    documents: inside.length,
    invoicedGross: grossOf(session, incoming),
    outgoingGross: grossOf(
      session,
      bills.filter((one) => !incoming.includes(one) && !isUndone(session, one)),
    ),
    categories: kinds
      .map((label) => ({
        label,
        gross: grossOf(
          session,
          incoming.filter((one) => kindOfCost(one) === label),
        ),
      }))
      .sort((a, b) => b.gross - a.gross),
  }
}

/** Cancelled, or a cancellation itself. */
function isUndone(session: Session, invoice: StoredDocument): boolean {
  // Looked up with the view of the whole firm, so that a cancellation doesn't hinge on what this
  // person may see. A bill without a source has no `issue` and counts as not undone. Since the
  // cancelled invoice and its cancellation are both left out, neither changes the outgoing sum.
  const issue = sourceOf(wholeFirm(session), invoice)?.issue
  return issue?.isCancelled === true || issue?.billingType === 'stornorechnung'
}

/** The first tag says what was bought, save those that only tell of its payment. */
const kindOfCost = ({ tags }: StoredDocument) =>
  tagsWithPaid(tags, false).find((tag) => tag !== RETENTION_TAG) ?? 'Sonstiges'

const grossOf = (session: Session, documents: readonly StoredDocument[]) =>
  toEuros(documents.reduce((sum, document) => sum + toCents(countedAmount(session, document)), 0))
