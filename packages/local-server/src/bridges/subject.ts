/*
 * Offers the import of tenant lists and the scan protocols over HTTP. Changes run inside the log,
 * while previews and reads go past it. Exchange formats that this server can't handle still have
 * their routes, which answer with one common explanation.
 */
import { cases } from '../cases/cases'
import type { Subject } from '../core/subject'
import { findDocument } from '../documents/documents'
import { readInput } from '../http/input'
import { forbidden, notHere } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { isAdminRole } from '../core/tenants'
import { importProperties } from './propertyCsv'
import {
  addScanProtocol,
  describeProtocol,
  PROCEDURE_TEMPLATE,
  protocolText,
  scanProtocols,
} from './scanProtocols'

const UNKNOWN_FORMAT =
  'Dieses Format liest und schreibt der Server auf diesem Rechner nicht. Eine CSV-Liste geht.'

/**
 * Throws and never returns; the handlers return its result only so that their own type fits.
 */
const refuse = () => {
  throw notHere(UNKNOWN_FORMAT)
}
const textFile = (text: string) =>
  new Response(text, { headers: { 'Content-Type': 'text/plain; charset=utf-8' } })

export default {
  /** A look at a file changes nothing; taking it over takes an admin. */
  guestsMayWrite: ['/bruecken/hv/import'],

  routes(api) {
    api.post('/bruecken/hv/import', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const apply = input.flag('apply')
      // Checked before the file is read: a look is open to other roles too, but saving is not.
      if (apply && !isAdminRole(session.role)) throw forbidden()
      if (input.oneOf('format', ['csv', 'openimmo']) === 'openimmo') return refuse()
      const content = input.text('content', { label: 'Die Datei', max: 5_000_000 })
      const work = () => importProperties(session, content, apply)
      // A preview changes nothing and therefore leaves no entry in the log.
      return c.json(apply ? logged(session, 'Mieterliste übernommen', work) : work())
    })
    for (const bridge of ['gdt', 'fhir', 'xdomea']) api.post(`/bruecken/${bridge}/import`, refuse)

    api.get('/bruecken/xdomea/:id', (c) => {
      // The result isn't used. The lookup comes first so that its own refusal goes before the one
      // about the format.
      cases(c.var.session).require(c.req.param('id'))
      return refuse()
    })
    api.get('/bruecken/gdt/:id', (c) => {
      findDocument(c.var.session, c.req.param('id'))
      return refuse()
    })

    api.get('/scan-protokolle', (c) => {
      // toReversed makes a copy, so the list that the table hands out keeps its order.
      const items = scanProtocols(c.var.session).list().toReversed()
      return c.json({ items: items.map(describeProtocol) })
    })
    api.post('/scan-protokolle', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const added = logged(session, 'Scan-Protokoll gespeichert', () => addScanProtocol(session, input))
      return c.json(describeProtocol(added), 201)
    })
    // This path has one part after the collection and the next has two, so the name can't be taken
    // for an id.
    api.get('/scan-protokolle/verfahrensbeschreibung.txt', () => textFile(PROCEDURE_TEMPLATE))
    api.get('/scan-protokolle/:id/protokoll.txt', (c) => {
      const { session } = c.var
      return textFile(protocolText(session, scanProtocols(session).require(c.req.param('id'))))
    })
  },
} satisfies Subject
