import type { Server } from '../server'

export type Role = 'owner' | 'admin' | 'member' | 'guest'

/** A firm, or the private space of one person. */
export interface Tenant {
  id: string
  kind: 'company' | 'personal'
  name: string
  slug: string
  sandbox: boolean
  secondFactorRequired: boolean
  phoneRequired: boolean
  /** Industry packs that the firm has applied. */
  packs: string[]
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
  role: Role
  accessUntil: string | null
}

export interface Device {
  id: string
  userId: string
  name: string
  publicKey: { kty: 'EC'; crv: 'P-256'; x: string; y: string }
  createdAt: string
  lastUsedAt: string | null
}

export const membershipId = (tenantId: string, userId: string) => `${tenantId}:${userId}`

export function findByLogin({ records }: Server, login: string): Account | undefined {
  const wanted = login.trim().toLowerCase()
  if (!wanted) return undefined
  return records.find('accounts', ({ email, loginName }) => email === wanted || loginName === wanted)
}

function isOpen({ accessUntil }: Membership): boolean {
  return !accessUntil || accessUntil >= new Date().toLocaleDateString('sv-SE')
}

/** The membership under which someone may work in a tenant today. */
export function currentMembership({ records }: Server, tenantId: string, userId: string) {
  const membership = records.get('memberships', membershipId(tenantId, userId))
  return membership && isOpen(membership) ? membership : undefined
}

export function membershipsOf({ records }: Server, userId: string): Membership[] {
  return records.list('memberships', (one) => one.userId === userId && isOpen(one))
}

export function devicesOf({ records }: Server, userId: string): Device[] {
  return records.list('devices', (device) => device.userId === userId)
}

export const isAdminRole = (role: Role) => role === 'owner' || role === 'admin'
