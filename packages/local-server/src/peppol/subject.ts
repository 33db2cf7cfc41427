/*
 * Keeps the firm's Peppol id, checks how it is written and lists the invoices that could be sent.
 * There is no connection to the network here: the status reports it as missing, sending is refused
 * and the message list is empty. The id is optional, and changing it is reserved for
 * administrators and goes through the audit log.
 */
import { compactVatId } from '@vandrel/shared'
import type { PeppolCandidate, PeppolMessage, PeppolStatus } from '@vandrel/shared/wire/connectors'
import { companyOf } from '../company/company'
import { everybody, firmTable, type Firm } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { editorDocs, outgoingKind } from '../editor/editorDocs'
import { readInput } from '../http/input'
import { invalid, notHere } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { checkParticipant } from './checkParticipant'

/**
 * The literal id 'own' limits the table to one row for each firm.
 */
const participants = firmTable<{ id: 'own'; participantId: string }>('peppolParticipant', {
  visibleTo: everybody,
})
/**
 * Matches the longest id that checkParticipant accepts: four digits, a colon and 135 characters
 * make 140.
 */
const ID = { label: 'Die Peppol-ID', max: 140 }

function describeStatus(firm: Firm): PeppolStatus {
  const participantId = participants(firm).get('own')?.participantId ?? null
  const { vatId } = companyOf(firm)
  // With the VAT id DE123456789, the participant 9930:de123456789 counts as active, since case is
  // ignored. An id of another scheme stays pending even when it is well formed.
  const isProven = !!vatId && participantId?.toUpperCase() === `9930:${compactVatId(vatId)}`
  return {
    enabled: false,
    provider: '',
    missing: [
      ...(participantId ? [] : ['Eure Peppol-ID']),
      'Ein Zugang zum Peppol-Netz: Der Server auf diesem Rechner hat keinen.',
    ],
    participantId,
    participantStatus: isProven ? 'active' : 'pending',
  }
}

/** Offers and cancelled invoices are nothing to send. */
function candidatesOf(firm: Firm): PeppolCandidate[] {
  // Documents without an issue have no invoice number yet and are passed over below.
  const invoices = editorDocs(firm).list().reverse()
  return invoices.flatMap(({ id, title, issue, updatedAt }) =>
    issue && !issue.isCancelled && outgoingKind(issue.billingType).kind === 'invoice'
      ? { invoiceId: id, number: issue.number, title, finalizedAt: updatedAt, sentAt: null }
      : [],
  )
}

export default {
  routes(api) {
    api.get('/peppol', (c) => c.json(describeStatus(c.var.session)))
    api.put('/peppol/participant', requireAdmin, async (c) => {
      const { session } = c.var
      const participantId = (await readInput(c)).optionalText('participantId', ID)
      // Leaving the id out is allowed and removes the stored one further down. Otherwise the first
      // error becomes the refusal; warnings don't stop the entry.
      const [error] = participantId ? checkParticipant(participantId).errors : []
      if (error) throw invalid('participantId', error)
      logged(session, participantId ? `Peppol-ID ${participantId} eingetragen` : 'Peppol-ID entfernt', () =>
        participantId
          ? participants(session).put({ id: 'own', participantId })
          : participants(session).remove('own'),
      )
      return c.json(describeStatus(session))
    })
    // Stores nothing. Errors in the id come back as part of a normal answer, unlike in the route
    // above, which refuses them.
    api.post('/peppol/validate', async (c) =>
      c.json(checkParticipant((await readInput(c)).text('participantId', ID))),
    )
    api.get('/peppol/candidates', (c) => c.json({ items: candidatesOf(c.var.session) }))
    api.post('/peppol/send', () => {
      throw notHere('Der Server auf diesem Rechner ist nicht mit dem Peppol-Netz verbunden.')
    })
    api.get('/peppol/messages', (c) => c.json({ items: [] satisfies PeppolMessage[] }))
  },
} satisfies Subject
