/*
 * Registers the routes by which documents are listed, read, changed, confirmed, voided, read again
 * and trashed, along with those for single facts and senders. A handler that changes something
 * reads its input, finds the document through a lookup bound to the session, refuses what isn't
 * allowed and only then writes. Changes that touch tasks, deadlines or copies run inside together,
 * and the later steps work on the document that the earlier ones returned.
 */
import { isDocTypeId, listSearch, searchableText } from '@vandrel/shared'
import type { Party } from '@vandrel/shared/wire/cases'
import type { TrashManyResult } from '@vandrel/shared/wire/documentRecord'
import type { DocumentListPage } from '@vandrel/shared/wire/documents'
import { sourceOf } from '../billing/payments'
import { ownCaseId } from '../cases/cases'
import { together, wholeFirm } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { closeDeadlines, deriveCopies, deriveDeadlines } from '../deadlines/deadlines'
import { historyStep, noteStep } from '../editor/editorDocs'
import { fileDocument } from '../filing/fileDocument'
import { followTypedSum, markLikeCopy } from '../filing/paidMark'
import { inboxOf } from '../folders/folders'
import { intoProject } from '../folders/outOfSight'
import { readInput } from '../http/input'
import { readPage } from '../http/page'
import { invalid, notFound, Refusal } from '../http/refusal'
import { endCirculations } from '../mailroom/circulations'
import { noteAccess } from '../protection/accessLog'
import { queueReading } from '../reading/reader'
import { matchDocument, searchTerms } from '../search/matchDocument'
import { closeReview, confirmDocument, renewReview, withdrawRequests } from '../tasks/reviews'
import { saveFact } from './corrections'
import { describeDetail, describeSubmitted, describeSummary } from './describeDocument'
import {
  allDocumentsOf,
  changeDocument,
  counts,
  documents,
  findDocument,
  findEditableDocument,
  findValidDocument,
  onlySubmitted,
  parties,
  refuseWhileReading,
  type StoredDocument,
} from './documents'
import { fileLinkRoutes, fileRoutes } from './fileRoutes'
import { documentFilter } from './filterDocuments'
import { refuseIfIssued, trashDocument } from './trash'

const answer = (c: Call, document: StoredDocument) => c.json(describeDetail(c.var.session, document))

