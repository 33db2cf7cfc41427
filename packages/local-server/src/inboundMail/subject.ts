/*
 * Offers the routes for mail addresses, mailboxes and inbound mails, and sets a new firm up with
 * its address. A request that names a zone works on that zone's address, any other on the firm's.
 * The address routes that change something are for admins and, but for the change of senders,
 * write a log entry along with the change. Mailboxes can't be fetched here, so their list stays
 * empty and the other calls on them are refused.
 */
import type { Session } from '../core/session'
import { requireAdmin, type Api, type Call, type Subject } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, notHere, Refusal } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { zones } from '../zones/zones'
import { addresses, describeAddress, FIRM, renewAddress } from './addresses'
import { addDemoInbound } from './demoInbound'
import { acceptMail, describeInbound, inboundMails, rejectMail } from './inboundMails'

const SENDER = /^[^\s@]*@[^\s@]+\.[^\s@]+$/

/** The firm's address, or that of a zone which the person may see. */
const addressIdOf = (session: Session, zoneId?: string | null) =>
  zoneId ? zones(session).require(zoneId).id : FIRM

function readSenders(input: Input): string[] {
  // Lower case is needed because a remembered sender is compared in lower case too.
  const senders = input.texts('allowSenders').map((sender) => sender.trim().toLowerCase())
  const wrong = senders.find((sender) => !SENDER.test(sender))
  // Compared with undefined because an empty entry is wrong as well, but falsy.
  if (wrong !== undefined)
    throw invalid('allowSenders', `„${wrong}“ ist weder eine Adresse noch eine Domain wie @firma.de.`)
  return senders
}

function addressRoutes(api: Api) {
  const idFrom = (c: Call, input: Input) => addressIdOf(c.var.session, input.optionalText('zoneId'))

  api.get('/mail/address', (c) => {
    const { session } = c.var
    const id = addressIdOf(session, c.req.query('zoneId'))
    const address = addresses(session).get(id)
    // Guests, who may be customers, don't learn of the others.
    if (address)
      return c.json(describeAddress(session.role === 'guest' ? { ...address, allowSenders: [] } : address))
    // The firm gets an empty description, a zone plain null, which says that it has no address of
    // its own.
    return c.json(id === FIRM ? { address: null, enabled: false, allowSenders: [] } : null)
  })
  api.post('/mail/address', requireAdmin, async (c) => {
    const { session } = c.var
    const { id, name } = zones(session).require((await readInput(c)).text('zoneId'))
    // Renewing would silently replace the existing address, so a second creation is refused;
    // replacing is left to the rotate route.
    if (addresses(session).get(id)) throw new Refusal(409, 'exists', 'Die Zone hat schon eine Adresse.')
    // The name becomes the start of the address: "Küche Süd" gives "kuchesud", then a dot and six
    // random hex digits.
    const address = logged(session, `Mail-Adresse für „${name}“ angelegt`, () =>
      renewAddress(session, id, name),
    )
    return c.json(describeAddress(address), 201)
  })
  api.post('/mail/address/rotate', requireAdmin, async (c) => {
    const { session } = c.var
    // Only an address that exists can be renewed; a zone without one has to create it first.
    const { id } = addresses(session).require(idFrom(c, await readInput(c)))
    // Undefined for the firm, whose address then begins with the tenant's slug.
    const name = zones(session).get(id)?.name
    return c.json(
      describeAddress(logged(session, 'Mail-Adresse erneuert', () => renewAddress(session, id, name))),
    )
  })
  api.patch('/mail/address', requireAdmin, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { id } = addresses(session).require(idFrom(c, input))
    return c.json(describeAddress(addresses(session).patch(id, { allowSenders: readSenders(input) })))
  })
  api.delete('/mail/address', requireAdmin, (c) => {
    const { session } = c.var
    const { id, name } = zones(session).require(c.req.query('zoneId'))
    // Looked up before logging, so a zone without an address leaves no entry about a removal.
    const address = addresses(session).require(id)
    logged(session, `Mail-Adresse von „${name}“ entfernt`, () => addresses(session).remove(address.id))
    return c.body(null, 204)
  })
}

function mailboxRoutes(api: Api) {
  api.get('/mail/imap', (c) => c.json([]))
  api.post('/mail/imap', requireAdmin, () => {
    throw notHere('Der Server auf diesem Rechner ruft keine Postfächer ab.')
  })
  // The list of mailboxes is always empty, so whatever id is asked for can't exist.
  const missing = () => {
    throw notFound('Dieses Postfach gibt es nicht mehr.')
  }
  api.on(['PATCH', 'DELETE'], '/mail/imap/:id', missing)
  api.post('/mail/imap/:id/test', missing)
  api.post('/mail/imap/:id/sync', missing)
}

export default {
  routes(api) {
    addressRoutes(api)
    mailboxRoutes(api)

    api.get('/mail/inbound', (c) => {
      const { session } = c.var
      // The times are ISO strings in one format, so comparing them as text puts the newest first.
      const newest = inboundMails(session)
        .list()
        .sort((a, b) => (a.receivedAt < b.receivedAt ? 1 : -1))
      return c.json(newest.map((mail) => describeInbound(session, mail)))
    })
    api.post('/mail/inbound/:id/accept', requireAdmin, async (c) => {
      const { session } = c.var
      // Only a real true counts; a missing value or the text "true" doesn't put the sender on the
      // list.
      const isRemembered = (await readInput(c)).values.allowSender === true
      return c.json(describeInbound(session, acceptMail(session, c.req.param('id'), isRemembered)))
    })
    api.post('/mail/inbound/:id/reject', requireAdmin, (c) =>
      c.json(describeInbound(c.var.session, rejectMail(c.var.session, c.req.param('id')))),
    )
  },

  // Runs without a name, so the address begins with the tenant's slug. The demo mails patch this
  // record and need it to exist.
  setUpFirm: (firm) => void renewAddress(firm, FIRM),
  demoAfter: ['documents'],
  addDemo: addDemoInbound,
} satisfies Subject
