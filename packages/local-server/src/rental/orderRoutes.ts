/*
 * Serves the HTTP routes for craftsmen's orders: listing, creating, changing the status, linking
 * and unlinking documents, and proposing invoices. A handler takes the session from the context,
 * checks its input, and makes its change inside a logged call, so that the change goes along with
 * an audit text. Orders leave through describeOrder, which fits them to what the caller may see.
 * The rules on how links affect the status live in the order functions, apart from one case in the
 * status route.
 */
import type { CraftsmanOrderDetails } from '@vandrel/shared/wire/rental'
import type { Api } from '../core/subject'
import { documents, findDocument } from '../documents/documents'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { addOrder, describeOrder, linkDocument, orders, suggestInvoices, unlinkDocument } from './orders'

/**
 * In euros, like the estimate itself, and still allowed as a value.
 */
const ESTIMATE_MAX = 1e9

/** Orders to craftsmen. Everybody but guests gives them, and hands in photos and invoices. */
export function orderRoutes(api: Api) {
  api.get('/hv/auftraege', (c) => {
    const { session } = c.var
    // Reversing a copy leaves the table's own list in its order.
    const newestFirst = orders(session).list().toReversed()
    return c.json({ items: newestFirst.map((order) => describeOrder(session, order)) })
  })

  api.post('/hv/auftraege', async (c) => {
    const { session } = c.var
    // Reading comes before the logged call, so a refused estimate leaves neither an order nor an
    // audit text behind.
    const details = readOrder(await readInput(c))
    const order = logged(session, `Auftrag an ${details.handwerker} gegeben`, () =>
      addOrder(session, details),
    )
    return c.json(describeOrder(session, order), 201)
  })

  api.patch('/hv/auftraege/:id', async (c) => {
    const { session } = c.var
    const order = orders(session).require(c.req.param('id'))
    // Only an invoice settles an order, and who calls it done later doesn't know of that invoice.
    const wanted = (await readInput(c)).oneOf('status', ['beauftragt', 'erledigt', 'storniert'])
    // A settled order that is reported as done stays settled, but it can still be cancelled or set
    // back to ordered. The caller can't ask for the settled status, as it is missing from the
    // accepted values.
    const status = wanted === 'erledigt' && order.status === 'abgerechnet' ? order.status : wanted
    const changed = logged(session, `Auftrag ${order.nummer}: ${status}`, () =>
      orders(session).patch(order.id, { status }),
    )
    return c.json(describeOrder(session, changed))
  })

  api.post('/hv/auftraege/:id/dokumente', async (c) => {
    const { session } = c.var
    const order = orders(session).require(c.req.param('id'))
    const input = await readInput(c)
    const rolle = input.oneOf('rolle', ['foto', 'schaden', 'rechnung'])
    const { id: documentId, mime } = findDocument(session, input.text('documentId'))
    // Both changes run within one logged call and share its audit text. Linking as an invoice also
    // settles the order, which linkDocument takes care of.
    const changed = logged(session, `Auftrag ${order.nummer}: Dokument verknüpft`, () => {
      // A photo has no text, so nobody needs to be asked what kind of paper it is.
      if (mime.startsWith('image/') && rolle !== 'rechnung')
        documents(session).patch(documentId, { typeConfidence: 1 })
      return linkDocument(session, order.id, { documentId, rolle })
    })
    return c.json(describeOrder(session, changed))
  })

  api.delete('/hv/auftraege/:id/dokumente/:documentId', (c) => {
    const { session } = c.var
    const order = orders(session).require(c.req.param('id'))
    // The document isn't looked up first, so a link can also be removed when its document is in
    // the trash and no longer listed with the order.
    const changed = logged(session, `Auftrag ${order.nummer}: Verknüpfung gelöst`, () =>
      unlinkDocument(session, order.id, c.req.param('documentId')),
    )
    return c.json(describeOrder(session, changed))
  })

  api.get('/hv/auftraege/:id/vorschlaege', (c) => {
    const { session } = c.var
    return c.json({ items: suggestInvoices(session, orders(session).require(c.req.param('id'))) })
  })
}

const readOrder = (input: Input): CraftsmanOrderDetails => ({
  objekt: input.text('objekt', { label: 'Das Objekt', max: 200 }),
  einheit: input.optionalText('einheit', { label: 'Die Einheit', max: 120 }),
  handwerker: input.text('handwerker', { label: 'Der Handwerker', max: 200 }),
  beschreibung: input.optionalText('beschreibung', { label: 'Die Beschreibung', max: 2000 }) ?? '',
  schaetzung: readEstimate(input.values.schaetzung ?? null),
})

function readEstimate(estimate: unknown): number | null {
  if (estimate === null) return null
  // The range is tested in the positive and then negated, because NaN fails every comparison and
  // is refused this way. Zero passes, while a number sent as a string doesn't.
  if (typeof estimate !== 'number' || !(estimate >= 0 && estimate <= ESTIMATE_MAX))
    throw invalid('schaetzung', 'Die Schätzung ist ungültig.')
  return estimate
}
