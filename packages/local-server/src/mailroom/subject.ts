/*
 * Offers the mail room over HTTP: rules, suggestions, circulations and citizens' requests. The
 * handlers read and check the input, then leave the work to the neighbouring modules and return
 * descriptions in wire form instead of stored rows. Refusals are thrown on the way, so a handler
 * that reaches its answer has passed its checks. Changing rules and publishing the form is for
 * admins; the other routes ask for no such role here.
 */
import type { StationKind } from '@vandrel/shared/wire/mailroom'
import { isRecord } from '@vandrel/shared'
import { newlyKept } from '../core/collection'
import { together } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { filePdf, pdfOf } from '../editor/filePdf'
import { editorDocs } from '../editor/editorDocs'
import { noteFiled } from '../editor/letterPapers'
import { forms } from '../forms/forms'
import { publicLinkOf } from '../forms/publicForms'
import { groups } from '../groups/groups'
import { readInput, type Input } from '../http/input'
import { invalid, needsAi, notHere } from '../http/refusal'
import { requirePack } from '../packs/packs'
import {
  cancelCirculation,
  circulations,
  describeCirculation,
  moveOn,
  startCirculation,
} from './circulations'
import { CITIZEN_FORM, citizenRequests, describeRequest, plainLanguageHints } from './citizenRequests'
import { addDemoMailRoom } from './demoMailRoom'
import { describeRule, distribute, rules, suggestDepartments } from './distribution'

const MOST_STATIONS = 6

/**
 * The demo data adds groups and files letters into the inbox, so it has to come after the demo
 * folders and groups, as demoAfter says.
 */
export default {
  routes(api) {
    // This has to stand before the routes, because middleware only guards what is registered after
    // it.
    api.use('/poststelle/*', requirePack('verwaltung'))

    api.get('/poststelle/regeln', (c) => {
      const { session } = c.var
      return c.json({
        items: rules(session)
          .list()
          .map((rule) => describeRule(session, rule)),
      })
    })
    api.post('/poststelle/regeln', requireAdmin, async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // Requiring the group first keeps a rule from being stored for one that does not exist.
      const { id: groupId } = groups(session).require(input.text('groupId'))
      const keywords = input.texts('stichwoerter', 50)
      return c.json(
        describeRule(
          session,
          rules(session).add({ groupId, keywords, docTypes: input.texts('docTypes', 50) }),
        ),
        201,
      )
    })
    api.delete('/poststelle/regeln/:id', requireAdmin, (c) => {
      const rows = rules(c.var.session)
      // The lookup comes first so that an unknown id is refused with the table's own message.
      rows.remove(rows.require(c.req.param('id')).id)
      return c.body(null, 204)
    })

    api.get('/poststelle/vorschlaege', (c) => c.json({ items: suggestDepartments(c.var.session) }))
    api.post('/poststelle/verteilen', async (c) => {
      const input = await readInput(c)
      distribute(c.var.session, input.text('documentId'), input.text('groupId'))
      return c.body(null, 204)
    })

    api.get('/poststelle/umlaeufe', (c) => {
      const { session } = c.var
      const items = circulations(session).list().toReversed()
      return c.json({ items: items.map((one) => describeCirculation(session, one)) })
    })
    api.post('/poststelle/umlaeufe', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const draft = editorDocs(session).require(input.text('editorDocId'))
      // Draft and stations are checked before the PDF is made, so a bad request fails without that
      // work.
      const stations = readStations(input)
      // The PDF is made ahead of the joint step below, whose callback is synchronous and can't
      // wait for it.
      const pdf = await pdfOf(session, draft)
      // If the first station can't decide, nothing is filed either.
      const started = together(session, () => {
        const paper = filePdf(session, draft, pdf)
        // Notes the paper as the draft's filed one; a later export then returns this document
        // instead of a new one.
        noteFiled(session, draft, paper, 'alone')
        // A refusal thrown here takes back the paper and the note from the two lines above.
        return startCirculation(session, paper, stations)
      })
      return c.json(describeCirculation(session, started), 201)
    })
    api.post('/poststelle/umlaeufe/:id/weiter', (c) =>
      c.json(describeCirculation(c.var.session, moveOn(c.var.session, c.req.param('id')))),
    )
    api.post('/poststelle/umlaeufe/:id/abbrechen', (c) =>
      c.json(describeCirculation(c.var.session, cancelCirculation(c.var.session, c.req.param('id')))),
    )

    api.get('/poststelle/anliegen', (c) => {
      const items = citizenRequests(c.var.session).list().toReversed()
      return c.json({ items: items.map(describeRequest) })
    })
    api.post('/poststelle/formular', requireAdmin, (c) => {
      const { session } = c.var
      const { title: name, description } = CITIZEN_FORM
      const form =
        forms(session).find((one) => one.name === name && one.status === 'active') ??
        forms(session).add({ ...newlyKept(), name, description, schema: CITIZEN_FORM, status: 'active' })
      return c.json({ link: publicLinkOf(session, form.id) })
    })
    api.post('/poststelle/anliegen/:id/entwurf', (c) => {
      // An unknown request is refused as such before the answer that this needs AI.
      citizenRequests(c.var.session).require(c.req.param('id'))
      return needsAi()
    })
    api.post('/poststelle/anliegen/:id/antwort', async (c) => {
      const { email } = citizenRequests(c.var.session).require(c.req.param('id'))
      const input = await readInput(c)
      const text = input.text('text', { label: 'Der Text', max: 20_000 })
      // Stops before the preview, since a reply to nobody has no address to show.
      if (!email) throw invalid('to', 'Zu diesem Anliegen gibt es keine E-Mail.')
      // Only a real true asks for sending; a missing value or the text "true" gets the preview
      // with its hints.
      if (input.values.confirm === true) throw notHere('Dieser Server verschickt keine Mails.')
      return c.json({ hinweise: plainLanguageHints(text), to: email })
    })
  },

  addDemoTo: { foundation: addDemoMailRoom },
  demoAfter: ['folders', 'groups'],
} satisfies Subject

function readStations(input: Input): { kind: StationKind; id: string }[] {
  const { stationen } = input.values
  // Checks the shape only. Whether the group or person exists and can decide is left to the start
  // of the circulation.
  const isStation = (value: unknown): value is { kind: StationKind; id: string } =>
    isRecord(value) && ['group', 'user'].includes(String(value.kind)) && typeof value.id === 'string'
  // The array test goes first, as the others rely on it. No station and seven stations are both
  // refused, six still pass.
  if (
    !Array.isArray(stationen) ||
    !stationen.length ||
    stationen.length > MOST_STATIONS ||
    !stationen.every(isStation)
  )
    throw invalid('stationen', `Ein Umlauf hat 1 bis ${MOST_STATIONS} Stationen.`)
  // Copies the two known fields, so anything else the client sent along goes no further.
  return stationen.map(({ kind, id }) => ({ kind, id }))
}
