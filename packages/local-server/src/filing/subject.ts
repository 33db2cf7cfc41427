/*
 * Serves the requests that file documents, move them between folders, tag them and fill in their
 * cells. A handler first looks up the documents and what may be done with them, then makes its
 * changes within together, and answers from the changed documents. Moves and tags have follow-up
 * steps that compare a document before and after the change, so both states are kept at hand.
 */
import { isPaid } from '@vandrel/shared'
import type { DocumentFiling } from '@vandrel/shared/wire/folders'
import { together, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { deriveCopies, deriveDeadlines } from '../deadlines/deadlines'
import { describeFiling } from '../documents/describeDocument'
import {
  changeDocument,
  findDocument,
  findEditableDocument,
  refuseWhileReading,
  sortEditableDocuments,
  type StoredDocument,
} from '../documents/documents'
import { newTags } from '../documents/newTags'
import { describeFolder } from '../folders/describeFolder'
import { fieldValuesOf } from '../folders/fieldValues'
import { describePlace, folders, isPrivate, nameInHistory, projectIdOf } from '../folders/folders'
import { refuseToHide } from '../folders/outOfSight'
import { readInput } from '../http/input'
import { Refusal } from '../http/refusal'
import { renewReview } from '../tasks/reviews'
import { backfillRoutes } from './backfill'
import { fileDocument } from './fileDocument'
import { learnPlace } from './learnedPlaces'
import { followPaidMark, markLikeCopy } from './paidMark'
import { columnsOf, editableField, saveField } from './saveField'

/**
 * The limit is handed over for the tags to add and those to remove separately. An added tag that
 * is longer than TAG_LENGTH is cut, not refused.
 */
const MAX_TAGS_AT_ONCE = 50
const TAG_LENGTH = 40

/** Where documents lie, and what is written in their rows. */
export default {
  routes(api) {
    backfillRoutes(api)

    api.get('/documents/:id/ablage', (c) => {
      const { session } = c.var
      const document = findDocument(session, c.req.param('id'))
      const columns = columnsOf(session, document)
      return c.json({
        folder: describePlace(session, document.folderId),
        columns,
        values: fieldValuesOf(session, document, columns),
        organizedSummary: describeFiling(session, document),
      } satisfies DocumentFiling)
    })

    api.patch('/documents/:id/fields', async (c) => {
      const { session } = c.var
      const { values } = await readInput(c)
      let document = findEditableDocument(session, c.req.param('id'))
      // All keys are resolved before the first value is saved, so a key that throws here stops the
      // request while nothing is written yet.
      const fields = Object.keys(values).map((key) => editableField(session, document, key))
      together(session, () => {
        // Each save returns a new state of the document, and the next one must start from it;
        // going on with the old one would lose sight of the values just saved.
        for (const field of fields) document = saveField(session, document, field, values[field.key])
      })
      // The written fields are appended so that the answer holds them even if the document's
      // columns don't. A field that is in both ends up once, as the result is keyed.
      return c.json({
        values: fieldValuesOf(session, document, [...columnsOf(session, document), ...fields]),
      })
    })

    api.post('/documents/:id/organize', (c) => {
      const { session } = c.var
      const document = findEditableDocument(session, c.req.param('id'))
      refuseWhileReading(document)
      return c.json(
        describeFiling(
          session,
          together(session, () => fileDocument(session, document)),
        ),
      )
    })

    api.post('/documents/tags', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // A request may send just one of the two lists; the other counts as empty.
      const tagsOf = (name: string) => (input.has(name) ? input.texts(name, MAX_TAGS_AT_ONCE) : [])
      // Trimming comes before cutting, and what is blank drops out: "  " becomes "" and is
      // filtered.
      const add = tagsOf('add')
        .map((tag) => tag.trim().slice(0, TAG_LENGTH))
        .filter(Boolean)
      // changeTags looks up lower-cased tags in this list, so its entries must be in lower case.
      const remove = tagsOf('remove').map((tag) => tag.toLowerCase())
      const { editable, skipped } = sortEditableDocuments(session, input.texts('documentIds'))
      const changed = together(session, () =>
        editable.map((document) => changeTags(session, document, add, remove)),
      )
      return c.json({ items: changed.map(({ id, tags }) => ({ id, tags })), skipped })
    })

    api.post('/folders/:id/documents', async (c) => {
      const { session } = c.var
      const ids = (await readInput(c)).texts('documentIds')
      const folder = folders(session).require(c.req.param('id'))
      if (folder.kind === 'smart') {
        throw new Refusal(409, 'smart_folder', 'In einen intelligenten Ordner kann man nichts ablegen.')
      }
      const projectId = projectIdOf(session, folder)
      const { editable, skipped } = sortEditableDocuments(
        session,
        ids,
        (document) => isPrivate(session, folder) && refuseToHide(session, document, folder),
      )
      // Documents that lie in the folder already get no entry in their history, no follow-up
      // steps, and don't count as moved.
      const moving = editable.filter(({ folderId }) => folderId !== folder.id)
      together(session, () => {
        // A place is learned only from a single document moved on its own, and not from a
        // project's folder. This runs before the move, while the document still has its old
        // folder.
        if (moving.length === 1 && !projectId) learnPlace(session, moving[0]!, folder)
        for (const document of moving) {
          const changes = { folderId: folder.id, ...projectAfterMove(document, projectId) }
          const moved = changeDocument(session, document.id, changes, [
            'document.moved',
            `Nach „${nameInHistory(session, folder)}“ verschoben`,
          ])
          // The innermost call comes first: the moved document goes through markLikeCopy, and the
          // deadlines are derived from its result. deriveCopies then gets the document as it was
          // before the move.
          deriveDeadlines(session, markLikeCopy(session, moved))
          deriveCopies(session, document)
          // A move within the same case, or between folders without one, leaves the review alone.
          if (moved.caseId !== document.caseId) renewReview(session, moved)
        }
      })
      return c.json({ folder: describeFolder(session, folder), moved: moving.length, skipped })
    })
  },
} satisfies Subject

/** A project's folder gives its project; moving out again, as an undo does, gives the former one back. */
function projectAfterMove({ caseId, lentCase }: StoredDocument, projectId: string | null | undefined) {
  // The case that the document has apart from any folder. Moved from case A into project P, it
  // gets caseId P and lentCase { P, A }; moved on to project Q, it still remembers A, and an
  // ordinary folder gives A back. If the case was changed to B in between, lentCase no longer fits
  // and B counts as its own.
  const own = lentCase?.caseId === caseId ? lentCase.formerId : caseId
  if (!projectId || projectId === own) return { caseId: own, lentCase: null }
  return { caseId: projectId, lentCase: { caseId: projectId, formerId: own } }
}

function changeTags(session: Session, document: StoredDocument, add: string[], remove: string[]) {
  const kept = document.tags.filter((tag) => !remove.includes(tag.toLowerCase()))
  const fresh = newTags(kept, add)
  // Nothing was removed and nothing is new, so no change is recorded. Comparing lengths is enough
  // because kept can only be a part of the old tags.
  if (kept.length === document.tags.length && fresh.length === 0) return document
  const after = changeDocument(session, document.id, { tags: [...kept, ...fresh] }, [
    'document.tagged',
    'Schlagworte geändert',
  ])
  // Being paid is read from the document, so a change of tags can switch it either way. The
  // follow-up runs only when it did.
  if (isPaid(after) !== isPaid(document)) followPaidMark(session, after)
  return after
}
