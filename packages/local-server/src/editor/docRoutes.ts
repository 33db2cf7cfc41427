/*
 * Serves the editor's documents: list, create, open, save, delete and history. Each route reaches
 * them through `editorDocs(session)`, and values sent by the client pass `readValues` first, which
 * leaves out what wasn't sent. Saving does the most: it compares versions, refuses final
 * documents, joins saves of one sitting in the history, and keeps an already filed paper attached
 * as long as the printed page stays the same. Saving and deleting both refuse a document that has
 * been issued under a number.
 */
import { emptyDoc, isEditorDocKind, isRecord, withoutPictures } from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { whyReminderIsOutdated } from '../billing/dunning'
import { cases, ownCaseId } from '../cases/cases'
import type { Session } from '../core/session'
import type { Api } from '../core/subject'
import { counts, documents } from '../documents/documents'
import { moveToProject } from '../filing/projectOfPaper'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { hasNoOtherOwner } from '../people/colleagues'
import {
  addEditorDoc,
  describeEditorDoc,
  editorDocs,
  historyStep,
  visibleId,
  type EditorDocValues,
  type StoredEditorDoc,
} from './editorDocs'
import { followTitle, printOf } from './letterPapers'

/**
 * Stands in both for a title that was never given and for one that was emptied.
 */
const UNTITLED = 'Ohne Titel'
/**
 * Also compared with stored history entries, so a different wording would begin a new entry after
 * older ones.
 */
const EDITED = 'Bearbeitet'
/** Saves that follow each other within this time are one entry of the history. */
const SITTING_MS = 15 * 60_000

/** For the one that is open. */
const describeOpened = (session: Session, doc: StoredEditorDoc): EditorDoc => ({
  ...describeEditorDoc(session, doc),
  outdated: whyReminderIsOutdated(session, doc),
})

/**
 * The times are ISO strings, whose order as text is their order in time.
 */
const lastEditedFirst = (a: StoredEditorDoc, b: StoredEditorDoc) => b.updatedAt.localeCompare(a.updatedAt)

/**
 * The editor treats a 409 as a conflict it can merge, so this status belongs to outdated versions.
 */
export const versionConflict = () =>
  new Refusal(409, 'version_conflict', 'Inzwischen wurde eine neuere Fassung gespeichert.')

