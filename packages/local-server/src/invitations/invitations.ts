/*
 * Keeps a firm's invitations together with the link tokens that lead to them. Inviting stores the
 * record and then issues a token for its id; opening a link goes the other way, from the token to
 * the firm and its record. Replacing, withdrawing and accepting all end in the same removal of
 * record and token. Expiry deletes nothing here: it is judged against the clock whenever an
 * invitation is listed or looked up.
 */
import type { Invitation } from '@vandrel/shared/wire/people'
import { findByLogin } from '../accounts/tokens'
import { linkTokens } from '../core/linkTokens'
import type { Server } from '../core/server'
import { everybody, firmTable, together, type Firm, type Session } from '../core/session'
import { accounts, currentMembership, joinTenant, personalSpace, type Account } from '../core/tenants'
import { leaveGroups } from '../groups/groups'
import { Refusal } from '../http/refusal'

/**
 * Fourteen days in milliseconds: what is sent on 1 March at 10:00 UTC ends on 15 March at 10:00
 * UTC.
 */
const LIFETIME_MS = 14 * 86_400_000

export interface StoredInvitation extends Invitation {
  accessUntil: string | null
  invitedBy: string
}

export const invitations = firmTable<StoredInvitation>('invitations', {
  missing: 'Diese Einladung gibt es nicht mehr.',
  visibleTo: everybody,
})
const tokens = linkTokens('invitationTokens')

/**
 * The bound is strict: an invitation is over in the very millisecond of its expiresAt. A date that
 * cannot be parsed gives NaN and counts as over, too.
 */
const isOpen = ({ expiresAt }: StoredInvitation) => Date.parse(expiresAt) > Date.now()

export const openInvitations = (firm: Firm) => invitations(firm).list(isOpen).reverse()

/**
 * Picks the fields by name, so that accessUntil and invitedBy do not go out with the answer.
 */
export function describeInvitation({ id, email, role, expiresAt }: StoredInvitation): Invitation {
  return { id, email, role, expiresAt }
}

const alreadyMember = () =>
  new Refusal(409, 'already_member', 'Diese Person gehört schon zur Firma. Sie meldet sich einfach an.')

/** A second invitation to the same address takes the place of the first, whose link ends. */
export function invite(
  session: Session,
  terms: Pick<StoredInvitation, 'email' | 'role' | 'accessUntil'>,
): { invitation: StoredInvitation; token: string } {
  const { server, tenant, account } = session
  if (tenant.kind === 'personal') throw personalSpace()
  // Without an address nobody can be looked up, so membership is then tested only when the link is
  // accepted.
  const known = terms.email && findByLogin(server, terms.email)
  if (known && currentMembership(server, tenant.id, known.id)) throw alreadyMember()
  return together(session, () => {
    // Expired invitations are found here as well and make way. Addresses are compared exactly, so
    // callers must pass them in one spelling. Invitations without an address do not replace each
    // other.
    const earlier = terms.email && invitations(session).find(({ email }) => email === terms.email)
    if (earlier) withdraw(session, earlier.id)
    const expiresAt = new Date(Date.now() + LIFETIME_MS).toISOString()
    const invitation = invitations(session).add({ ...terms, expiresAt, invitedBy: account.id })
    // The token is tied to the invitation's id, so the record has to be added first.
    return { invitation, token: tokens.issue(session, invitation.id) }
  })
}

export function withdraw(firm: Firm, id: string) {
  invitations(firm).remove(id)
  tokens.revoke(firm, id)
}

/** The invitation that a link leads to, with the name of whoever sent it. */
export function findInvitation(server: Server, token: string) {
  // An unknown token, a removed record, an expired one and a personal space all end in the same
  // refusal, so the answer does not tell which it was.
  const entry = tokens.find(server, token)
  const invitation = entry && invitations(entry.firm).get(entry.linkId)
  if (!invitation || !isOpen(invitation) || entry.firm.tenant.kind === 'personal') {
    const message =
      'Die Einladung ist abgelaufen, zurückgezogen oder schon angenommen. Bitte lass Dir eine neue schicken.'
    throw new Refusal(404, 'invitation_over', message)
  }
  return { firm: entry.firm, invitation, invitedBy: accounts(server).get(invitation.invitedBy)?.name ?? '' }
}

/** Makes somebody a member of the inviting firm, and tells its id. An invitation is for one person: its link ends. */
export function acceptInvitation(server: Server, token: string, { id: userId }: Account): string {
  return server.store.together(() => {
    // Looked up inside the block: whoever comes second with the same link finds it withdrawn and
    // gets the 404.
    const { firm, invitation } = findInvitation(server, token)
    const { role, accessUntil } = invitation
    const { id: tenantId } = firm.tenant
    if (currentMembership(server, tenantId, userId)) throw alreadyMember()
    joinTenant(server, { tenantId, userId, role, accessUntil })
    // They may have been a colleague until their access ended by itself.
    if (role === 'guest') leaveGroups(firm, userId)
    withdraw(firm, invitation.id)
    return tenantId
  })
}
