import { readFile } from 'node:fs/promises'
import { formatEur, normalizeEditorDoc, positionSums, XLSX_MIME } from '@vandrel/shared'
import type { EditorExport, EvidenceResult } from '@vandrel/shared/wire/editor'
import { together, wholeFirm, type Session } from '../core/session'
import type { Api } from '../core/subject'
import {
  changeDocument,
  counts,
  documents,
  findValidDocument,
  type StoredDocument,
} from '../documents/documents'
import { sendFile } from '../documents/fileRoutes'
import { runFileTool } from '../fileTools/runFileTool'
import { Input, readInput } from '../http/input'
import { invalid, notHere } from '../http/refusal'
import { writeXlsx } from '../office/writeXlsx'
import { links, linksOf } from '../links/links'
import { sessionsIn } from '../people/colleagues'
import type { WrittenPdf } from '../pdf/writeLetters'
import { tellApprovers } from '../tasks/approvals'
import { isUnfinished, tasks } from '../tasks/tasks'
import { sha256Of } from '../uploads/intake'
import { versionsOf } from '../uploads/replaceFile'
import { editorDocs, historyStep, noteStep, type StoredEditorDoc } from './editorDocs'
import { filePdf, filePdfOnce, pdfOf } from './filePdf'
import { cellsOf, childrenOf, letterOf, POSITION_COLUMNS, positionRows } from './letterOf'

const ENCLOSURES_MAX = 10
const PDF_MIME = 'application/pdf'
export const NO_EINVOICES = 'E-Rechnungen kann dieser Server nicht schreiben.'

function readFormat(input: Input) {
  const format = input.oneOf('format', ['pdf', 'xlsx', 'docx', 'xrechnung'], 'pdf')
  if (format === 'docx') throw notHere('Word-Dateien kann dieser Server nicht schreiben.')
  if (format === 'xrechnung') throw notHere(NO_EINVOICES)
  return format
}

export function exportRoutes(api: Api) {
  api.get('/editor-docs/:id/file', async (c) => {
    const { session } = c.var
    const doc = editorDocs(session).require(c.req.param('id'))
    const format = readFormat(new Input(c.req.query()))
    // What was issued stays as it was, also when the firm's letterhead has changed since.
    const issued = documents(session).get(doc.issue?.pdfDocumentId)
    if (format === 'pdf' && issued) return sendFile(session.server, c, issued)
    const pdf = format === 'pdf' && (await pdfOf(session, doc))
    const filed = pdf && paperOf(session, doc, pdf)
    if (filed) return sendFile(session.server, c, filed)
    return c.body(new Uint8Array(pdf ? pdf.bytes : await writeXlsx(sheetOf(doc))), 200, {
      'Content-Type': pdf ? PDF_MIME : XLSX_MIME,
    })
  })

  api.post('/editor-docs/:id/export', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const doc = editorDocs(session).require(c.req.param('id'))
    if (readFormat(input) !== 'pdf') throw invalid('format', 'In die Ablage kommt ein Dokument als PDF.')
    // Filed again, a final invoice would be owed twice.
    const id = doc.issue
      ? documents(session).require(doc.issue.pdfDocumentId).id
      : await fileAnew(session, doc)
    return c.json({ document: { id } } satisfies EditorExport)
  })

  api.post('/editor-docs/:id/mit-anlagen', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const doc = findLetter(session, c.req.param('id'))
    const chosen = input.texts('documentIds', ENCLOSURES_MAX).map((id) => findValidDocument(session, id))
    return c.json(await fileWithEnclosures(session, doc, chosen))
  })
}

export function findLetter(session: Session, id: string) {
  const doc = editorDocs(session).require(id)
  if (doc.kind !== 'letter') throw invalid('kind', 'Das geht nur mit einem Brief.')
  return doc
}

/** The paper that was filed of an unchanged letter. It may have been signed since: that is the one to send. */
function paperOf(session: Session, { id, version }: StoredEditorDoc, { bytes }: WrittenPdf) {
  const { filedVersion, exportedDocumentId } = editorDocs(session).require(id)
  const paper = filedVersion === version && documents(session).get(exportedDocumentId)
  if (!paper || !counts(paper) || paper.mime !== PDF_MIME) return undefined
  const sha256 = sha256Of(bytes)
  return versionsOf(session, paper).some((file) => file.sha256 === sha256) ? paper : undefined
}

async function fileAnew(session: Session, doc: StoredEditorDoc) {
  const pdf = await pdfOf(session, doc)
  // Filed again without a change, it would stand in the archive twice.
  const before = paperOf(session, doc, pdf)
  if (before) return before.id
  return together(session, () => {
    const paper = filePdf(session, doc, pdf)
    markEarlier(session, doc, paper)
    const filed = { exportedDocumentId: paper.id, filedVersion: doc.version }
    noteStep(session, doc.id, historyStep(session, 'Als PDF abgelegt', paper.id), filed)
    return paper.id
  })
}

