import { outwardTitle, todayIso } from '@vandrel/shared'
import { counts, changeDocument, documents, namesPerson, type StoredDocument } from '../documents/documents'
import { wholeFirm, type Firm, type Session } from '../core/session'
import { links, linksOf } from '../links/links'
import { notify } from '../notifications/notifications'
import { sessionsIn } from '../people/colleagues'
import { persons, recordEntries, type StoredEntry } from '../persons/records'
import { describeLink, shareLinks } from '../shareLinks/shareLinks'
import { tellApprovers } from '../tasks/approvals'
import { isUnfinished, tasks } from '../tasks/tasks'
import { safeName } from '../exports/zipFile'
import { sha256Of } from '../uploads/intake'
import { editorDocs, historyStep, noteStep, type StoredEditorDoc } from './editorDocs'
import { letterOf } from './letterOf'

/** How a letter came into the archive. Each way has one newest paper. */
const FILED = { alone: 'Als PDF abgelegt', enclosing: 'Mit Nachweisen abgelegt' }
const WAYS = Object.values(FILED)

const PDF_MIME = 'application/pdf'
const EARLIER = ' (frühere Fassung)'
const WITH_ENCLOSURES = ' mit Anlagen'

export function enclosingTitle(doc: StoredEditorDoc) {
  const title = outwardTitle(doc)
  return title.endsWith(WITH_ENCLOSURES) ? title : title + WITH_ENCLOSURES
}

/** Tells whether two letters look alike on paper, where the document's title only stands in place of a subject. */
export function printOf(firm: Firm, doc: StoredEditorDoc) {
  const { title: _title, ...printed } = letterOf(firm, doc)
  return sha256Of(Buffer.from(JSON.stringify(printed)))
}

const agreedBy = ({ history }: StoredDocument) =>
  history.filter(({ action }) => ['document.signed', 'approval.approved'].includes(action))

/**
 * The paper that was filed of an unchanged letter. One that was signed or approved since is the one to send, also when
 * the firm's letterhead has changed.
 */
export function paperOf(session: Session, doc: StoredEditorDoc) {
  const { filedVersion, exportedDocumentId, prints } = editorDocs(session).require(doc.id)
  const paper = filedVersion === doc.version && documents(session).get(exportedDocumentId)
  if (!paper || !counts(paper) || paper.mime !== PDF_MIME) return undefined
  const filedPrint = prints?.[paper.id]
  const isSame = !filedPrint || filedPrint === printOf(session, doc) // older letters came without one
  return isSame || agreedBy(paper).length > 0 ? paper : undefined
}

/**
 * Notes a new paper of the letter. Those with earlier words are no more to be approved, enclosed or sent, and say so.
 * One that fewer people may see than the letter doesn't stand for it: the letter would be hidden from the others, too.
 */
export function noteFiled(
  session: Session,
  doc: StoredEditorDoc,
  paper: StoredDocument,
  way: keyof typeof FILED,
  isGuarded = false,
) {
  // A correction that was taken back leads to the paper there was before it.
  if (paper.title.endsWith(EARLIER))
    rename(session, paper, paper.title.slice(0, -EARLIER.length), 'Wieder die neueste Fassung')
  const { history, prints } = editorDocs(session).require(doc.id)
  const print = printOf(session, doc)
  const valid = paperOf(session, doc)
  // One that was signed or approved stays the one to send, until a newer one takes its place.
  let outgoing = valid && agreedBy(valid).length > 0 ? valid : paper
  for (const { documentId, label } of history) {
    const other = documents(session).get(documentId)
    if (!other || !counts(other) || !WAYS.includes(label) || other.id === paper.id) continue
    const isSameLetter = other.id === valid?.id || prints?.[other.id] === print
    if (label !== FILED[way] && isSameLetter) continue
    markEarlier(session, doc, other, paper)
    if (other.id === outgoing.id) outgoing = paper
  }
  noteStep(session, doc.id, historyStep(session, FILED[way], paper.id), {
    prints: { ...prints, [paper.id]: print },
    ...(!isGuarded && {
      exportedDocumentId: outgoing.id,
      filedVersion: doc.version,
      filedCaseId: doc.caseId,
    }),
  })
}

