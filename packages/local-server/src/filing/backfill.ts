/*
 * Works out how the filing rules would place documents that already lie in a folder, and carries
 * this out. `startRun` stores a dry run with the placement before and after for each document;
 * `decideBackfill` then drops it or has it applied, while `refileInbox` applies it at once. An
 * applied run stays as a journal entry, and undoing it means carrying out the same changes with
 * before and after swapped. Documents are changed only through `carryOut`, which compares each
 * with the stored placement first, so time may pass between preview, yes and undo.
 */
import { isDeepStrictEqual } from 'node:util'
import type { BackfillJournalEntry, BackfillPreview } from '@vandrel/shared/wire/folders'
import { together, userTable, type Session } from '../core/session'
import type { Api } from '../core/subject'
import {
  changeDocument,
  counts,
  documents,
  type DocumentEvent,
  type StoredDocument,
} from '../documents/documents'
import { valueText } from '../folders/fieldValues'
import { accessOf, folderIdsBelow, folders, inboxOf, type StoredFolder } from '../folders/folders'
import { readInput } from '../http/input'
import { notFound, notHere, Refusal } from '../http/refusal'
import { zones } from '../zones/zones'
import { planFiling, type Placement } from './fileDocument'

/**
 * Limits only what the card shows. With 60 changes the text says 60, the card lists 50, and a yes
 * applies to all 60.
 */
const SHOWN_ROWS = 50
const JOURNAL_ENTRIES = 10
const STEP_ID = 'apply'

/**
 * Both sides are kept in full: `before` is what the document must still look like when the change
 * is carried out, and what an undo goes back to.
 */
interface Change {
  documentId: string
  before: Placement
  after: Placement
}

/** A dry run that waits for its yes, and after that the journal's record of what it changed. */
interface Run {
  id: string
  label: string
  changes: Change[]
  /**
   * Null while the run waits for its answer. `undoneAt` is only ever set on a run that has this.
   */
  appliedAt: string | null
  undoneAt: string | null
}

const runs = userTable<Run>('backfillRuns')

const countText = (count: number) => (count === 1 ? '1 Dokument' : `${count} Dokumente`)

/** Applies the rules of filing to documents that are already there. */
export function backfillRoutes(api: Api) {
  api.post('/ablage/refile', (c) => c.json({ moved: refileInbox(c.var.session) }))

  api.post('/ablage/backfill/preview', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const isInbox = input.oneOf('scope', ['inbox', 'folder']) === 'inbox'
    const run = startRun(
      session,
      isInbox ? inboxOf(session) : folders(session).require(input.text('folderId')),
    )
    if (!run)
      return c.json({
        text: 'Hier liegt alles, wie es soll. Ich würde nichts ändern.',
        card: null,
      } satisfies BackfillPreview)
    const { length } = run.changes
    const rows = run.changes.slice(0, SHOWN_ROWS).map((change) => describeChange(session, change))
    const text = `Ich würde ${countText(length)} ändern${length > SHOWN_ROWS ? `; hier sind die ersten ${SHOWN_ROWS}` : ''}.`
    return c.json({ text, card: { runId: run.id, stepId: STEP_ID, rows } } satisfies BackfillPreview)
  })

  api.get('/ablage/journal', (c) => {
    // Runs without `appliedAt` are still waiting for an answer and do not belong in the journal.
    const entries = runs(c.var.session)
      .list()
      .flatMap(({ id, label, changes, appliedAt, undoneAt }): BackfillJournalEntry[] =>
        appliedAt ? [{ id, label, count: changes.length, createdAt: appliedAt, undoneAt }] : [],
      )
    return c.json(entries.reverse().slice(0, JOURNAL_ENTRIES))
  })

  api.post('/ablage/journal/:id/undo', (c) => {
    const { session } = c.var
    const run = runs(session).get(c.req.param('id'))
    if (!run?.appliedAt) throw notFound('Diese Nachpflege gibt es nicht.')
    if (run.undoneAt) throw new Refusal(409, 'already_done', 'Das ist schon rückgängig gemacht.')
    // Swapped like this, `carryOut` expects the state that the run produced and writes back the
    // one before it. `run.changes` holds only what was really changed, since `apply` has replaced
    // the planned list.
    const reversed = run.changes.map(({ documentId, before, after }) => ({
      documentId,
      before: after,
      after: before,
    }))
    const undone = together(session, () => {
      runs(session).patch(run.id, { undoneAt: new Date().toISOString() })
      return carryOut(session, reversed, ['document.refiled', 'Nachpflege rückgängig gemacht']).length
    })
    // If 10 were changed and 2 of them edited since, 8 are reset and this sentence explains the
    // gap.
    const left = undone < reversed.length ? ' Was seitdem jemand geändert hat, bleibt so.' : ''
    return c.json({ text: `Ich habe ${countText(undone)} zurückgesetzt.${left}` })
  })

  api.get('/ablage/learned', (c) => c.json([]))
  api.delete('/ablage/learned', () => {
    throw notHere('Der Server auf diesem Rechner lernt nichts dazu, also gibt es nichts zu vergessen.')
  })
}

/**
 * The yes or no to a dry run; null when the id is not that of one. Whoever says yes again, since the answer got lost, is
 * told the same.
 */