export default {
  openRoutes: fileLinkRoutes,

  routes(api, server) {
    fileRoutes(api, server)

    api.get('/documents', (c) => {
      const { session } = c.var
      const passes = documentFilter(c.req.query())
      const terms = searchTerms(c.req.query('q') ?? '')
      const order = allDocumentsOf(session)
      const all = order.filter((one) => !one.trash && passes(one) && matchDocument(session, one, terms) > 0)
      // Paging comes after filtering, so total below counts all matches and not just those on this
      // page.
      const { items, nextCursor } = readPage(c, all, { order })
      return c.json({
        items: items.map((document) => describeSummary(session, document)),
        nextCursor,
        total: all.length,
        totalCapped: false,
      } satisfies DocumentListPage)
    })

    api.get('/documents/:id', (c) => {
      const submitted = onlySubmitted(c.var.session, c.req.param('id'))
      // Whoever merely handed the document in gets the reduced description, and this way out comes
      // before the access is noted as a view.
      if (submitted) return c.json(describeSubmitted(c.var.session, submitted))
      const document = findDocument(c.var.session, c.req.param('id'))
      noteAccess(c.var.session, document.id, 'viewed')
      return answer(c, document)
    })

    api.patch('/documents/:id', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // Looked up only after the body has been awaited: from here to the writes there is no
      // further pause in which another request could change the document.
      const document = findEditableDocument(session, c.req.param('id'))
      const changes: Partial<StoredDocument> = {}
      if (input.has('title')) changes.title = input.text('title', { label: 'Der Titel', max: 300 })
      if (input.has('docType')) {
        if (!isDocTypeId(input.values.docType)) throw invalid('docType', 'Diesen Dokumenttyp gibt es nicht.')
        // Sending the present type again is no change, so it passes even for an issued invoice. A
        // type set by a person counts as certain, hence the confidence of 1.
        if (input.values.docType !== document.docType) refuseIfIssued(session, document)
        Object.assign(changes, { docType: input.values.docType, typeConfidence: 1 })
      }
      if (input.has('caseId'))
        Object.assign(
          changes,
          intoProject(session, document, ownCaseId(session, input.optionalText('caseId'))),
        )
      // Looks at the changes and not at the document: a request that sets just the title of a
      // payslip neither touches its data class nor files it again.
      const isPayslip = changes.docType === 'lohnabrechnung'
      if (isPayslip) changes.dataClass = 'personnel'
      return together(session, () => {
        let changed = changeDocument(session, document.id, changes, ['document.changed', 'Geändert'])
        // Everybody reads what lies in the inbox.
        if (isPayslip && changed.folderId === inboxOf(session).id)
          changed = fileDocument(wholeFirm(session), changed)
        // Filing and marking may each return a newer document, so changed is replaced every time.
        // Deadlines, the review and the answer must come after them to see the final state.
        changed = markLikeCopy(session, changed)
        deriveDeadlines(session, changed)
        deriveCopies(session, document)
        renewReview(session, changed)
        return answer(c, changed)
      })
    })

    api.post('/documents/:id/confirm', async (c) => {
      const input = await readInput(c)
      const document = findValidDocument(c.var.session, c.req.param('id'))
      refuseWhileReading(document)
      // Without factIds in the body, undefined is passed on, which differs from an empty list.
      const factIds = input.has('factIds') ? input.texts('factIds') : undefined
      return answer(c, confirmDocument(c.var.session, document, factIds))
    })

    api.post('/documents/:id/void', async (c) => {
      const { session } = c.var
      const reason = (await readInput(c)).text('reason', { label: 'Der Grund' })
      const document = findValidDocument(session, c.req.param('id'))
      refuseIfIssued(session, document)
      return together(session, () => {
        // Whatever still waits on the document is ended first: its review, circulations, requests
        // and deadlines.
        closeReview(session, document.id)
        endCirculations(session, document.id)
        withdrawRequests(session, document.id)
        closeDeadlines(session, document)
        const source = sourceOf(session, document)
        // If the document was issued from a source here, that source is marked as cancelled, too,
        // and the rest of its issue data is kept. Invoices whose retention is still running never
        // get this far, because refuseIfIssued has stopped them.
        if (source?.issue)
          noteStep(session, source.id, historyStep(session, `Ungültig: ${reason}`), {
            issue: { ...source.issue, isCancelled: true },
          })
        const voided = changeDocument(session, document.id, { status: 'voided' }, [
          'document.voided',
          `Ungültig: ${reason}`,
        ])
        // Needs the voided document that changeDocument returned, since the one found above still
        // has its old status.
        deriveCopies(session, voided)
        return answer(c, voided)
      })
    })

    api.post('/documents/:id/reprocess', (c) => {
      const { session } = c.var
      const { id } = findValidDocument(session, c.req.param('id'))
      // The status changes before the reading is queued. From then on the document can't be
      // trashed until it leaves "processing". The error of an earlier attempt is cleared, and 202
      // says that the result is still to come.
      changeDocument(session, id, { status: 'processing', errorMessage: null }, [
        'document.reprocess',
        'Wird neu gelesen',
      ])
      queueReading(session, id)
      return c.json({ ok: true }, 202)
    })

    api.post('/documents/trash-many', async (c) => {
      const input = await readInput(c)
      // Only the boolean true counts; a text such as "true" is refused.
      if (input.values.confirm !== true) throw invalid('confirm', 'Bitte bestätige das Löschen.')
      const reason = input.optionalText('reason', { label: 'Der Grund' })
      const result: TrashManyResult = { trashed: [], skipped: [] }
      for (const id of input.texts('ids')) {
        try {
          result.trashed.push(trashDocument(c.var.session, id, reason).id)
        } catch (error) {
          // A refusal concerns one document: its message goes into skipped and the loop carries
          // on. Any other error ends the whole request.
          if (!(error instanceof Refusal)) throw error
          result.skipped.push({ id, reason: error.message })
        }
      }
      return c.json(result)
    })

    api.patch('/facts/:id', async (c) => {
      const { session } = c.var
      const typed = (await readInput(c)).text('valueText', { label: 'Der Wert', max: 2000 })
      const isWanted = ({ id }: { id: string }) => id === c.req.param('id')
      // The path names only the fact, so its document is searched for among those that the session
      // may see.
      const holder = documents(session).find(({ facts }) => facts.some(isWanted))
      if (!holder) throw notFound('Diesen Wert gibt es nicht mehr.')
      return together(session, () => {
        const corrected = saveFact(session, holder.id, c.req.param('id'), typed)
        // followTypedSum gets the document from before and after the correction, and the answer is
        // the fact as it stands in its result.
        return c.json(followTypedSum(session, holder, corrected).facts.find(isWanted))
      })
    })

    /** Only senders of papers that the caller may see: a name can tell enough. */
    api.get('/parties', (c) => {
      const { session } = c.var
      const isMeant = listSearch(c.req.query('q') ?? '')
      const visible = documents(session)
      const found = parties(session)
        .list(({ name }) => isMeant(searchableText(name)))
        .map((party): Party => ({
          ...party,
          documentCount: visible.where('senderId', party.id).filter(counts).length,
        }))
      // A party without a counted document among the visible ones is left out; the others come
      // with the most documents first.
      return c.json(
        found.filter((party) => party.documentCount > 0).sort((a, b) => b.documentCount - a.documentCount),
      )
    })
  },

  demoAfter: ['cases', 'folders', 'zones'],
  // Imported on demand, so the demo papers are loaded only when somebody asks for them.
  addDemo: async (demo) => (await import('../demo/addDemoPapers')).addDemoPapers(demo),
} satisfies Subject
