/*
 * Lets administrators list the firm's people, create accounts that sign in with a login name,
 * renew start codes and remove colleagues. Creating an account and suggesting a name share the
 * test for a former worker, whose old login name counts as free and leads back to the old account.
 * Each start code has two forms: `stored` goes into the account, and `shown` goes out once in the
 * answer. Changes to accounts run inside logged, after the checks on the input.
 */
import { normalizeSearchText } from '@vandrel/shared'
import type { AdminPerson, NewStartCode } from '@vandrel/shared/wire/accounts'
import { asciiWords } from '../accounts/asciiWords'
import { makeStartCode, newAccount } from '../accounts/newAccount'
import { findByLogin } from '../accounts/tokens'
import type { Server } from '../core/server'
import type { Session } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { accounts, joinTenant, memberships, type Account } from '../core/tenants'
import { readInput } from '../http/input'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { readAccessEnd } from './accessEnds'
import { colleaguesOf, managedAccount, type Colleague } from './colleagues'
import { removeColleague } from './removeColleague'

/** Accounts that administrators make for colleagues without an e-mail address. */
export function adminRoutes(api: Api, server: Server) {
  api.get('/admin/people', requireAdmin, (c) => {
    const { session } = c.var
    return c.json({
      items: colleaguesOf(session).map((person) => describePerson(person, session)),
      canCreateAdmins: true, // whoever gets here may also invite and promote them
    })
  })

  // Only a suggestion, nothing is reserved: the name may be gone by the time the account is
  // created, so that route looks it up again.
  api.get('/admin/login-name', requireAdmin, (c) =>
    c.json({ loginName: freeLoginName(c.var.session, c.req.query('name') ?? '') }),
  )

  api.post('/admin/accounts', requireAdmin, async (c) => {
    const input = await readInput(c)
    const { session } = c.var
    const role = input.oneOf('role', ['admin', 'member', 'guest'], 'member')
    const name = input.text('name', { label: 'Der Name', max: 120 })
    const loginName = input.text('loginName', { label: 'Der Anmeldename', max: 40 }).toLowerCase()
    // Two or three parts joined by dots, the first beginning with a letter. Two have to be
    // allowed, because freeLoginName makes only two for a name of one word.
    if (!/^[a-z][a-z0-9_-]*(\.[a-z0-9_-]+){1,2}$/.test(loginName)) {
      throw invalid('loginName', 'Der Anmeldename hat die Form firma.vorname.nachname.')
    }
    const accessUntil = readAccessEnd(input, 'accessUntil')
    // Awaited up here because the callback of logged is synchronous.
    const startCode = await makeStartCode()
    const person = logged(session, `Konto für ${name} angelegt`, () => {
      // Looked up inside the logged step, right before writing, with no await in between during
      // which another request could take the name.
      const known = findByLogin(server, loginName)
      const isBack = known && isFormerWorker(session, known, name)
      if (known && !isBack) {
        throw new Refusal(
          409,
          'login_name_taken',
          'Diesen Anmeldenamen gibt es schon. Bitte nimm einen anderen.',
          { suggestion: freeLoginName(session, name) },
        )
      }
      // A returning person keeps the account and its id, so whatever refers to that id is theirs
      // again. The old password stops working through `renewed`.
      const account = isBack
        ? accounts(server).patch(known.id, renewed(known, startCode.stored))
        : accounts(server).put(
            newAccount({ name, loginName, homeTenantId: session.tenant.id, startCode: startCode.stored }),
          )
      // A former worker has no membership left by definition, so joining doesn't meet an older
      // one, whichever branch was taken.
      const membership = joinTenant(server, {
        tenantId: session.tenant.id,
        userId: account.id,
        role,
        accessUntil,
      })
      return { account, membership }
    })
    return c.json(
      { person: describePerson(person, session), startCode: startCode.shown } satisfies NewStartCode,
      201,
    )
  })

  api.post('/admin/accounts/:id/start-code', requireAdmin, async (c) => {
    const { session } = c.var
    // Throws for accounts that were made in another firm, before any code is created.
    const { account, membership } = managedAccount(session, c.req.param('id'))
    if (account.email) throw forbidden(`${account.name} meldet sich mit der E-Mail-Adresse an.`)
    const startCode = await makeStartCode()
    // Whoever holds the code becomes the person, in every space that the person has.
    if (memberships(server).where('userId', account.id).length > 1) {
      // The membership in this firm is one of those counted, so a second one is enough to refuse.
      const message = `${account.name} hat noch einen eigenen Bereich. Ein neuer Startcode würde auch den öffnen.`
      throw new Refusal(409, 'has_other_spaces', message)
    }
    const changed = logged(session, `Neuer Startcode für ${account.name}`, () =>
      accounts(server).patch(account.id, renewed(account, startCode.stored)),
    )
    // Built from the patched account, since the one read earlier would still show the expiry of
    // the previous code.
    return c.json({
      person: describePerson({ account: changed, membership }, session),
      startCode: startCode.shown,
    } satisfies NewStartCode)
  })

  api.post('/admin/accounts/:id/deactivate', requireAdmin, (c) => {
    removeColleague(c.var.session, c.req.param('id'))
    return c.body(null, 204)
  })
}

