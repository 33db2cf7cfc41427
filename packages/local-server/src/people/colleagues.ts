import { canManageMember } from '@vandrel/shared'
import { everybody, firmTable, sessionIn, type Firm, type Session } from '../core/session'
import {
  accounts,
  currentMembership,
  isAdminRole,
  membershipId,
  memberships,
  type Account,
  type Membership,
} from '../core/tenants'
import { forbidden, invalid } from '../http/refusal'

export interface Colleague {
  account: Account
  membership: Membership
}

/** Everyone of the firm, also those whose access has run out. */
export function colleaguesOf({ server, tenant }: Firm): Colleague[] {
  return memberships(server)
    .where('tenantId', tenant.id)
    .map((membership) => ({ account: accounts(server).require(membership.userId), membership }))
}

/** Those who were taken out of the firm, as they were on their last day: it keeps their leave and papers. */
export const formerMemberships = firmTable<Membership>('formerMemberships', { visibleTo: everybody })

export const formerColleaguesOf = (firm: Firm): Colleague[] =>
  formerMemberships(firm)
    .list(({ id }) => !memberships(firm.server).get(id))
    .map((membership) => ({ account: accounts(firm.server).require(membership.userId), membership }))

/** Everyone who may work in the firm today, each with what they may see. */
export const sessionsIn = (firm: Firm): Session[] =>
  colleaguesOf(firm).flatMap(({ account }) => sessionIn(firm, account.id) ?? [])

/** For lists of people: guests don't learn of each other, who are customers, or the tax adviser. */
export const isKnownTo =
  ({ role, account }: Session) =>
  (person: Colleague) =>
    role !== 'guest' || person.membership.role !== 'guest' || person.account.id === account.id

export function findColleague({ server, tenant }: Firm, userId: string): Colleague {
  const membership = memberships(server).require(membershipId(tenant.id, userId))
  return { account: accounts(server).require(userId), membership }
}

/** Checks an id from a request: someone of the same firm, or null for nobody in particular. */
export function colleagueId({ server, tenant }: Firm, userId: string | null, path: string): string | null {
  if (userId && !currentMembership(server, tenant.id, userId)) {
    throw invalid(path, 'Diese Person gehört nicht zu Deiner Firma.')
  }
  return userId
}

/** A colleague whom the caller looks after: never oneself, and an owner only for owners. */
export function managedColleague(session: Session, userId: string): Colleague {
  if (!isAdminRole(session.role)) throw forbidden()
  const colleague = findColleague(session, userId)
  const isMe = userId === session.account.id
  if (!canManageMember(session.role, colleague.membership.role, isMe)) throw forbidden()
  return colleague
}

/** Only the firm in which an account was made may change how its person signs in: it opens their other firms, too. */
export function managedAccount(session: Session, userId: string): Colleague {
  const colleague = managedColleague(session, userId)
  if (colleague.account.homeTenantId !== session.tenant.id) {
    throw forbidden(`${colleague.account.name} hat das Konto nicht von Deiner Firma.`)
  }
  return colleague
}

/** The id of someone who was named earlier, unless their access has ended since. */
export const stillHere = ({ server, tenant }: Firm, userId: string | null | undefined) =>
  userId && currentMembership(server, tenant.id, userId) ? userId : null

/** What somebody has begun stays in their hands, until they are gone. */
export const hasNoOtherOwner = (session: Session, ownerId: string | null | undefined) =>
  ownerId === session.account.id || !stillHere(session, ownerId)
