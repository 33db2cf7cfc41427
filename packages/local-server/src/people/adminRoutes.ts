import { Hono } from 'hono'
import { currentMembership, findByLogin, type Account, type Membership } from '../accounts/accounts'
import { requireAdmin, type Session, type SignedIn } from '../accounts/session'
import { readInput } from '../http/input'
import { forbidden, invalid, notFound, Refusal } from '../http/refusal'
import type { Server } from '../server'
import { asciiWords } from './asciiWords'
import { makeStartCode, newAccount } from './newAccount'
import { joinSpace } from './spaceRoutes'

/** Accounts that administrators make for colleagues without an e-mail address. */
export function adminRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()
  routes.use(requireAdmin)

  routes.get('/people', (c) => {
    const { session } = c.var
    return c.json({
      items: peopleOf(server, session.tenant.id).map((person) => describePerson(person, session)),
      canCreateAdmins: session.role === 'owner',
    })
  })

  routes.get('/login-name', (c) =>
    c.json({ loginName: freeLoginName(server, c.var.session.tenant.slug, c.req.query('name') ?? '') }),
  )

  routes.post('/accounts', async (c) => {
    const input = await readInput(c)
    const { session } = c.var
    const role = input.oneOf('role', ['admin', 'member', 'guest'], 'member')
    if (role === 'admin' && session.role !== 'owner') {
      throw forbidden('Administratoren kann nur die Inhaberin oder der Inhaber anlegen.')
    }
    const name = input.text('name', { label: 'Der Name', max: 120 })
    const loginName = input.text('loginName', { label: 'Der Anmeldename', max: 40 }).toLowerCase()
    if (!/^[a-z][a-z0-9_-]*(\.[a-z0-9_-]+){1,2}$/.test(loginName)) {
      throw invalid('loginName', 'Der Anmeldename hat die Form firma.vorname.nachname.')
    }
    const accessUntil = input.date('accessUntil')
    const startCode = await makeStartCode()
    const person = records.together(() => {
      if (findByLogin(server, loginName)) {
        throw new Refusal(
          409,
          'login_name_taken',
          'Diesen Anmeldenamen gibt es schon. Bitte nimm einen anderen.',
        )
      }
      const account = records.put(
        'accounts',
        newAccount({ name, loginName, homeTenantId: session.tenant.id, startCode: startCode.stored }),
      )
      joinSpace(records, session.tenant, account, role, accessUntil)
      return { account, membership: currentMembership(server, session.tenant.id, account.id)! }
    })
    return c.json({ person: describePerson(person, session), startCode: startCode.shown }, 201)
  })

  routes.post('/accounts/:id/start-code', async (c) => {
    const { session } = c.var
    const { account, membership } = managedPerson(session, c.req.param('id'))
    const startCode = await makeStartCode()
    const changed = records.patch('accounts', account.id, {
      startCode: startCode.stored,
      passwordHash: null,
      sessionEpoch: account.sessionEpoch + 1,
    })!
    return c.json({
      person: describePerson({ account: changed, membership }, session),
      startCode: startCode.shown,
    })
  })

  routes.post('/accounts/:id/deactivate', (c) => {
    const { account, membership } = managedPerson(c.var.session, c.req.param('id'))
    records.together(() => {
      records.remove('memberships', membership.id)
      records.patch('accounts', account.id, { startCode: null, sessionEpoch: account.sessionEpoch + 1 })
    })
    return c.body(null, 204)
  })

  /** A colleague whose account the caller may change: never the own one, never an owner's. */
  function managedPerson({ account: me, tenant, role }: Session, userId: string) {
    const membership = records.get('memberships', `${tenant.id}:${userId}`)
    const account = records.get('accounts', userId)
    if (!membership || !account || account.homeTenantId !== tenant.id) throw notFound()
    const protectedRole = membership.role === 'owner' || (membership.role === 'admin' && role !== 'owner')
    if (account.id === me.id || protectedRole) throw forbidden()
    return { account, membership }
  }

  return routes
}

interface Person {
  account: Account
  membership: Membership
}

export function peopleOf({ records }: Server, tenantId: string): Person[] {
  return records
    .list('memberships', (one) => one.tenantId === tenantId)
    .flatMap((membership) => {
      const account = records.get('accounts', membership.userId)
      return account ? [{ account, membership }] : []
    })
}

function describePerson({ account, membership }: Person, session: Session) {
  return {
    userId: account.id,
    name: account.name,
    role: membership.role,
    loginName: account.loginName,
    email: account.email,
    hasEmail: account.email !== null,
    isMe: account.id === session.account.id,
    lastSeenAt: account.lastSeenAt,
    startCodeExpiresAt: account.startCode?.expiresAt ?? null,
    accessUntil: membership.accessUntil,
  }
}

/** Firm, first and last name, with a number when somebody has that name already. */
function freeLoginName(server: Server, firm: string, name: string): string {
  const words = asciiWords(name)
  const person = words.length > 1 ? [words[0], words.at(-1)] : [words[0] ?? 'person']
  const wanted = [
    asciiWords(firm.replace(/-[0-9a-f]{6}$/, ''))
      .join('')
      .slice(0, 20),
    ...person,
  ].join('.')
  let free = wanted.slice(0, 40)
  for (let number = 2; findByLogin(server, free); number += 1) {
    free = `${wanted.slice(0, 40 - String(number).length)}${number}`
  }
  return free
}
