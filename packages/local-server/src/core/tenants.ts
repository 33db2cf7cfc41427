import { todayIso } from '@vandrel/shared'
import type { UserRole } from '@vandrel/shared/wire/session'
import { Refusal } from '../http/refusal'
import { serverTable, type Server } from './server'

/** A firm, or the private space of one person. */
export interface Tenant {
  id: string
  kind: 'company' | 'personal'
  name: string
  slug: string
  sandbox: boolean
  secondFactorRequired: boolean
  phoneRequired: boolean
  /** Its people look at everything and change nothing. */
  readOnly?: true
  createdAt: string
}

export interface Account {
  id: string
  name: string
  email: string | null
  loginName: string | null
  developer: boolean
  passwordHash: string | null
  startCode: { hash: string; expiresAt: string } | null
  totpSecret: string | null
  /** A secret shown for set-up that no code has proven yet. */
  pendingTotpSecret: string | null
  recoveryHashes: string[]
  homeTenantId: string
  /** Raised to end every session of the account. */
  sessionEpoch: number
  lastSeenAt: string | null
  createdAt: string
}

export interface Membership {
  id: string
  tenantId: string
  userId: string
  role: UserRole
  accessUntil: string | null
}

export const tenants = serverTable<Tenant>('tenants')
export const accounts = serverTable<Account>('accounts')
export const memberships = serverTable<Membership>(
  'memberships',
  'Diese Person gehört nicht zu Deiner Firma.',
)

export const membershipId = (tenantId: string, userId: string) => `${tenantId}:${userId}`

export const isAdminRole = (role: UserRole) => role === 'owner' || role === 'admin'

/** A private space belongs for ever to the one person for whom it was opened. */
function mayBelong(server: Server, { tenantId, userId }: Pick<Membership, 'tenantId' | 'userId'>): boolean {
  if (tenants(server).get(tenantId)?.kind !== 'personal') return true
  const [first] = memberships(server).where('tenantId', tenantId)
  return !first || first.userId === userId
}

const isOpen = (server: Server, membership: Membership) =>
  (!membership.accessUntil || membership.accessUntil >= todayIso()) && mayBelong(server, membership)

/** The membership under which someone may work in a tenant today. */
export function currentMembership(server: Server, tenantId: string, userId: string) {
  const membership = memberships(server).get(membershipId(tenantId, userId))
  return membership && isOpen(server, membership) ? membership : undefined
}

export function membershipsOf(server: Server, userId: string): Membership[] {
  return memberships(server)
    .where('userId', userId)
    .filter((membership) => isOpen(server, membership))
}

/** What stands on its letters and papers: to others, a private space is its person. */
export function senderName({ server, tenant }: { server: Server; tenant: Tenant }): string {
  const [owner] = tenant.kind === 'personal' ? memberships(server).where('tenantId', tenant.id) : []
  return owner ? accounts(server).require(owner.userId).name : tenant.name
}

export const personalSpace = () =>
  new Refusal(403, 'personal_space', 'Dein privater Bereich ist nur für Dich. Niemand anderes kann hinein.')

export function joinTenant(server: Server, details: Omit<Membership, 'id'>): Membership {
  if (!mayBelong(server, details)) throw personalSpace()
  return memberships(server).put({ ...details, id: membershipId(details.tenantId, details.userId) })
}
