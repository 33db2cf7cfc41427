import { activeFacts, formatAmount } from '@vandrel/shared'
import type { BankCheck } from '@vandrel/shared/wire/documentRecord'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { docDate, docTypeInfo } from '@/papers/widgets/rows/docLines'
import { formatBytes } from '@/platform/format'
import { formatDateTime } from '@/platform/time'
import { canReopen } from '@/stores/tasks/deadlineRules'

const joined = (...parts: (string | false | null | undefined)[]) => parts.filter(Boolean).join(' · ')

export const documentSubtitle = (doc: DocumentDetail) =>
  joined(
    docTypeInfo(doc.docType).label,
    doc.sender?.name,
    docDate(doc),
    formatAmount(doc.amountGross, doc.currency),
  )

export const fileLine = ({ fileName, sizeBytes, pageCount, capturedAt, geo }: DocumentDetail) =>
  joined(
    fileName,
    formatBytes(sizeBytes),
    pageCount > 1 && `${pageCount} Seiten`,
    capturedAt && `erfasst ${formatDateTime(capturedAt)}${geo ? ' mit Standort' : ''}`,
  )

/** The server's chips, without those that the screen shows of itself. */
export function extraChips({ chips, docType, isEinvoice }: DocumentDetail) {
  const shown = [
    docTypeInfo(docType).label.toLowerCase(),
    'im papierkorb',
    ...(isEinvoice ? ['e-rechnung'] : []),
  ]
  return chips.filter(({ label }) => !shown.includes(label.toLowerCase()))
}

export const pageLimit = ({ pageCount, pages }: DocumentDetail) => Math.max(pageCount || 0, pages.length, 1)

export const proposedCount = ({ facts }: DocumentDetail) =>
  activeFacts(facts).filter(({ status }) => status === 'proposed').length

export const canEditFacts = ({ status }: DocumentDetail, canWrite: boolean) =>
  canWrite && status !== 'voided' && status !== 'processing'

/** What a form or the editor has made was never read. */
export const canReprocess = ({ source }: DocumentDetail, canWrite: boolean) =>
  canWrite && source !== 'form' && source !== 'editor'

/** Without those that are worked elsewhere: a review in the confirmation bar, a bank alert in its card. */
export const openTasks = ({ tasks, status }: DocumentDetail, bank: BankCheck | null) =>
  tasks.filter(
    (task) =>
      task.status === 'open' &&
      !(task.kind === 'review' && status === 'needs_review') &&
      !bank?.alerts.some(({ taskId }) => taskId === task.id),
  )

/** Until its day, what was ticked off by a slip can be opened again. */
export const finishedEarly = ({ deadlines, status }: DocumentDetail, today: string) =>
  status === 'voided' ? [] : deadlines.filter((one) => canReopen(one) && one.dueDate >= today)

export interface Classification {
  title: string
  docType: string
  caseId: string | null
}

/** Only what differs from the document. */
export function classificationChanges(doc: DocumentDetail, chosen: Classification): Partial<Classification> {
  const title = chosen.title.trim()
  return {
    ...(title && title !== doc.title && { title }),
    ...(chosen.docType && chosen.docType !== doc.docType && { docType: chosen.docType }),
    ...(chosen.caseId !== (doc.case?.id ?? null) && { caseId: chosen.caseId }),
  }
}