export function decideBackfill(session: Session, runId: string, approve: boolean) {
  const run = runs(session).get(runId)
  if (!run) return null
  // A second yes passes, and so does the first answer to a waiting run. A no after the yes, or any
  // answer after an undo, comes too late.
  if (run.undoneAt || (run.appliedAt && !approve))
    throw new Refusal(409, 'already_done', 'Das ist schon erledigt.')
  if (!approve) {
    // Nothing of the dry run remains, so a further answer to the same id gets null.
    runs(session).remove(run.id)
    return { status: 'rejected', text: 'Ich habe nichts geändert.' }
  }
  // An applied run is not carried out again; its stored changes give the same count as the first
  // time. That count can be lower than in the preview, if documents changed in between.
  const { changes } = run.appliedAt ? run : apply(session, run)
  const text = `Ich habe ${countText(changes.length)} geändert.`
  return { status: 'done', text, ref: { kind: 'ablage_journal', id: run.id } }
}

/** Sorts the inbox again without asking; gives the number of documents that changed. */
export function refileInbox(session: Session): number {
  // Also discards an inbox preview that still waits for its answer, since `startRun` keeps one
  // such run per label.
  const run = startRun(session, inboxOf(session))
  return run ? apply(session, run).changes.length : 0
}

/** Works out and keeps what would change in a folder; null when nothing would. */
function startRun(session: Session, folder: StoredFolder): Run | null {
  const { project } = accessOf(session, folder)
  const zone = zones(session)
    .where('folderId', folder.id)
    .find(({ caseId }) => !caseId || caseId === project?.caseId) // another project's rules are for its own papers
  const places = folderIdsBelow(session, folder.id)
  const changes = documents(session)
    .where('folderId', folder.id)
    .filter((document) => counts(document) && document.status !== 'processing')
    .map((document): Change => {
      const plan = planFiling(session, document, { zone })
      // What a person put into a folder leaves it only for one below it, or by an outright rule.
      const mayMove = folder.isInbox || places.has(plan.folder.id) || plan.placement.filing?.by === 'rule'
      // A document that may not move is planned a second time with `keepsPlace`, so its tags and
      // field values can still change where it lies.
      const { placement } = mayMove ? plan : planFiling(session, document, { zone, keepsPlace: true })
      return { documentId: document.id, before: placementOf(document), after: placement }
    })
    .filter(({ before, after }) => !isSame(before, after))
  if (changes.length === 0) return null
  const label = folder.isInbox ? 'Eingang neu einsortiert' : `Regeln auf „${folder.name}“ angewendet`
  // Runs before the new one is added, or it would remove that as well. Applied runs with this
  // label stay, because they are the journal.
  for (const former of runs(session).where('label', label)) {
    if (!former.appliedAt) runs(session).remove(former.id) // a dry run that nobody answered
  }
  return runs(session).add({ label, changes, appliedAt: null, undoneAt: null })
}

/**
 * Expects a run that has not been applied. The planned changes are overwritten by those that
 * `carryOut` made, so the journal's count and a later undo leave out skipped documents.
 */
function apply(session: Session, { id, label, changes }: Run): Run {
  return together(session, () =>
    runs(session).patch(id, {
      changes: carryOut(session, changes, ['document.refiled', label]),
      appliedAt: new Date().toISOString(),
    }),
  )
}

/** Leaves alone what has changed since, or would go into a folder that is gone; gives what it did. */
function carryOut(session: Session, changes: Change[], event: DocumentEvent): Change[] {
  const possible = changes.filter(({ documentId, before, after }) => {
    const document = documents(session).get(documentId)
    return document && !document.trash && isSame(document, before) && folders(session).get(after.folderId)
  })
  // The caller gets back exactly the changes written here: of 12 planned with one document edited
  // meanwhile, 11.
  for (const { documentId, after } of possible) changeDocument(session, documentId, after, event)
  return possible
}

/**
 * Takes `filing` along although `isSame` ignores it, so that an undo restores it too.
 */
const placementOf = ({ folderId, tags, fieldValues, filing }: StoredDocument): Placement => ({
  folderId,
  tags,
  fieldValues,
  filing,
})

/**
 * `filing` is left out: a plan that differs only there counts as no change. The order of tags
 * matters in this comparison, the order of keys in `fieldValues` does not.
 */
const isSame = (a: Placement, b: Placement) =>
  a.folderId === b.folderId && isDeepStrictEqual([a.tags, a.fieldValues], [b.tags, b.fieldValues])

function describeChange(session: Session, { documentId, before, after }: Change) {
  // `require` may throw, but this is called straight after `startRun` with no `await` in between,
  // so folders and documents are still there.
  const [from, to] = [before, after].map(({ folderId }) => folders(session).require(folderId)) as [
    StoredFolder,
    StoredFolder,
  ]
  const moves = from.id !== to.id
  // Goes by the fields of the target folder, since these supply the label and type needed to write
  // a value.
  const values = to.fields
    .filter(({ key }) => after.fieldValues[key] !== before.fieldValues[key])
    .map(({ key, label, type }) => `${label}: ${valueText(type, after.fieldValues[key] ?? null)}`)
  const tags = after.filing?.addedTags.map((tag) => `#${tag}`) ?? []
  // A move to Rechnungen with a new tag reads `Rechnungen · #strom`. Without a move `before` is
  // empty and `after` lists only tags and values.
  return {
    label: documents(session).require(documentId).title,
    before: moves ? from.name : '',
    after: [...(moves ? [to.name] : []), ...tags, ...values].join(' · '),
  }
}
