/*
 * Connects retention, holds, trash, bank and risk checks, emergency access and the access log to
 * HTTP, and gathers a document's state into one protection answer. The rules themselves mostly sit
 * in the neighbouring modules; the routes find the document, read the input and pass both on.
 * Where a change and its entry in the history belong together, they run inside together. Deleting
 * for good is possible only through a purge review, which is worked out anew when the decision
 * arrives.
 */
import { isRecord } from '@vandrel/shared'
import type {
  DocumentAccessLog,
  DocumentProtection,
  PurgeDecisionResult,
} from '@vandrel/shared/wire/documentRecord'
import type { IntakeStatus } from '@vandrel/shared/wire/dataTransfer'
import { forgetPayments, hasLostBooking } from '../billing/payments'
import { together, type Session } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { isAdminRole } from '../core/tenants'
import { deriveCopies } from '../deadlines/deadlines'
import {
  changeDocument,
  findDocument,
  findEditableDocument,
  type StoredDocument,
} from '../documents/documents'
import { trashBlocker, trashDocument } from '../documents/trash'
import { followPaidMark, markLikeCopy, savePaid } from '../filing/paidMark'
import { Input, readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { accessLogOf, noteAccess } from './accessLog'
import { checkChain } from './auditChain'
import { bankCheckOf } from './bankCheck'
import { emergencyRoutes } from './emergencyRoutes'
import { holds, holdsOf } from './holds'
import {
  isPurged,
  keepAnotherYear,
  purgeDocument,
  purgeReviewFrom,
  purgeReviewOf,
  retentionOf,
} from './retention'
import { decideRisk, riskCheckOf } from './riskCheck'

export default {
  guestsMayWrite: ['/documents/:id/access'],

  routes(api) {
    emergencyRoutes(api)

    // Recomputes the hashes from the first line on, so the time it takes grows with the log.
    api.get('/audit/verify', requireAdmin, (c) => c.json(checkChain(c.var.session)))

    api.get('/intake/status', (c) =>
      c.json({
        mode: 'none',
        summary: 'Dieser Server prüft Dateien nicht auf Viren.',
      } satisfies IntakeStatus),
    )

    api.get('/documents/:id/protection', (c) =>
      c.json(describeProtection(c.var.session, findDocument(c.var.session, c.req.param('id')))),
    )

    // Open to members as well. Whether the document may go is decided in trashDocument, which
    // refuses one under a hold, for example.
    api.post('/documents/:id/trash', async (c) => {
      const reason = (await readInput(c)).optionalText('reason', { label: 'Der Grund' })
      trashDocument(c.var.session, c.req.param('id'), reason)
      return c.json({ ok: true })
    })

    api.post('/documents/:id/restore', requireAdmin, (c) => {
      const { session } = c.var
      const document = findDocument(session, c.req.param('id'))
      // A purge leaves the trash mark in place, so without this check an emptied record could be
      // brought back.
      if (isPurged(session, document))
        throw new Refusal(409, 'purged', 'Dieses Dokument ist endgültig gelöscht.')
      if (!document.trash) throw new Refusal(409, 'not_trashed', 'Dieses Dokument liegt nicht im Papierkorb.')
      // Asked about the document as it lay in the trash, before the restore changes it.
      const isMoneyGone = hasLostBooking(session, document)
      return together(session, () => {
        const restored = changeDocument(session, document.id, { trash: null }, [
          'document.restored',
          'Aus dem Papierkorb zurückgeholt',
        ])
        deriveCopies(session, restored)
        // If its booking was lost, the old payments are forgotten and the document becomes unpaid.
        // Otherwise its paid mark is brought in line with its copy.
        if (isMoneyGone) {
          forgetPayments(session, restored)
          followPaidMark(session, savePaid(session, restored, false))
        } else markLikeCopy(session, restored)
        return c.json({ ok: true })
      })
    })

    api.post('/documents/:id/legal-hold', requireAdmin, async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const { id } = findEditableDocument(session, c.req.param('id'))
      const reason = input.text('reason', { label: 'Der Grund' })
      // The hold and its entry in the history are written as one.
      return together(session, () => {
        changeDocument(session, id, {}, ['hold.set', `Aufbewahrungssperre gesetzt: ${reason}`])
        const set = { reason, setAt: new Date().toISOString(), setBy: session.account.name }
        return c.json(holds(session).add({ documentId: id, ...set }), 201)
      })
    })

    api.post('/legal-holds/:id/release', requireAdmin, async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const { id, documentId } = holds(session).require(c.req.param('id'))
      const note = input.text('note', { label: 'Die Notiz' })
      // Releasing deletes the hold, so from here on the document's history is the only one of the
      // two to show it, with the note.
      together(session, () => {
        holds(session).remove(id)
        changeDocument(session, documentId, {}, ['hold.released', `Aufbewahrungssperre gelöst: ${note}`])
      })
      return c.json({ ok: true })
    })

    api.post('/retention/purge-review/:id/decide', requireAdmin, async (c) => {
      const { decisions } = (await readInput(c)).values
      const document = findDocument(c.var.session, c.req.param('id'))
      // The body carries a list, but exactly one decision is accepted, and it must name the
      // document in the path. Anything else is refused before a review is looked at.
      const entry: unknown = Array.isArray(decisions) && decisions.length === 1 ? decisions[0] : null
      if (!isRecord(entry) || entry.documentId !== document.id)
        throw invalid('decisions', 'Die Auswahl ist ungültig.')
      const decision = new Input(entry).oneOf('decision', ['delete', 'keep'])
      // A review that is no longer open comes back as a result with ok false, not as an HTTP
      // error.
      return c.json({ results: [decidePurgeReview(c.var.session, document, decision)] })
    })

    api.get('/risk/:id', (c) =>
      c.json(riskCheckOf(c.var.session, findDocument(c.var.session, c.req.param('id')))),
    )

    api.post('/risk/:id/:decision{report|resolve}', async (c) => {
      const input = await readInput(c)
      const document = findEditableDocument(c.var.session, c.req.param('id'))
      // The path pattern lets only these two words through; the comparison narrows the string to
      // the type that decideRisk takes.
      const decision = c.req.param('decision') === 'report' ? 'report' : 'resolve'
      // The note is optional at this point because reporting needs none. Resolving without one is
      // refused further down, in decideBankAlert.
      return c.json(decideRisk(c.var.session, document, decision, input.optionalText('note')))
    })

    api.get('/documents/:id/access', requireAdmin, (c) => {
      const { id } = findDocument(c.var.session, c.req.param('id'))
      return c.json({ people: accessLogOf(c.var.session, id), signals: [] } satisfies DocumentAccessLog)
    })

    // Needs no managing role, unlike reading the log: whoever can find the document may note what
    // they did with it.
    api.post('/documents/:id/access', async (c) => {
      const input = await readInput(c)
      const { id } = findDocument(c.var.session, c.req.param('id'))
      noteAccess(c.var.session, id, input.oneOf('purpose', ['downloaded', 'shared', 'printed']))
      return c.json({ ok: true })
    })
  },
} satisfies Subject

