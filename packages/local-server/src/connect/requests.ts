/*
 * Shows a user what an app asks for and takes the decision on it. Both routes work out the
 * permissions through scopesFor, so the choice is checked against the same list that was shown. A
 * decision uses up the request, and only an approval leaves a grant behind.
 */
import type { ConnectRequest } from '@vandrel/shared/wire/connect'
import { everybody, firmTable, together, type Session } from '../core/session'
import type { Api, Call } from '../core/subject'
import { readInput } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import { grantableScopes, NEVER_SHARED } from './catalogue'
import { activeGrant, grant, isBlocked } from './grants'

interface StoredRequest {
  id: string
  client: ConnectRequest['client']
  scopes: string[]
}

/** Apps can't ask at this server themselves: there is only the request of a sample app. */
export const requests = firmTable<StoredRequest>('appRequests', {
  missing:
    'Diese Anfrage ist abgelaufen oder schon entschieden. Starte die Verbindung in der App noch einmal.',
  visibleTo: everybody,
})

/** The sample app has no page of its own, so the way back to it leads to the list of apps. */
const returnUrl = (c: Call) => new URL('/einstellungen/verbundene-apps', c.req.header('Origin') ?? c.req.url)

/**
 * What the user already holds is looked up by the app's name, the same key by which grant finds
 * the connection to extend.
 */
const scopesFor = (session: Session, { client, scopes }: StoredRequest) =>
  grantableScopes(session, scopes, activeGrant(session, client.name)?.scopes ?? [])

export function requestRoutes(api: Api) {
  api.get('/connect/requests/:id', (c) => {
    const { session } = c.var
    const request = requests(session).require(c.req.param('id'))
    return c.json({
      id: request.id,
      client: request.client,
      blocked: isBlocked(session),
      scopes: scopesFor(session, request),
      neverShared: NEVER_SHARED,
      redirectHost: returnUrl(c).host,
    } satisfies ConnectRequest)
  })

  api.post('/connect/requests/:id/decision', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const request = requests(session).require(c.req.param('id'))
    const isAllowed = input.flag('allow')
    const scopes = isAllowed ? input.texts('scopes') : []
    // Only an approval is stopped by the firm's ban; a request can still be turned down.
    if (isAllowed && isBlocked(session)) throw forbidden('Eure Firma erlaubt keine fremden Apps.')
    const grantable = scopesFor(session, request).filter(({ available }) => available)
    // An approval needs at least one permission, and one bad id refuses the whole choice. For a
    // guest tasks.propose is not available, so it fails here even though the app asked for it.
    if (isAllowed && (scopes.length === 0 || scopes.some((id) => !grantable.some((one) => one.id === id))))
      throw invalid('scopes', 'Diese Auswahl ist ungültig.')

    // The table is shared by the firm, so the decision of one person removes the request for
    // everybody.
    together(session, () => {
      requests(session).remove(request.id)
      const { name, initial, verified } = request.client
      if (isAllowed) grant(session, { clientId: null, app: { name, initial, verified } }, scopes)
    })
    return c.json({ redirectUrl: returnUrl(c).href })
  })
}
