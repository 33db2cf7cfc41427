/*
 * Turns lists of made-up papers into stored documents with files, facts, deadlines and links, as
 * if they had arrived over time. `addPapers` prints the letters, then takes each paper through
 * `addPaper`, which writes the PDF, the text and the row, and `processPaper`, which files it and
 * derives its deadlines. Papers go in from oldest to newest, because a paper is linked to those of
 * its chain that are already stored. Steps that would stamp the present moment are dated back at
 * the end of `processPaper`.
 */
import { writeFileSync } from 'node:fs'
import { docTypeById, docTypeLabel, isPaid, isSensitiveDocType, todayIso } from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import { caseNamed } from '../cases/cases'
import { together, wholeFirm, type Session } from '../core/session'
import type { Demo } from '../core/subject'
import { deadlines, deadlinesOf, deriveDeadlines } from '../deadlines/deadlines'
import {
  changeDocument,
  documents,
  historyEntry,
  newDocument,
  partyIdFor,
  texts,
  type StoredDocument,
} from '../documents/documents'
import { newFact, summarizeFacts } from '../documents/facts'
import { fileDocument } from '../filing/fileDocument'
import { folderNamed } from '../folders/demoFolders'
import { links } from '../links/links'
import { askForReview } from '../tasks/reviews'
import { sha256Of } from '../uploads/intake'
import { zones } from '../zones/zones'
import { drawThumb } from './drawPage'
import { officePapers } from './officePapers'
import type { DemoPaper } from './paperKinds'
import { printLetter, type PrintedFact } from './printLetter'
import { tradePapers } from './tradePapers'
import { A4, writePdf, type Mark } from './writePdf'

const MINUTE_MS = 60_000
/**
 * Types whose papers get the data class `finance`, unless the type is sensitive: that is tested
 * first and gives `personnel`.
 */
const MONEY_TYPES = ['rechnung', 'gutschrift', 'mahnung', 'quittung', 'kontoauszug', 'bescheid']

/** Two years of a carpenter's papers. They bring their own facts, so nothing depends on the reader's guesses. */
export function addDemoPapers({ owner, admin }: Demo) {
  addPapers([owner, admin], [...tradePapers(), ...officePapers()])
}

/** Prints the papers and files them as if they had come in over time, some through the second person. */
export function addPapers([owner, other]: [owner: Session, other: Session], unsorted: DemoPaper[]) {
  const papers = unsorted.toSorted((a, b) => b.daysAgo - a.daysAgo)
  const printed = papers.map((paper) => ({ paper, ...printLetter(paper.letter) }))
  together(owner, () => {
    // Holds, by chain name, the papers stored so far.
    const chains = new Map<string, StoredDocument[]>()
    for (const [at, { paper, pages, facts }] of printed.entries()) {
      // One minute per place keeps times distinct and in list order, even for papers of the same
      // day. With three papers of today, they came 14, 13 and 12 minutes ago, so none lies in the
      // future.
      const createdAt = new Date(
        Date.now() - (paper.daysAgo * 24 * 60 + 11 + papers.length - at) * MINUTE_MS,
      ).toISOString()
      // Places 0, 3, 6 and so on are uploaded by the owner, the others by the second person.
      const arrived = addPaper(at % 3 === 0 ? owner : other, paper, pages, facts, createdAt)
      writeFileSync(owner.server.files.thumb(arrived.id), drawThumb(pages[0]!), { mode: 0o600 })
      const document = processPaper(owner, paper, arrived)
      if (!paper.chain) continue
      const earlier = chains.get(paper.chain) ?? []
      // A paper is linked to every earlier one of its chain, not just to the last: the third paper
      // gets two links.
      for (const related of earlier) linkPapers(owner, document, related)
      chains.set(paper.chain, [...earlier, document])
    }
  })
}

function addPaper(
  uploader: Session,
  paper: DemoPaper,
  pages: Mark[][],
  printed: PrintedFact[],
  createdAt: string,
) {
  const { title, docType, tags = [], unsure, project, zone } = paper
  const bytes = writePdf(...pages)
  const facts = factsOf(paper, printed)
  // The sender is taken out of the summary because `senderId` is set below from the letterhead's
  // name.
  const { sender: _sender, ...summary } = summarizeFacts(facts)
  // Order matters in this object: keys after `...summary` win over the summary, while those before
  // it can be replaced by it.
  const document = newDocument({
    title,
    docType,
    tags,
    facts,
    createdAt,
    ...summary,
    fileName: `${title.replaceAll(',', '')}.pdf`,
    mime: 'application/pdf',
    sizeBytes: bytes.length,
    sha256: sha256Of(bytes),
    pages: pages.map(() => A4),
    thumbMime: 'image/webp',
    createdBy: uploader.account.id,
    status: unsure ? 'needs_review' : 'filed',
    typeConfidence: 0.97,
    dataClass: isSensitiveDocType(docType)
      ? 'personnel'
      : MONEY_TYPES.includes(docType)
        ? 'finance'
        : 'general',
    senderId: partyIdFor(uploader, paper.letter.from.name),
    caseId: project ? caseNamed(uploader, project)!.id : null,
    zoneId: zone ? zones(uploader).where('name', zone)[0]!.id : null,
    history: [
      historyEntry(uploader, ['document.created', 'Hochgeladen']),
      historyEntry(wholeFirm(uploader), ['document.read', `Gelesen als ${docTypeLabel(docType)}`]),
    ],
  })
  // The very bytes that were measured and hashed above go to disk, so `sizeBytes` and `sha256`
  // match the file.
  writeFileSync(uploader.server.files.original(document.id), bytes, { mode: 0o600 })
  // Gives one string per page, a line for each text mark; marks without text, such as filled
  // areas, drop out.
  const lines = (marks: Mark[]) => marks.flatMap((mark) => ('text' in mark ? mark.text : [])).join('\n')
  texts(uploader).put({ id: document.id, pages: pages.map(lines) })
  return documents(uploader).put(document)
}