/**
 * For a document in the trash, deleteBlocked and bank are null: it has already been trashed, and
 * the bank check isn't shown there. purgeReviewFrom exists only in that case, as it counts from
 * the day of trashing.
 */
function describeProtection(session: Session, document: StoredDocument): DocumentProtection {
  const { id, trash } = document
  const { label, running } = retentionOf(session, document)
  return {
    documentId: id,
    canManage: isAdminRole(session.role),
    retention: { label, running },
    holds: holdsOf(session, id).map(({ documentId: _id, ...hold }) => ({ ...hold, scope: 'document' })),
    trash: trash && { ...trash, purgeReviewFrom: purgeReviewFrom(session, document, trash.deletedAt) },
    purged: isPurged(session, document),
    purgeReview: purgeReviewOf(session, document),
    deleteBlocked: trash ? null : trashBlocker(session, document),
    bank: trash ? null : bankCheckOf(session, document),
  }
}

function decidePurgeReview(
  session: Session,
  document: StoredDocument,
  decision: 'delete' | 'keep',
): PurgeDecisionResult {
  // Worked out again from today's state, because a hold or another decision may have come in since
  // the question was shown.
  const review = purgeReviewOf(session, document)
  if (!review) return { ok: false, message: 'Für dieses Dokument ist keine Löschprüfung mehr offen.' }
  if (decision === 'keep') {
    // Moves the question 365 days ahead; it is open again on that day itself, unless something
    // else prevents it.
    keepAnotherYear(session, document)
    return { ok: true, result: 'kept' }
  }
  // Deleting takes two steps for a document that isn't in the trash yet. An expired period only
  // moves it there, and a purge review follows after the days in the trash: trashed on 1 March, it
  // comes up on 1 April at the earliest.
  if (review.kind === 'purge') {
    purgeDocument(session, document)
    return { ok: true, result: 'purged' }
  }
  trashDocument(session, document.id, 'Aufbewahrungsfrist abgelaufen')
  return { ok: true, result: 'trashed' }
}