const EARLIER = ' (frühere Fassung)'

/** Of one letter's papers with the same name, only the newest is to be approved, enclosed or sent: the others say so. */
function markEarlier(session: Session, doc: StoredEditorDoc, { id: newestId, title }: StoredDocument) {
  const firm = wholeFirm(session)
  for (const { documentId } of editorDocs(session).require(doc.id).history) {
    const earlier = documents(session).get(documentId)
    if (!earlier || !counts(earlier) || earlier.id === newestId || earlier.title !== title) continue
    const asked = rename(session, earlier, title + EARLIER, 'Neuere Fassung abgelegt')
    if (linksOf(firm, earlier).every(({ other }) => other.id !== newestId))
      links(firm).add({
        fromId: newestId,
        toId: earlier.id,
        status: 'confirmed',
        confidence: 1,
        reason: 'Zwei Fassungen desselben Schreibens.',
      })
    for (const task of asked.filter(({ kind }) => kind === 'approve'))
      tellApprovers(session, task, 'Es gibt eine neuere Fassung')
  }
}

/** Gives the open tasks about the paper, which bear its name, too. */
function rename(session: Session, paper: StoredDocument, title: string, event: string) {
  const rows = tasks(wholeFirm(session))
  changeDocument(session, paper.id, { title }, ['document.changed', event])
  return rows
    .where('documentId', paper.id)
    .filter(isUnfinished)
    .map((task) => rows.patch(task.id, { title: task.title.replace(paper.title, () => title) }))
}

/** The positions with their sums, else the first table of the text. */
function sheetOf({ title: name, content, meta }: StoredEditorDoc) {
  const positions = positionRows(meta)
  if (positions.length > 0) {
    const sums = positionSums(meta)?.lines.map(({ label, amount }) => [
      '',
      label,
      '',
      '',
      '',
      formatEur(amount),
    ])
    return { name, columns: POSITION_COLUMNS, rows: [...positions, ...(sums ?? [])] }
  }
  const table = childrenOf(normalizeEditorDoc(content)).find(({ type }) => type === 'table')
  const [columns, ...rows] = table ? cellsOf(table) : []
  if (!columns)
    throw invalid('format', 'Für eine Excel-Datei braucht das Dokument Positionen oder eine Tabelle.')
  return { name, columns, rows }
}

/**
 * A copy must not bring a confidential paper to light. The whole goes into the folder of the paper that the fewest
 * people see, unless the whole team sees them all; a paper that one of those people may not see stays out.
 */
function confidentiality(session: Session, chosen: StoredDocument[]) {
  const people = sessionsIn(session)
  const sees = (person: Session, { id }: StoredDocument) => documents(person).get(id) !== undefined
  const readersOf = (paper: StoredDocument) => people.filter((person) => sees(person, paper))
  const [guarded] = chosen
    .filter((paper) => people.some((person) => person.role !== 'guest' && !sees(person, paper)))
    .sort((a, b) => readersOf(a).length - readersOf(b).length)
  const readers = guarded ? readersOf(guarded) : []
  return { guarded, fitting: chosen.filter((paper) => readers.every((person) => sees(person, paper))) }
}

async function fileWithEnclosures(
  session: Session,
  doc: StoredEditorDoc,
  chosen: StoredDocument[],
): Promise<EvidenceResult> {
  const { guarded, fitting } = confidentiality(session, chosen)
  const enclosures = await Promise.all(
    fitting.map(async ({ id, title, mime }) => ({
      id,
      title,
      mime,
      bytes: await readFile(session.server.files.original(id)),
    })),
  )
  const { attachedIds, ...pdf } = await runFileTool(
    session.server,
    'writeLetterWith',
    letterOf(session, doc),
    enclosures,
  )
  if (attachedIds.length === 0)
    throw invalid('documentIds', 'Keiner der Nachweise ließ sich anhängen. PDFs und Fotos gehen mit.')

  const title = `${doc.title} mit Anlagen`
  const paper = filePdfOnce(session, doc, pdf, {
    title,
    ...(guarded && { folderId: guarded.folderId, dataClass: guarded.dataClass }),
  })
  const { id } = paper
  // A correction that was taken back leads to the paper there was before it.
  if (paper.title === title + EARLIER) rename(session, paper, title, 'Wieder die neueste Fassung')
  markEarlier(session, doc, { ...paper, title })
  noteStep(session, doc.id, historyStep(session, 'Mit Nachweisen abgelegt', id))
  const named = (isAttached: boolean) =>
    chosen
      .filter((paper) => attachedIds.includes(paper.id) === isAttached)
      .map(({ id, title }) => ({ id, title }))
  return { documentId: id, anlagen: named(true), skipped: named(false) }
}
