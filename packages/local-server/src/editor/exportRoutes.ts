/*
 * Hands out an editor document as PDF or spreadsheet, and files it in the archive as a PDF, alone
 * or with enclosures. Each route looks the document up through the caller's session, then either
 * reuses a paper that is already in the archive or renders the text anew. A download leaves the
 * archive as it is; the two POST routes file a paper and note that on the document. With
 * enclosures, the visibility of the chosen papers decides first what may go in and which folder
 * receives the result.
 */
import { readFile } from 'node:fs/promises'
import { formatEur, normalizeEditorDoc, outwardTitle, positionSums, XLSX_MIME } from '@vandrel/shared'
import type { EditorExport, EvidenceResult } from '@vandrel/shared/wire/editor'
import { together, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { documents, findValidDocument, type StoredDocument } from '../documents/documents'
import { sendFile } from '../documents/fileRoutes'
import { runFileTool } from '../fileTools/runFileTool'
import { Input, readInput } from '../http/input'
import { invalid, notHere } from '../http/refusal'
import { writeXlsx } from '../office/writeXlsx'
import { sessionsIn } from '../people/colleagues'
import { editorDocs, type StoredEditorDoc } from './editorDocs'
import { filePdf, filePdfOnce, pdfOf } from './filePdf'
import { cellsOf, childrenOf, letterOf, POSITION_COLUMNS, positionRows } from './letterOf'
import { enclosingTitle, noteFiled, paperOf } from './letterPapers'

const ENCLOSURES_MAX = 10
const PDF_MIME = 'application/pdf'
export const NO_EINVOICES = 'E-Rechnungen kann dieser Server nicht schreiben.'

/**
 * Word and XRechnung are accepted as values so that they get a refusal of their own instead of
 * counting as unknown input. Without a format it is a PDF.
 */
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
    // An xlsx passes by both the issued and the filed paper: it is built from the stored text and
    // positions, even for a final invoice.
    const filed = format === 'pdf' && paperOf(session, doc)
    if (filed) return sendFile(session.server, c, filed)
    const bytes = format === 'pdf' ? (await pdfOf(session, doc)).bytes : await writeXlsx(sheetOf(doc))
    return c.body(new Uint8Array(bytes), 200, { 'Content-Type': format === 'pdf' ? PDF_MIME : XLSX_MIME })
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

/**
 * The PDF is rendered before the look for an earlier paper, because rendering waits. From that
 * look to the filing nothing is awaited, so a second request can't file the same text in between.
 * Filing and the note about it share one `together`.
 */
async function fileAnew(session: Session, doc: StoredEditorDoc) {
  const pdf = await pdfOf(session, doc)
  // Filed again without a change, it would stand in the archive twice.
  const before = paperOf(session, doc)
  if (before) return before.id
  return together(session, () => {
    const paper = filePdf(session, doc, pdf)
    noteFiled(session, doc, paper, 'alone')
    return paper.id
  })
}

/** The positions with their sums, else the first table of the text. */
function sheetOf(doc: StoredEditorDoc) {
  const { content, meta } = doc
  const name = outwardTitle(doc)
  const positions = positionRows(meta)
  if (positions.length > 0) {
    // Each sum is padded to the six columns of POSITION_COLUMNS: its label stands under
    // "Bezeichnung", its amount under "Gesamt". A change to those columns has to be repeated here.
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
  // The first row serves as headings. With no table, or one without rows, `columns` is undefined
  // and the request is refused.
  const [columns, ...rows] = table ? cellsOf(table) : []
  if (!columns)
    throw invalid('format', 'Für eine Excel-Datei braucht das Dokument Positionen oder eine Tabelle.')
  return { name, columns, rows }
}

/**
 * A copy must not bring a confidential paper to light, nor the letter itself, if its former paper is one. The whole goes
 * into the folder of the paper that the fewest people see, unless the whole team sees them all; a paper that one of
 * those people may not see stays out.
 */
function confidentiality(session: Session, doc: StoredEditorDoc, chosen: StoredDocument[]) {
  const people = sessionsIn(session)
  const sees = (person: Session, { id }: StoredDocument) => documents(person).get(id) !== undefined
  const readersOf = (paper: StoredDocument) => people.filter((person) => sees(person, paper))
  const former = documents(session).get(doc.exportedDocumentId)
  // Only papers hidden from somebody other than a guest count as confidential, and the one with
  // the fewest readers leads. With colleagues A, B and C, a paper seen by A alone goes before one
  // seen by A and B. On a tie the order of choice decides, and the former paper comes last.
  const [guarded] = [...chosen, ...(former ? [former] : [])]
    .filter((paper) => people.some((person) => person.role !== 'guest' && !sees(person, paper)))
    .sort((a, b) => readersOf(a).length - readersOf(b).length)
  const readers = guarded ? readersOf(guarded) : []
  // If nothing is confidential, `readers` is empty, `every` holds and all chosen papers fit. If
  // one paper is seen by A only and another by B only, the first leads and the second stays out.
  return { guarded, fitting: chosen.filter((paper) => readers.every((person) => sees(person, paper))) }
}

async function fileWithEnclosures(
  session: Session,
  doc: StoredEditorDoc,
  chosen: StoredDocument[],
): Promise<EvidenceResult> {
  const { guarded, fitting } = confidentiality(session, doc, chosen)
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

  // These details are spread last in filePdf, so the guarded paper's folder and data class win
  // over the place that the letter would otherwise get.
  const paper = filePdfOnce(session, doc, pdf, {
    title: enclosingTitle(doc),
    ...(guarded && { folderId: guarded.folderId, dataClass: guarded.dataClass }),
  })
  // Tells whether somebody can open the letter but not the new paper. It is asked before
  // noteFiled, since a document with an `exportedDocumentId` is visible by that paper and no
  // longer by its project.
  const isHidden = sessionsIn(session).some(
    (person) => editorDocs(person).get(doc.id) && !documents(person).get(paper.id),
  )
  noteFiled(session, doc, paper, 'enclosing', isHidden)
  // Goes through `chosen`, not `fitting`, so that `skipped` also names the papers left out for
  // confidentiality, next to those that could not be attached.
  const named = (isAttached: boolean) =>
    chosen
      .filter((paper) => attachedIds.includes(paper.id) === isAttached)
      .map(({ id, title }) => ({ id, title }))
  return { documentId: paper.id, anlagen: named(true), skipped: named(false) }
}
