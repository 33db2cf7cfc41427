import { rmSync } from 'node:fs'
import { addDays, effectiveDate, formatIsoDate, todayIso } from '@vandrel/shared'
import type { PurgeReview } from '@vandrel/shared/wire/documentRecord'
import { firmTable, together, wholeFirm, type Firm, type Session } from '../core/session'
import {
  changeDocument,
  submittedPapers,
  texts,
  visibleWithPaper,
  type StoredDocument,
} from '../documents/documents'
import { lawFileKeptUntil } from '../law/lawCases'
import { documentNotes } from '../notes/documentNotes'
import { dropVersions } from '../uploads/replaceFile'
import { holdsOf } from './holds'

const DAYS_IN_TRASH = 30

/** § 147 AO: eight years for what is booked, six for business letters. Other types depend on their content. */
const YEARS_TO_KEEP = new Map([
  ...['rechnung', 'gutschrift', 'quittung', 'kontoauszug'].map((type) => [type, 8] as const),
  ...['mahnung', 'bestellung', 'auftragsbestaetigung'].map((type) => [type, 6] as const),
])

/** What a purge review has decided, under the document's id. */
const decisions = firmTable<{ id: string; keptUntil?: string; purged?: true }>('purgeDecisions', {
  visibleTo: visibleWithPaper,
})

export const isPurged = (firm: Firm, { id }: StoredDocument) => decisions(firm).get(id)?.purged ?? false

/** The period begins with the end of the year that the document is of. What is in a mandate's file stays as long as it. */
export function retentionOf(firm: Firm, document: StoredDocument) {
  const years = YEARS_TO_KEEP.get(document.docType)
  const ownEnd = years ? `${Number(effectiveDate(document).slice(0, 4)) + years}-12-31` : ''
  const fileEnd = lawFileKeptUntil(firm, document.caseId) ?? ''
  const [until, period] =
    fileEnd > ownEnd ? [fileEnd, '6 Jahre, § 50 BRAO'] : [ownEnd, `${years} Jahre, § 147 AO`]
  if (!until)
    return {
      label: 'Für diesen Dokumenttyp ist keine Frist hinterlegt.',
      running: false,
      isOver: false,
      until,
    }
  const running = until >= todayIso()
  const label = running
    ? `Aufbewahren bis ${formatIsoDate(until)} (${period})`
    : `Die Aufbewahrungsfrist ist am ${formatIsoDate(until)} abgelaufen.`
  return { label, running, isOver: !running, until }
}

/** The first day on which a trashed document is proposed for deletion, unless a hold is on it then. */
export function purgeReviewFrom(firm: Firm, document: StoredDocument, deletedAt: string): string {
  const { until } = retentionOf(firm, document)
  const { keptUntil = '' } = decisions(firm).get(document.id) ?? {}
  const days = [
    addDays(todayIso(new Date(deletedAt)), DAYS_IN_TRASH + 1),
    until && addDays(until, 1),
    keptUntil,
  ]
  return days.sort().at(-1)!
}

/** The question that is open for the document today. It needs no record of its own, and goes by the document's id. */
export function purgeReviewOf(firm: Firm, document: StoredDocument): PurgeReview | null {
  const { id, trash } = document
  const { keptUntil = '', purged } = decisions(firm).get(id) ?? {}
  const { running, isOver } = retentionOf(firm, document)
  if (purged || running || keptUntil > todayIso() || holdsOf(firm, id).length > 0) return null
  if (trash)
    return purgeReviewFrom(firm, document, trash.deletedAt) <= todayIso()
      ? { taskId: id, kind: 'purge' }
      : null
  return isOver ? { taskId: id, kind: 'retention' } : null
}

export function keepAnotherYear(session: Session, { id }: StoredDocument) {
  together(session, () => {
    decisions(session).put({ id, keptUntil: addDays(todayIso(), 365) })
    changeDocument(session, id, {}, ['document.kept', 'Löschprüfung: behalten'])
  })
}

/** Removes files and content; the record stays, with its history, as proof. */
export function purgeDocument(session: Session, { id }: StoredDocument) {
  const firm = wholeFirm(session)
  const content = { facts: [], pages: [], tags: [], fieldValues: {}, summary: null, amountGross: null }
  const versionIds = together(session, () => {
    decisions(firm).put({ id, purged: true })
    for (const rows of [texts(firm), submittedPapers(firm)]) rows.remove(id)
    for (const note of documentNotes(firm).where('documentId', id)) documentNotes(firm).remove(note.id)
    changeDocument(session, id, { ...content, filing: null, thumbMime: null }, [
      'document.purged',
      'Endgültig gelöscht',
    ])
    return dropVersions(firm, id)
  })
  const { files } = session.server
  for (const path of [files.thumb(id), ...[id, ...versionIds].map(files.original)])
    rmSync(path, { force: true })
}
