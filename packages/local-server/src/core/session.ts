import type { UserRole } from '@vandrel/shared/wire/session'
import type { StoredRecord } from '../storage/recordStore'
import { Rows } from '../storage/rows'
import type { Server } from './server'
import { accounts, currentMembership, isAdminRole, tenants, type Account, type Tenant } from './tenants'

/** One firm as the server itself sees it: all of its records, whoever may see them. */
export interface Firm {
  server: Server
  tenant: Readonly<Tenant>
}

/** One firm as a signed-in person sees it. It lives for one request, and serves wherever a `Firm` does. */
export interface Session extends Firm {
  account: Readonly<Account>
  role: UserRole
}

export const isSession = (scope: Firm): scope is Session => 'account' in scope

/** Steps out of what the person may see, for work that must reach every record of the firm. */
export const wholeFirm = ({ server, tenant }: Firm): Firm => ({ server, tenant })

export function firmOf(server: Server, tenantId: string): Firm {
  return { server, tenant: tenants(server).require(tenantId) }
}

/** Null when the person may not work in that firm today. */
export function sessionOf(server: Server, tenantId: string, userId: string): Session | null {
  const account = accounts(server).get(userId)
  const tenant = tenants(server).get(tenantId)
  const membership = currentMembership(server, tenantId, userId)
  return account && tenant && membership ? { server, tenant, account, role: membership.role } : null
}

/** A colleague with what they may see; null when they may not work in the firm today. */
export const sessionIn = ({ server, tenant }: Firm, userId: string) => sessionOf(server, tenant.id, userId)

type Visibility<Row> = (session: Session) => (row: Row) => boolean

/** The rule of each table by its name, for the test that tries them all. */
export const visibilityRules = new Map<string, Visibility<never>>()

interface TableRules<Row> {
  /** The sentence for an id that leads nowhere. */
  missing?: string
  /** Which records a person may see. The others can't be found, listed or changed through a session. */
  visibleTo: Visibility<Row>
}

/** For `visibleTo`: no record is kept from anybody of the firm who may call the table's routes. */
export const everybody = () => () => true

/** For `visibleTo`: guests have no part in them. */
export const staff =
  ({ role }: Session) =>
  () =>
    role !== 'guest'

/** For `visibleTo`: what is one person's is seen by that one, and by the administrators. */
export const ownerAndAdmins =
  ({ account, role }: Session) =>
  ({ userId }: { userId: string }) =>
    userId === account.id || isAdminRole(role)

/** A table of which every firm has its own, so that no route can reach another firm's records. */
export function firmTable<Row extends StoredRecord>(name: string, { missing, visibleTo }: TableRules<Row>) {
  visibilityRules.set(name, visibleTo)
  return (scope: Firm) =>
    new Rows<Row>(scope.server.store, `${scope.tenant.id}/${name}`, {
      missing,
      isVisible: isSession(scope) ? visibleTo(scope) : undefined,
    })
}

/** A table of which every person has their own in every firm. */
export function userTable<Row extends StoredRecord>(
  name: string,
  { missing, visibleTo }: Partial<TableRules<Row>> = {},
) {
  if (visibleTo) visibilityRules.set(name, visibleTo)
  return (session: Session) =>
    new Rows<Row>(session.server.store, `${session.tenant.id}/${session.account.id}/${name}`, {
      missing,
      isVisible: visibleTo?.(session),
    })
}

/** Writes all changes of `work` as one; when it throws, none of them holds. `work` must not wait. */
export const together = <Result>({ server }: Firm, work: () => Result) => server.store.together(work)
