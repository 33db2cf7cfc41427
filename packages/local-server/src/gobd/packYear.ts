/*
 * Packs one year of the firm's papers into a ZIP for a tax audit: original files, their earlier
 * versions, tables that list them, a log, and an index.xml that describes the tables. packYear
 * selects the papers once and builds both the tables and the file entries from that selection,
 * which keeps the two in step. The export is an event too: it is handed to the log table while the
 * ZIP is being made, but put into yearExports only after the ZIP is closed, so a failed run leaves
 * no entry there.
 */
import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { docTypeLabel, DOCUMENT_STATUS_LABELS, effectiveDate, formatIsoDate } from '@vandrel/shared'
import type { HistoryEntry } from '@vandrel/shared/wire/documents'
import { bookingPeriodOf } from '../checks/bookingPeriod'
import { companyOf } from '../company/company'
import { everybody, firmTable, type Session } from '../core/session'
import {
  allDocumentsOf,
  directionOf,
  historyEntry,
  senderOf,
  summedAmount,
  type StoredDocument,
} from '../documents/documents'
import { currencyOf } from '../documents/facts'
import { openZip, refuseOversizedZip, safeName } from '../exports/zipFile'
import { personalFolderOf } from '../folders/outOfSight'
import { isPurged } from '../protection/retention'
import { berlinTimestamp } from '../schedules/cadence'
import { earlierVersionsOf, type FileVersion } from '../uploads/replaceFile'
import { bytesOfTable, describeTables, fileNameOf, type AuditTable } from './auditTables'

/** Who took which year out. */
export const yearExports = firmTable<HistoryEntry>('yearExports', { visibleTo: everybody })

/**
 * Tables and ZIP entries both take their names from here and must go on doing so. The original
 * name lends only its extension: id "b7" with "Scan.pdf" gives "b7.pdf". A version passes its own
 * id, not its paper's.
 */
const pathOf = ({ id, fileName }: Pick<StoredDocument, 'id' | 'fileName'>) =>
  `Belege/${safeName(id + extname(fileName))}`

/**
 * The procedure document counts with this same filter, so its figures and the export cover the
 * same papers.
 */
export const auditedPapers = (session: Session) =>
  allDocumentsOf(session).filter((document) => !personalFolderOf(session, document))

/** Writes the papers of a year into a ZIP, also the voided and trashed ones: an auditor must see those too. */
export async function packYear(session: Session, year: string, target: string) {
  const all = auditedPapers(session).toReversed()
  const isOfYear = (document: StoredDocument) => effectiveDate(document).startsWith(year)
  // A bill of January may be booked into December: both years need it.
  const papers = all.filter(
    (document) => isOfYear(document) || bookingPeriodOf(session, document).period?.startsWith(year),
  )
  const versions = papers.flatMap((paper) => earlierVersionsOf(session, paper))
  // Counts papers and versions together, before the ZIP is opened or any original is read.
  refuseOversizedZip([...papers, ...versions])
  const isOutgoingInvoice = (document: StoredDocument) =>
    ['rechnung', 'gutschrift'].includes(document.docType) && directionOf(session, document) === 'out'

  const event = historyEntry(session, ['gobd.exported', `Prüfer-Export ${year} erstellt`])
  const tables = [
    paperTable(session, 'Belege', papers),
    paperTable(session, 'Ausgangsrechnungen', papers.filter(isOfYear).filter(isOutgoingInvoice)),
    versionTable(versions),
    logTable(year, all, [...yearExports(session).list(), event]),
  ]
  const { name, city } = companyOf(session)

  const zip = await openZip(target)
  for (const paper of papers) {
    // paperTable tests the same condition and leaves Datei empty, so no row names a file that is
    // absent here.
    if (isPurged(session, paper)) continue // its row and its history are the proof that is left
    await zip.add(pathOf(paper), await readFile(session.server.files.original(paper.id)))
  }
  for (const version of versions)
    await zip.add(pathOf(version), await readFile(session.server.files.original(version.id)))
  for (const table of tables) await zip.add(fileNameOf(table), bytesOfTable(table))
  await zip.add('index.xml', Buffer.from(describeTables({ name, city: city ?? '' }, year, tables)))
  await zip.close()
  yearExports(session).put(event)
}

/**
 * Cells follow the order of the columns. The spread yields exactly two of them, Status and Datei,
 * in both cases, and being in the trash hides the document's own status.
 */
const paperTable = (session: Session, name: string, papers: readonly StoredDocument[]): AuditTable => ({
  name,
  columns: {
    Beleg: 'text',
    Titel: 'text',
    Art: 'text',
    Datum: 'day',
    Absender: 'text',
    Brutto: 'amount',
    Währung: 'text',
    Status: 'text',
    Datei: 'text',
    SHA256: 'text',
  },
  rows: papers.map((paper) => [
    paper.id,
    paper.title,
    docTypeLabel(paper.docType),
    formatIsoDate(effectiveDate(paper)),
    senderOf(session, paper),
    summedAmount(session, paper),
    paper.amountGross === null ? null : currencyOf(paper.facts),
    ...(isPurged(session, paper)
      ? ['Endgültig gelöscht', null]
      : [paper.trash ? 'Im Papierkorb' : DOCUMENT_STATUS_LABELS[paper.status], pathOf(paper)]),
    paper.sha256,
  ]),
})

/** A corrected bill has to be kept as it first came, too. */
const versionTable = (versions: readonly FileVersion[]): AuditTable => ({
  name: 'Versionen',
  columns: { Beleg: 'text', Version: 'text', Zeit: 'text', Datei: 'text', SHA256: 'text' },
  rows: versions.map((version) => [
    version.documentId,
    String(version.versionNo),
    berlinTimestamp(Date.parse(version.createdAt)),
    pathOf(version),
    version.sha256,
  ]),
})

/**
 * Takes every audited paper, not just those of the year, because an old paper may have been
 * changed in it. The year is that of Berlin time: an entry at 2024-12-31T23:30Z happened at 00:30
 * on 1 January there and belongs to 2025. For the same reason an export of 2023 made in 2025 shows
 * up in the log of 2025.
 */
function logTable(year: string, papers: readonly StoredDocument[], firmEvents: HistoryEntry[]): AuditTable {
  const events = [
    ...papers.flatMap(({ id, history }) => history.map((entry) => ({ ...entry, paperId: id }))),
    ...firmEvents.map((entry) => ({ ...entry, paperId: null })),
  ]
  return {
    name: 'Protokoll',
    columns: { Zeit: 'text', Wer: 'text', Was: 'text', Beleg: 'text' },
    rows: events
      .sort((a, b) => a.at.localeCompare(b.at))
      .map(({ at, actor, label, paperId }) => [berlinTimestamp(Date.parse(at)), actor, label, paperId])
      .filter(([time]) => time?.startsWith(year)),
  }
}
