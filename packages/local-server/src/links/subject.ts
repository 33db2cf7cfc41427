/*
 * Lets a person confirm or reject a proposed link. Both routes go through decide, which reads,
 * checks and writes inside one together call and passes the decision on to both documents. Once
 * decided, a link refuses the opposite decision with 409.
 */
import { together } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { changeDocument } from '../documents/documents'
import { Refusal } from '../http/refusal'
import { describeLink, links } from './links'

export default {
  routes(api) {
    api.post('/links/:id/confirm', (c) => decide(c, 'confirmed', 'Verknüpfung bestätigt'))
    api.post('/links/:id/reject', (c) => decide(c, 'rejected', 'Verknüpfung abgelehnt'))
  },
} satisfies Subject

function decide(c: Call, status: 'confirmed' | 'rejected', label: string) {
  const { session } = c.var
  return together(session, () => {
    const known = links(session).require(c.req.param('id'))
    // Must come before the check for proposed: a repeated decision then gets its answer again,
    // with no second change to the documents.
    if (known.status === status) return c.json(describeLink(session, known, c.req.query('documentId')))
    if (known.status !== 'proposed')
      throw new Refusal(409, 'already_decided', 'Das hat inzwischen jemand anders entschieden.')
    const link = links(session).patch(known.id, { status })
    for (const id of [link.fromId, link.toId]) changeDocument(session, id, {}, [`link.${status}`, label])
    return c.json(describeLink(session, link, c.req.query('documentId')))
  })
}
