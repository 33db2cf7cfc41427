/*
 * Lists the accounting services as unconnected and refuses each attempt to connect, disconnect or
 * hand over a document. The list is a constant, so no call changes it.
 */
import type { AccountingConnection } from '@vandrel/shared/wire/integrations'
import { requireAdmin, type Subject } from '../core/subject'
import { findDocument } from '../documents/documents'
import { notHere } from '../http/refusal'

const SERVICES: AccountingConnection[] = [
  { provider: 'lexware', label: 'Lexware Office', connected: false, lastError: null },
  { provider: 'sevdesk', label: 'sevDesk', connected: false, lastError: null },
]

/**
 * The return type `never` lets this serve as a route handler and end another one.
 */
function outOfReach(): never {
  throw notHere('Der Server auf diesem Rechner kann sich mit keiner Buchhaltung verbinden.')
}

export default {
  routes(api) {
    api.get('/integrations/accounting', (c) => c.json({ items: SERVICES }))
    api.on(['PUT', 'DELETE'], '/integrations/accounting/:provider', requireAdmin, outOfReach)
    api.post('/documents/:id/accounting', requireAdmin, (c) => {
      // The lookup runs first, so a refusal it throws comes before the one about accounting.
      findDocument(c.var.session, c.req.param('id'))
      return outOfReach()
    })
  },
} satisfies Subject
