/*
 * Joins the routes for outside apps into one subject and supplies its demo data. Grants are
 * listed, cut back and audited here, while requests, proposals and clients bring their own routes.
 * Taking back runs through withdraw, whether it concerns one permission or the whole app.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { ConnectGrantList } from '@vandrel/shared/wire/connect'
import type { Session } from '../core/session'
import { requireAdmin, type Api, type Demo, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import { isAdminRole } from '../core/tenants'
import { scopesOf } from './catalogue'
import { clientRoutes } from './clients'
import { describeGrant, grants, isBlocked, setBlocked, withdraw } from './grants'
import { proposalRoutes, proposals } from './proposals'
import { requestRoutes, requests } from './requests'

function grantRoutes(api: Api) {
  api.get('/connect/grants', (c) => {
    const { session } = c.var
    const isForAll = c.req.query('all') === '1'
    if (isForAll && !isAdminRole(session.role)) throw forbidden()
    // Administrators can see every grant in this table, so their own list needs the filter by user
    // as well. Reversing puts the newest first.
    const items = grants(session)
      .list(({ userId }) => isForAll || userId === session.account.id)
      .reverse()
      .map((grant) => describeGrant(session, grant))
    return c.json({ items, blocked: isBlocked(session) } satisfies ConnectGrantList)
  })
  api.post('/connect/grants/:id/revoke', (c) =>
    c.json(describeGrant(c.var.session, withdraw(c.var.session, c.req.param('id')))),
  )
  api.post('/connect/grants/:id/revoke-scope', async (c) => {
    const { session } = c.var
    // The grant is looked up before the body is read, so an id the caller can't see is refused
    // whatever was sent.
    const { id } = grants(session).require(c.req.param('id'))
    const scope = (await readInput(c)).text('scope')
    // Only ids outside the catalogue are refused. A known permission that the grant doesn't hold
    // gets through, and withdraw then returns the grant unchanged.
    if (scopesOf([scope]).length === 0) throw invalid('scope', 'Diese Berechtigung gibt es nicht.')
    return c.json(describeGrant(session, withdraw(session, id, scope)))
  })
  api.get('/connect/grants/:id/audit', (c) =>
    c.json({ items: grants(c.var.session).require(c.req.param('id')).history.toReversed() }),
  )
  api.put('/connect/policy', requireAdmin, async (c) => {
    const blocked = (await readInput(c)).flag('blocked')
    setBlocked(c.var.session, blocked)
    return c.json({ blocked })
  })
}

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()

/** An app that has been at work for a while, and what it did. */
function addDemoGrant(session: Session, name: string, scopes: string[], days: number) {
  const at = hoursAgo(days * 24)
  // The result is in catalogue order, so for both demo grants this is documents.read. At least one
  // known scope is needed, or the history below fails on first.
  const [first] = scopesOf(scopes)
  // Added directly, because grant would stamp the present time. The history has to run from oldest
  // to newest, so days must be at least 2: one day is 24 hours, which would fall after the entry
  // of 29 hours ago.
  grants(session).add({
    clientId: null,
    app: { name, initial: name[0]!, verified: true },
    userId: session.account.id,
    scopes,
    createdAt: at,
    lastUsedAt: hoursAgo(5),
    revokedAt: null,
    history: [
      {
        at,
        label: 'Erlaubt',
        detail: scopesOf(scopes)
          .map(({ label }) => label)
          .join(', '),
      },
      { at: hoursAgo(29), label: first!.label, detail: '4 Treffer für „Angebot“' },
      { at: hoursAgo(5), label: first!.label, detail: '2 Treffer für „Praxis Lindner“' },
    ],
  })
}

function addDemoApps({ owner, member }: Demo) {
  addDemoGrant(owner, 'Nachfasser', ['documents.read', 'tasks.propose'], 34)
  addDemoGrant(member, 'Werkbank-Assistent', ['documents.read', 'deadlines.read'], 12)
  proposals(owner).add({
    kind: 'task',
    title: 'Hofer wegen Einbauschrank anrufen',
    app: 'Nachfasser',
    detail: 'Das Angebot ist noch ohne Antwort',
    dueDate: addDays(todayIso(), 3),
  })
  // The id is fixed, so the sample request can be reached under a known path.
  requests(owner).put({
    id: 'beispiel',
    client: { name: 'Belegbote (Beispiel)', initial: 'B', verified: false },
    scopes: ['documents.read', 'deadlines.read', 'tasks.propose'],
  })
}

export default {
  routes(api) {
    requestRoutes(api)
    grantRoutes(api)
    proposalRoutes(api)
    clientRoutes(api)
  },
  guestsMayWrite: ['/connect/requests', '/connect/grants'],
  addDemo: addDemoApps,
} satisfies Subject