const isAbout = (firm: Firm, { recordId }: Pick<StoredEntry, 'recordId'>, paper: StoredDocument) =>
  namesPerson(firm, paper, persons(firm).require(recordId).name)

/** Its name in the archive, without what followed the letter's: that may be the next customer's, written over this one. */
function ownTitle(paper: StoredDocument, doc: StoredEditorDoc) {
  const filedAs = paper.fileName.replace(/\.pdf$/, '')
  const isLetters = [outwardTitle(doc), enclosingTitle(doc)].includes(paper.title)
  return isLetters && !filedAs.includes(safeName(paper.title)) ? filedAs : paper.title
}

function markEarlier(
  session: Session,
  doc: StoredEditorDoc,
  earlier: StoredDocument,
  newest: StoredDocument,
) {
  if (earlier.title.endsWith(EARLIER)) return
  const { title } = doc
  const firm = wholeFirm(session)
  const newestId = newest.id
  const filedIn = (documentId: string) => recordEntries(firm).where('documentId', documentId)
  const entries = filedIn(earlier.id)
  const corrected = entries.filter((entry) => !isAbout(firm, entry, earlier) || isAbout(firm, entry, newest))
  // Many write the next patient's letter over the last one's, which stays valid.
  if (entries.length > 0 && corrected.length === 0) return
  const asked = rename(session, earlier, ownTitle(earlier, doc) + EARLIER, 'Neuere Fassung abgelegt')
  if (linksOf(firm, earlier).every(({ other }) => other.id !== newestId))
    links(firm).add({
      fromId: newestId,
      toId: earlier.id,
      status: 'confirmed',
      confidence: 1,
      reason: 'Zwei Fassungen desselben Schreibens.',
    })
  // In a patient's record, the wrong report would stand alone.
  const known = new Set(filedIn(newestId).map(({ recordId }) => recordId))
  const today = { date: todayIso(), createdBy: session.account.id, createdAt: new Date().toISOString() }
  for (const { id: _id, ...entry } of corrected)
    if (!known.has(entry.recordId)) recordEntries(firm).add({ ...entry, ...today, documentId: newestId })

  const heading = 'Es gibt eine neuere Fassung'
  for (const task of asked.filter(({ kind }) => kind === 'approve')) tellApprovers(session, task, heading)

  const names = agreedBy(earlier).map(({ actor }) => actor)
  const body = `„${title}“: Unterschrift und Freigabe gelten nur für die frühere.`
  for (const { account } of sessionsIn(session))
    if (names.includes(account.name) && account.id !== session.account.id)
      notify(session, account.id, { kind: 'approval', title: heading, body, href: `/dokument/${newestId}` })

  // Who has the link goes on reading the former price or day.
  const working = shareLinks(session)
    .where('resourceId', earlier.id)
    .filter((link) => describeLink(firm, link).state === 'active')
  const readers = new Set(working.map(({ recipientLabel }) => recipientLabel))
  if (readers.size > 0)
    notify(session, session.account.id, {
      kind: 'document',
      title: heading,
      body: `„${title}“: Der Link für ${new Intl.ListFormat('de').format(readers)} zeigt noch die frühere.`,
      href: `/dokument/${newestId}`,
    })
}

/**
 * The letter's present papers take its new title, unless somebody has given them one of their own. In a person's record,
 * it could be the name of the next one, whose letter is written over this.
 */
export function followTitle(session: Session, doc: StoredEditorDoc, title: string) {
  const renamed = { ...doc, title }
  const titles = new Map([
    [outwardTitle(doc), outwardTitle(renamed)],
    [enclosingTitle(doc), enclosingTitle(renamed)],
  ])
  for (const id of Object.keys(doc.prints ?? {})) {
    const paper = documents(session).get(id)
    const followed = paper && counts(paper) && titles.get(paper.title)
    if (followed && recordEntries(wholeFirm(session)).where('documentId', id).length === 0)
      rename(session, paper, followed, 'Umbenannt')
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