/** The printed values that the paper's type has a field for, in the order of those fields. */
function factsOf({ docType, unsure }: DemoPaper, printed: PrintedFact[]): Fact[] {
  const fields = [
    ...docTypeById(docType).fields,
    { key: 'document_date', label: 'Datum', type: 'date' } as const,
  ]
  // A field that was not printed yields nothing, and a printed value without a field is lost. `at`
  // still counts the skipped fields.
  return fields.flatMap((field, at) => {
    const found = printed.find(({ key }) => key === field.key)
    if (!found) return []
    const { value, page, bbox, quote } = found
    // The place in the field list varies the figure. At place 2 an unsure field gets 0.73 and a
    // sure one 0.97, so unsure values lie between 0.71 and 0.74 and sure ones between 0.96 and
    // 0.99.
    const confidence = (unsure?.includes(field.key) ? 71 + (at % 4) : 99 - (at % 4)) / 100
    // The status goes by the paper, not by the field: one unsure value leaves all its facts
    // proposed, even those at 0.99.
    return newFact(field, value, { page, bbox, quote, confidence, status: unsure ? 'proposed' : 'confirmed' })
  })
}

/** What the server and the office did with the paper, dated back to the day on which it came. */
function processPaper(owner: Session, { folder, unsure, voided }: DemoPaper, arrived: StoredDocument) {
  const firm = wholeFirm(owner)
  const folderId = folder ? folderNamed(firm, folder).id : null
  let document = fileDocument(firm, { ...arrived, folderId }, { keepsPlace: true })
  // Taken before a possible voiding replaces `document`; both are written back in the last patch.
  const { createdAt, filing } = document
  const why = folder ? ({ by: folder === 'Eingang' ? 'inbox' : 'pack', reason: '' } as const) : {}
  if (unsure)
    askForReview(
      firm,
      document,
      unsure.length === 1
        ? 'Bei einem Wert bin ich unsicher.'
        : `Bei ${unsure.length} Werten bin ich unsicher.`,
    )
  if (voided)
    document = changeDocument(owner, document.id, { status: 'voided' }, [
      'document.voided',
      `Ungültig: ${voided}`,
    ])

  // Runs after voiding, so the deadlines are derived from the document in its final status.
  deriveDeadlines(firm, document)
  for (const { id, kind, dueDate } of deadlinesOf(firm, document)) {
    const isStillOwed = kind === 'payment' && !isPaid(document) && !voided
    // ISO dates compare correctly as strings, and a deadline due today is not yet past. An unpaid
    // bill due yesterday stays open, while its passed discount deadline is closed.
    if (dueDate < todayIso() && !isStillOwed) deadlines(firm).patch(id, { status: 'done' })
  }
  // History entries are spaced four seconds apart from the arrival: 0, 4, 8 and so on, which keeps
  // their order. A document without `filing` keeps that empty value.
  return documents(firm).patch(document.id, {
    filing: filing && { ...filing, ...why, at: createdAt },
    history: document.history.map((entry, at) => ({
      ...entry,
      at: new Date(Date.parse(createdAt) + at * 4000).toISOString(),
    })),
  })
}

/** The link of an unchecked paper to the offer is left for the reviewer to decide. */
function linkPapers(owner: Session, document: StoredDocument, other: StoredDocument) {
  // `document` is the later paper and `other` the earlier one, so links point back in time. Any
  // pair other than an unchecked paper and an offer is confirmed at once with confidence 1.
  const isOpen = document.status === 'needs_review' && other.docType === 'angebot'
  links(owner).add({
    fromId: document.id,
    toId: other.id,
    status: isOpen ? 'proposed' : 'confirmed',
    confidence: isOpen ? 0.82 : 1,
    reason: isOpen ? 'Gleicher Lieferant, gleiche Positionen und derselbe Betrag.' : null,
  })
}
