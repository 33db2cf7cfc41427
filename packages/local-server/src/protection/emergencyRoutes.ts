/*
 * Offers emergency access over HTTP, with requireAdmin on every route. Opening one also takes the
 * person's password and a reason, while reading relies on the checks in papersIn and readPaper.
 * Opening and ending run inside together, so that the entry and its log line are written as one.
 */
import { passwordMatches } from '../accounts/passwords'
import { together } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { accounts } from '../core/tenants'
import { sendFile } from '../documents/fileRoutes'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { closedFolders, endAccess, openAccess, papersIn, readPaper, recentAccesses } from './emergencyAccess'

const LEAST_REASON = 10 // characters

export function emergencyRoutes(api: Api) {
  api.get('/access/breakglass', requireAdmin, (c) => c.json(recentAccesses(c.var.session)))

  // The label is the folder's name and its owner's, or the folder's name alone where no owner is
  // found.
  api.get('/access/breakglass/candidates', requireAdmin, (c) => {
    const { session } = c.var
    return c.json(
      closedFolders(session).map(({ folder, ownerId }) => ({
        folderId: folder.id,
        label: [folder.name, accounts(session.server).get(ownerId)?.name].filter(Boolean).join(' – '),
      })),
    )
  })

  api.post('/access/breakglass', requireAdmin, async (c) => {
    const { session } = c.var
    const { account, server } = session
    const input = await readInput(c)
    const folderId = input.text('folderId', { label: 'Der Ordner' })
    const reason = input.text('reason', { label: 'Der Grund', max: 500 })
    if (reason.length < LEAST_REASON) {
      throw invalid('reason', 'Schreib bitte kurz, warum (mindestens 10 Zeichen).')
    }
    // The attempt is registered before the password is compared, and a wrong one never reaches
    // succeeded, so failures add up per account.
    const key = `reauth:${account.id}`
    server.throttle.begin(key)
    if (!(await passwordMatches(input.secret('password'), account.passwordHash))) {
      throw new Refusal(403, 'wrong_proof', 'Das Passwort stimmt nicht.')
    }
    server.throttle.succeeded(key)
    return c.json(
      together(session, () => openAccess(session, folderId, reason)),
      201,
    )
  })

  api.post('/access/breakglass/:id/end', requireAdmin, (c) => {
    together(c.var.session, () => endAccess(c.var.session, c.req.param('id')))
    return c.body(null, 204)
  })

  // Listing gives ids and titles and writes no log line; fetching a file does, through readPaper.
  api.get('/access/breakglass/:id/documents', requireAdmin, (c) =>
    c.json(papersIn(c.var.session, c.req.param('id')).map(({ id, title }) => ({ id, title }))),
  )

  api.get('/access/breakglass/:id/documents/:documentId/file', requireAdmin, (c) => {
    const { session } = c.var
    return sendFile(session.server, c, readPaper(session, c.req.param('id'), c.req.param('documentId')))
  })
}
