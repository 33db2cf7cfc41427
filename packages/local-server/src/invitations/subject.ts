/*
 * Serves invitations over HTTP. Whoever holds a link can preview and accept it without a session,
 * while listing, creating and deleting need an admin. Accepting splits on whether the address
 * already has an account: a newcomer gets account, membership and session in one request, whereas
 * a known person must first give the right password and is then handed on together with the token.
 * The lasting rules, such as replacement and expiry, are kept by the functions imported from the
 * invitations module.
 */
import type { InvitationPreview, InviteResult } from '@vandrel/shared/wire/people'
import { memberRoleLabel, validateEmail } from '@vandrel/shared'
import { afterPassword } from '../accounts/afterPassword'
import { newAccount } from '../accounts/newAccount'
import { hashPassword, passwordMatches } from '../accounts/passwords'
import { checkedPassword } from '../accounts/signInRoutes'
import { findByLogin, startSession } from '../accounts/tokens'
import { together, type Session } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { accounts } from '../core/tenants'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { keepMail } from '../mail/outbox'
import { readAccessEnd } from '../people/accessEnds'
import { log } from '../protection/auditChain'
import {
  acceptInvitation,
  describeInvitation,
  findInvitation,
  invitations,
  invite,
  openInvitations,
  withdraw,
} from './invitations'

export default {
  openRoutes(api, server) {
    api.get('/auth/invites/:token', (c) => {
      const { firm, invitation, invitedBy } = findInvitation(server, c.req.param('token'))
      const { email, role } = invitation
      // A link without an address shows an empty email and accountExists as false, since there is
      // nobody to look up yet.
      return c.json({
        invitedBy,
        role,
        tenantName: firm.tenant.name,
        email: email ?? '',
        accountExists: email !== null && findByLogin(server, email) !== undefined,
      } satisfies InvitationPreview)
    })

    api.post('/auth/invites/:token/accept', async (c) => {
      const token = c.req.param('token')
      const input = await readInput(c)
      // An address stored with the invitation wins over whatever is sent along. Only a link
      // without one takes it from the input.
      const email = findInvitation(server, token).invitation.email ?? readEmail(input)
      const password = input.secret('password')
      const known = findByLogin(server, email)
      if (!known) {
        const name = input.text('name', { label: 'Der Name', max: 120 })
        // Hashing is awaited, so it has to happen before the synchronous block below. Other
        // requests may run in the meantime, which is why that block tests everything again.
        const passwordHash = await hashPassword(checkedPassword(password))
        const newcomer = server.store.together(() => {
          const { firm } = findInvitation(server, token) // it may have ended while the hash was made
          // Somebody may have registered this address during the hashing. The next try finds that
          // account and takes the password branch instead.
          if (findByLogin(server, email))
            throw new Refusal(409, 'email_taken', 'Bitte versuche es noch einmal.')
          const account = newAccount({ name, email, passwordHash, homeTenantId: firm.tenant.id })
          // Needs nothing but the account's id, so the membership can be made before the account
          // itself is stored.
          acceptInvitation(server, token, account)
          return accounts(server).put(account)
        })
        return c.json(await startSession(server, newcomer))
      }

      // The key is made of the address and not of the token, so several links to one address share
      // it.
      const key = `login:${email}`
      server.throttle.begin(key)
      if (!(await passwordMatches(password, known.passwordHash))) {
        const message = 'Mit dieser E-Mail gibt es schon ein Konto, und das Passwort passt nicht dazu.'
        throw new Refusal(403, 'wrong_password', message)
      }
      // Reached only with the right password; a wrong one throws before this and leaves the begun
      // try as it is.
      server.throttle.succeeded(key)
      // The membership is not made here: the token travels on, so that the invitation can still be
      // taken up after the password step.
      return c.json(await afterPassword(server, c, known, token))
    })
  },

  routes(api) {
    api.get('/invites', requireAdmin, (c) =>
      c.json({ items: openInvitations(c.var.session).map(describeInvitation) }),
    )

    api.post('/invites', requireAdmin, async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const role = input.oneOf('role', ['owner', 'admin', 'member', 'guest'], 'member')
      // Passing requireAdmin is not enough for this role: only an owner can invite another one.
      if (role === 'owner' && session.role !== 'owner') {
        throw forbidden('Inhaber kann nur die Inhaberin oder der Inhaber einladen.')
      }
      // A missing email and an explicit null mean the same, a link for whoever holds it. Anything
      // else has to pass readEmail.
      const email = input.has('email') && input.values.email !== null ? readEmail(input) : null
      const accessUntil = readAccessEnd(input, 'accessUntil')
      // Else a firm could end up without an owner.
      if (role === 'owner' && accessUntil) {
        throw invalid('accessUntil', 'Der Zugang von Inhabern kann nicht befristet werden.')
      }
      const { invitation, token } = together(session, () => {
        if (email && input.has('sendMail') && input.flag('sendMail')) keepInvitationMail(session, email)
        log(session, `${email ?? 'Jemanden'} als ${memberRoleLabel(role)} eingeladen`)
        return invite(session, { email, role, accessUntil })
      })
      const result = { invite: describeInvitation(invitation), path: `/einladung/${token}`, mailed: false }
      return c.json(result satisfies InviteResult, 201)
    })

    api.delete('/invites/:id', requireAdmin, (c) => {
      // The id is resolved for this session first, so withdraw only gets one that the table has
      // found.
      withdraw(c.var.session, invitations(c.var.session).require(c.req.param('id')).id)
      return c.body(null, 204)
    })
  },

  addDemo({ owner }) {
    const email = 'tim.lorenz@tischlerei-kessler.example'
    invite(owner, { email, role: 'member', accessUntil: null })
    keepInvitationMail(owner, email)
  },
} satisfies Subject

function keepInvitationMail(session: Session, to: string) {
  const subject = `${session.account.name} lädt Dich zu „${session.tenant.name}“ ein`
  keepMail(session, { kind: 'invite', to, subject })
}

function readEmail(input: Input): string {
  const email = input.text('email', { label: 'Die E-Mail-Adresse', max: 200 }).toLowerCase()
  const problem = validateEmail(email)
  if (problem) throw invalid('email', problem)
  return email
}
