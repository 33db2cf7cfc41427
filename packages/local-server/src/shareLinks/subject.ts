/*
 * Lets signed-in people check, make, list and revoke links, and hooks in the routes for
 * recipients. Making a link goes from the check of the resource over the terms to a trial of the
 * watermark, and stores the link only when all of that has passed. Making and revoking are also
 * noted in the history of a shared document.
 */
import type { CreatedShareLink } from '@vandrel/shared/wire/shareLinks'
import { hashPassword } from '../accounts/passwords'
import type { Session } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { changeDocument, documentsOf, findDocument, type DocumentEvent } from '../documents/documents'
import { Input, readInput } from '../http/input'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { outwardBytes } from './linkFile'
import { publicRoutes } from './publicRoutes'
import { addLink, checkResource, describeLink, shareLinks, type Resource } from './shareLinks'

const DURATIONS_IN_DAYS = [1, 7, 30, 90]

const readResource = (input: Input): Resource => ({
  resourceType: input.oneOf('resourceType', ['document', 'folder']),
  resourceId: input.text('resourceId'),
})
const askedResource = (c: Call) => readResource(new Input(c.req.query()))

/**
 * Folders get no entry. The empty object changes nothing in the document itself, so only the event
 * is added.
 */
function noteInHistory(session: Session, { resourceType, resourceId }: Resource, event: DocumentEvent) {
  if (resourceType === 'document') changeDocument(session, resourceId, {}, event)
}

/** Better refused now than promised to the maker and broken for the recipient. */
async function tryWatermark(session: Session, documentId: string, name: string) {
  try {
    // The result is dropped, but `outwardBytes` keeps the marked copy under document, content,
    // name and day, so a first visit on the same day may find it ready. A file that isn't a PDF
    // passes unmarked.
    await outwardBytes(session.server, findDocument(session, documentId), name)
  } catch (error) {
    // Only a refusal becomes a message at the field; other errors go on as they are.
    if (!(error instanceof Refusal)) throw error
    throw invalid('watermark', 'In dieses PDF kann ich kein Wasserzeichen setzen. Ohne geht der Link.')
  }
}

export default {
  openRoutes: publicRoutes,

  routes(api) {
    api.get('/share-links/check', (c) => c.json(checkResource(c.var.session, askedResource(c))))

    api.get('/share-links', (c) => {
      const { session } = c.var
      const links = shareLinks(session).where('resourceId', askedResource(c).resourceId)
      return c.json(links.map((link) => describeLink(session, link)).reverse())
    })

    api.post('/share-links', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const resource = readResource(input)
      const check = checkResource(session, resource)
      if (!check.allowed) throw forbidden(check.reason ?? undefined)

      // The choice comes from the check: a file without a preview offers just `view_download`, so
      // asking for `view` fails here.
      const mode = input.oneOf('mode', check.modes)
      const recipientLabel = input.text('recipientLabel', { label: 'Der Name', max: 120 })
      // Compared strictly, so the number 7 is found but the text "7" is not.
      const days = DURATIONS_IN_DAYS.find((offered) => offered === input.values.expiresInDays)
      if (!days) throw invalid('expiresInDays', 'Ein Link gilt 1, 7, 30 oder 90 Tage.')
      const password = input.optionalText('password', { label: 'Das Passwort', max: 200 })
      if (password && password.length < 6)
        throw invalid('password', 'Das Passwort braucht mindestens 6 Zeichen.')
      const watermark = input.flag('watermark') && resource.resourceType === 'document'
      // Comes before `addLink`, so a PDF that can't be marked leaves no link behind.
      if (watermark) await tryWatermark(session, resource.resourceId, recipientLabel)

      const passwordHash = password && (await hashPassword(password))
      const { link, token } = addLink(
        session,
        { ...resource, mode, recipientLabel, passwordHash, watermark },
        days,
      )
      noteInHistory(session, link, ['document.link_created', `Link für ${recipientLabel} erstellt`])
      return c.json(
        { link: describeLink(session, link), path: `/s/${token}` } satisfies CreatedShareLink,
        201,
      )
    })

    api.post('/share-links/:id/revoke', (c) => {
      const { session } = c.var
      // Whoever may see the link can revoke it, not only its maker.
      const link = shareLinks(session).require(c.req.param('id'))
      // Revoking twice gives the same answer but only one entry in the history.
      if (!link.isRevoked) {
        noteInHistory(session, link, ['document.link_revoked', `Link für ${link.recipientLabel} widerrufen`])
      }
      return c.json(describeLink(session, shareLinks(session).patch(link.id, { isRevoked: true })))
    })

    api.get('/share-links/:id/access', (c) => {
      const { uses, lastUsedAt } = shareLinks(c.var.session).require(c.req.param('id'))
      return c.json({ uses, lastUsedAt })
    })
  },

  demoAfter: ['documents'],
  addDemo({ owner }) {
    // `demoAfter` has the documents made first, so there is a newest one to share.
    const newest = documentsOf(owner)[0]!
    const resource = { resourceType: 'document', resourceId: newest.id } as const
    const terms = {
      mode: 'view',
      recipientLabel: 'Familie Hofer',
      passwordHash: null,
      watermark: true,
    } as const
    addLink(owner, { ...resource, ...terms }, 30)
  },
} satisfies Subject
