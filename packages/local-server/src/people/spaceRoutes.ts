/*
 * Lists the spaces of an account, opens its private one, sums up what is new in each and moves a
 * session from one space to another. Memberships link accounts to spaces, and the routes here
 * reach a space through them. The exported helpers are also what sign-up uses: newTenant builds a
 * space in memory, addTenant stores it, and joinSpace then adds the person.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { membershipId, membershipsOf, type Account, type Tenant } from '../accounts/accounts'
import { startSession, type Session, type SignedIn } from '../accounts/session'
import { addStarterFolders } from '../filing/starterFolders'
import { readInput } from '../http/input'
import { forbidden } from '../http/refusal'
import type { Server } from '../server'

export function spaceRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  routes.get('/', (c) => {
    const { session } = c.var
    const spaces = spacesOf(server, session.account)
    return c.json({
      items: spaces.map((space) => describeSpace(space, session)),
      currentTenantId: session.tenant.id,
      hasPersonal: spaces.some(({ kind }) => kind === 'personal'),
    })
  })

  routes.post('/personal', (c) => {
    const { session } = c.var
    // Asking again returns the space that is already there, so an account doesn't collect private
    // spaces through this route.
    const existing = spacesOf(server, session.account).find(({ kind }) => kind === 'personal')
    const space = existing ?? records.together(() => addPersonalSpace(server, session.account))
    return c.json({ space: describeSpace(space, session) })
  })

  routes.get('/overview', (c) => {
    const { account } = c.var.session
    // A sliding 24 hours rather than the previous calendar day. ISO times in UTC sort as text, so
    // the comparison below needs no parsing.
    const yesterday = new Date(Date.now() - 24 * 3_600_000).toISOString()
    const items = spacesOf(server, account).map(({ id }) => {
      const tasks = records.list('tasks', (task) => task.tenantId === id && task.status === 'open')
      // The Swedish locale writes dates as 2025-03-09, in the server's time zone, so they compare
      // as text. A task due today is not yet overdue.
      const today = new Date().toLocaleDateString('sv-SE')
      return {
        tenantId: id,
        myTasks: tasks.length,
        myOverdue: tasks.filter(({ dueDate }) => dueDate !== null && dueDate < today).length,
        newDocuments: records.list('documents', (one) => one.tenantId === id && one.createdAt > yesterday)
          .length,
      }
    })
    return c.json({ items })
  })

  return routes
}

/** Changes the space of a session: everything after it is seen and done there. */
export function switchRoutes(server: Server) {
  const routes = new Hono<SignedIn>()
  routes.post('/switch', async (c) => {
    const tenantId = (await readInput(c)).text('tenantId')
    const { account } = c.var.session
    // Looked up among the account's own spaces, so an unknown id and a space of others get the
    // same refusal.
    const space = spacesOf(server, account).find(({ id }) => id === tenantId)
    if (!space) throw forbidden('Zu diesem Bereich gehörst Du nicht.')
    const session = await startSession(server, account, tenantId)
    // The request's session still points to the old space. Passing the new one as tenant makes the
    // answer say that it is current.
    return c.json({ ...session, space: describeSpace(space, { account, tenant: space }) })
  })
  return routes
}

/**
 * Doesn't look for an existing private space; the caller has to. The caller also wraps it in
 * records.together, since folders, tenant and membership belong together.
 */
export function addPersonalSpace({ records }: Server, account: Account): Tenant {
  const space = addTenant(records, newTenant('personal', 'Privat', `privat-${account.id.slice(0, 8)}`))
  joinSpace(records, space, account, 'owner')
  return space
}

export function newTenant(kind: Tenant['kind'], name: string, slug: string): Tenant {
  return {
    id: randomUUID(),
    kind,
    name,
    slug,
    sandbox: false,
    secondFactorRequired: false,
    phoneRequired: false,
    packs: [],
    createdAt: new Date().toISOString(),
  }
}

/** Opens a space with the folders that everyone begins with. */
export function addTenant(records: Server['records'], tenant: Tenant): Tenant {
  // The folders are written before the tenant's own record, which works because the tenant already
  // has its id.
  addStarterFolders(records, tenant.id)
  return records.put('tenants', tenant)
}

export function joinSpace(
  records: Server['records'],
  tenant: Tenant,
  account: Account,
  role: Session['role'],
  accessUntil: string | null = null,
) {
  // The id is derived from space and account, so the pair leads to one membership. Profiles use
  // the same id.
  const id = membershipId(tenant.id, account.id)
  records.put('memberships', { id, tenantId: tenant.id, userId: account.id, role, accessUntil })
}

function spacesOf(server: Server, account: Account): Tenant[] {
  // A membership whose space can't be found yields an empty list, which flatMap drops.
  return membershipsOf(server, account.id).flatMap(
    ({ tenantId }) => server.records.get('tenants', tenantId) ?? [],
  )
}

function describeSpace({ id, kind, name }: Tenant, { account, tenant }: Pick<Session, 'account' | 'tenant'>) {
  return { tenantId: id, kind, name, current: id === tenant.id, home: id === account.homeTenantId }
}