export function docRoutes(api: Api) {
  api.get('/editor-docs', (c) => {
    const { session } = c.var
    // The list leaves out the picture data, which would make it heavy; opening a single document
    // returns it.
    return c.json(
      editorDocs(session)
        .sorted(lastEditedFirst)
        .map((doc) => ({ ...describeEditorDoc(session, doc), content: withoutPictures(doc.content) })),
    )
  })

  api.post('/editor-docs', async (c) => {
    const { session } = c.var
    const given = readValues(session, await readInput(c))
    // The defaults come first and the given values overwrite them, so a request without any values
    // still creates a document.
    const blank = { title: UNTITLED, kind: 'other', content: emptyDoc(), meta: {}, caseId: null } as const
    return c.json(describeEditorDoc(session, addEditorDoc(session, { ...blank, ...given })), 201)
  })

  api.get('/editor-docs/:id', (c) => {
    const { session } = c.var
    return c.json(describeOpened(session, editorDocs(session).require(c.req.param('id'))))
  })

  api.put('/editor-docs/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    // Read after the body has arrived. From here to the patch nothing is awaited, so two saves
    // can't both pass the version check; an `await` in between would break that.
    const doc = editorDocs(session).require(c.req.param('id'))
    // The client sends the version it started from. If two tabs both hold version 3, the first
    // save stores 4 and the second is refused. A missing version or one sent as text is refused
    // too.
    if (input.values.version !== doc.version) throw versionConflict()
    refuseIfFinal(doc)
    const step = historyStep(session, EDITED)
    const last = doc.history.at(-1)
    // A save replaces the last entry along with its time, so the window moves on: saves at 10:00,
    // 10:10 and 10:20 by one person are one entry, though 20 minutes lie between the first and the
    // last.
    const goesOn =
      last?.label === EDITED && last.actor === step.actor && Date.now() - Date.parse(last.at) < SITTING_MS
    const [values, version] = [readValues(session, input), doc.version + 1]
    // A comment or a mail address is on no page: what was filed, and perhaps signed, is still this letter.
    const isAsFiled =
      doc.filedVersion === doc.version && printOf(session, doc) === printOf(session, { ...doc, ...values })
    const paper = isAsFiled && documents(session).get(doc.exportedDocumentId)
    // The default applies only if no project was sent. An explicit null stays null and takes the
    // letter out of its project.
    const { caseId = doc.caseId } = values
    // The filed paper moves along only if it still counts, the project really changes, and the
    // paper isn't there already.
    if (paper && counts(paper) && caseId !== doc.caseId && caseId !== paper.caseId)
      moveToProject(session, paper, cases(session).get(caseId) ?? null)
    if (isAsFiled && values.title && values.title !== doc.title) followTitle(session, doc, values.title)
    // `filedVersion` moves up with `version`. If it stayed behind, the next save would take the
    // paper for outdated without comparing the pages.
    const saved = editorDocs(session).patch(doc.id, {
      ...values,
      version,
      ...(isAsFiled && { filedVersion: version, filedCaseId: caseId }),
      updatedAt: step.at,
      history: [...(goesOn ? doc.history.slice(0, -1) : doc.history), step],
    })
    return c.json(describeOpened(session, saved))
  })

  api.delete('/editor-docs/:id', (c) => {
    const rows = editorDocs(c.var.session)
    const doc = rows.require(c.req.param('id'))
    refuseIfFinal(doc)
    if (!hasNoOtherOwner(c.var.session, doc.createdBy))
      throw forbidden('Löschen kann das nur, wer es angefangen hat.')
    rows.remove(doc.id)
    return c.body(null, 204)
  })

  api.get('/editor-docs/:id/history', (c) => {
    const { session } = c.var
    const { history } = editorDocs(session).require(c.req.param('id'))
    // `toReversed` copies, so the stored order stays oldest first. The id of a paper passes
    // `visibleId`, as not everyone who may read the letter may see that paper.
    return c.json(
      history.toReversed().map((step) => ({ ...step, documentId: visibleId(session, step.documentId) })),
    )
  })
}

/** Not 409, which the editor takes for a conflict that can be merged. */
function refuseIfFinal({ issue }: StoredEditorDoc) {
  if (issue)
    throw new Refusal(423, 'final', `${issue.number} ist abgeschlossen und lässt sich nicht mehr ändern.`)
}

/**
 * Fields that weren't sent are missing from the result rather than undefined, so spreading it over
 * a document leaves the stored ones alone. A field that was sent with an unusable value is
 * refused, not skipped.
 */
function readValues(session: Session, input: Input): Partial<EditorDocValues> {
  const { kind, content, meta } = input.values
  if (input.has('kind') && !isEditorDocKind(kind))
    throw invalid('kind', 'Diese Art von Dokument gibt es nicht.')
  if (input.has('content') && !isRecord(content)) throw invalid('content', 'Der Text ist nicht lesbar.')
  if (input.has('meta') && !isRecord(meta)) throw invalid('meta', 'Die Angaben sind nicht lesbar.')
  return {
    ...(input.has('title') && {
      title: input.optionalText('title', { label: 'Der Titel', max: 300 }) ?? UNTITLED,
    }),
    ...(input.has('caseId') && { caseId: ownCaseId(session, input.optionalText('caseId')) }),
    ...(isEditorDocKind(kind) && { kind }),
    ...(isRecord(content) && { content }),
    ...(isRecord(meta) && { meta }),
  }
}