/** Only the start code opens the account from now on. */
const renewed = ({ sessionEpoch }: Account, startCode: Account['startCode']) => ({
  startCode,
  passwordHash: null,
  sessionEpoch: sessionEpoch + 1,
})

/** Back with the firm, they find their notes and leave again. A space of their own would be opened by the code, too. */
const isFormerWorker = (
  { server, tenant }: Session,
  { id, email, homeTenantId, ...known }: Account,
  name: string,
) =>
  !email &&
  homeTenantId === tenant.id &&
  normalizeSearchText(known.name) === normalizeSearchText(name) &&
  memberships(server).where('userId', id).length === 0

/**
 * The start code itself never goes into the description, only the time when it runs out, and that
 * only while it lies ahead. An expired code looks the same as none.
 */
function describePerson({ account, membership }: Colleague, session: Session): AdminPerson {
  const { expiresAt = null } = account.startCode ?? {}
  return {
    userId: account.id,
    name: account.name,
    role: membership.role,
    loginName: account.loginName,
    email: account.email,
    hasEmail: account.email !== null,
    isMe: account.id === session.account.id,
    lastSeenAt: account.lastSeenAt,
    startCodeExpiresAt: expiresAt && Date.parse(expiresAt) > Date.now() ? expiresAt : null,
    accessUntil: membership.accessUntil,
  }
}

/** Firm, first and last name, with a number when somebody else has that name already. */
function freeLoginName(session: Session, name: string): string {
  const { server, tenant } = session
  // A former worker's login name counts as free under the same name. So the suggestion can be
  // their old one, with which creating the account brings them back.
  const isTaken = (loginName: string) => {
    const known = findByLogin(server, loginName)
    return known && !isFormerWorker(session, known, name)
  }
  const words = asciiWords(name)
  // Of three words, the first and the last are used. A single word stands alone, and without any
  // the name is "person".
  const person = words.length > 1 ? [words[0], words.at(-1)] : [words[0] ?? 'person']
  // The slug loses a final hyphen with six hex digits. The firm takes at most 20 characters, which
  // leaves room for the person within 40.
  const wanted = [
    asciiWords(tenant.slug.replace(/-[0-9a-f]{6}$/, ''))
      .join('')
      .slice(0, 20),
    ...person,
  ].join('.')
  // Cutting at 40, the limit of the create route, can leave a dot or hyphen at the end, which is
  // removed.
  let free = wanted.slice(0, 40).replace(/[._-]+$/, '')
  for (let number = 2; isTaken(free); number += 1) {
    // Each try starts again from `wanted`, so numbers replace each other instead of piling up.
    // Room is made for the digits first: a longer name keeps 39 characters before "2" and 38
    // before "10", so the result never exceeds 40.
    free = `${wanted.slice(0, 40 - String(number).length)}${number}`
  }
  return free
}
