/*
 * Lets a person in by password, by a start code that leads to choosing a first password, or by a
 * second-factor code, and swaps a recent token for a new one. The first-password and second-factor
 * routes read a ticket that names the account, look that account up again, and spend the ticket
 * only once the new password or the code has been accepted. Every refused login gives the same
 * message, whether or not the account exists. Sign-up shares the password rule kept here.
 */
import type { FirstPasswordChallenge } from '@vandrel/shared/wire/session'
import type { Server } from '../core/server'
import type { OpenApi } from '../core/subject'
import { accounts, type Account } from '../core/tenants'
import { readInput } from '../http/input'
import { forbidden, invalid, Refusal, sessionOver } from '../http/refusal'
import { afterPassword, enter, mayUseCode } from './afterPassword'
import { hashPassword, passwordMatches } from './passwords'
import { secondFactorMatches } from './secondFactor'
import { findByLogin, issueToken, readSession } from './tokens'

const FIRST_PASSWORD_MS = 30 * 60_000
/** A token that ran out this recently still gets a new one: the device was asleep, not gone. */
const REFRESH_GRACE_MS = 30 * 24 * 3_600_000

/** The ways in that need no token yet. */
export function signInRoutes(api: OpenApi, server: Server) {
  const { throttle, tickets } = server

  api.post('/auth/login', async (c) => {
    const input = await readInput(c)
    const login = input.text('email', { label: 'Der Benutzername' })
    const password = input.secret('password')
    // Lower-cased so that "Anna" and "anna" count as one login. Sign-up builds the same key when
    // it checks the password of an existing account.
    const key = `login:${login.toLowerCase()}`
    throttle.begin(key)

    const account = findByLogin(server, login)
    // An unknown login goes through the same call with null for its hash. The `account!` below
    // relies on null never matching.
    if (await passwordMatches(password, account?.passwordHash ?? null)) {
      throttle.succeeded(key)
      return c.json(await afterPassword(server, c, account!))
    }
    // The start code is typed into the password field, so it is tried only after the password has
    // failed.
    if (account?.startCode && (await startCodeMatches(account, password))) {
      throttle.succeeded(key)
      return c.json({
        mustSetPassword: true,
        // It ends with this very code: whoever had one that was replaced must not choose the password.
        ticket: tickets.issue(
          { u: account.id, k: 'first-password', for: account.startCode.expiresAt },
          FIRST_PASSWORD_MS,
        ),
        firstName: account.name.split(/\s+/)[0] ?? '',
        loginName: account.loginName ?? account.email ?? '',
      } satisfies FirstPasswordChallenge)
    }
    throw new Refusal(401, undefined, 'E-Mail oder Passwort stimmt nicht.')
  })

  api.post('/auth/login/password', async (c) => {
    const input = await readInput(c)
    const ticket = tickets.read(input.text('ticket', { max: 2000 }), 'first-password')
    const account = ticket && accounts(server).get(ticket.u)
    // Choosing a password sets `startCode` to null, so a second ticket for the same code ends here
    // as well.
    if (!account?.startCode || account.startCode.expiresAt !== ticket?.for) throw ticketOver()
    // Checked and hashed before the ticket is spent: a password that is too short leaves the
    // ticket usable for another try.
    const passwordHash = await hashPassword(checkedPassword(input.secret('password')))
    tickets.spend(ticket)
    const changed = accounts(server).patch(account.id, { passwordHash, startCode: null })
    return c.json(await afterPassword(server, c, changed))
  })

  api.post('/auth/login/2fa', async (c) => {
    const input = await readInput(c)
    const code = input.text('code', { label: 'Der Code', max: 40 })
    const ticketText = input.text('ticket', { max: 2000 })
    // Has to come before `read`: a request sent again because its answer got lost brings a ticket
    // that is already spent. `spend` below is handed the code and the answer for this case.
    const lost = tickets.answerAgain(ticketText, 'second-step', code)
    if (lost) return c.json(lost)
    const ticket = tickets.read(ticketText, 'second-step')
    const account = ticket && accounts(server).get(ticket.u)
    if (!ticket || !account?.totpSecret) throw ticketOver()
    if (!mayUseCode(server, account)) {
      throw forbidden('Deine Firma verlangt, dass Du die Anmeldung am Handy bestätigst.')
    }

    // Counted per account, not per ticket, so a fresh ticket doesn't bring a fresh set of tries.
    const key = `code:${account.id}`
    throttle.begin(key)
    if (!secondFactorMatches(server, account, code)) {
      throw new Refusal(401, 'wrong_code', 'Der Code stimmt nicht. Bitte nimm den neuesten aus Deiner App.')
    }
    throttle.succeeded(key)
    const answer = await enter(server, account, ticket.for)
    // Comes after `enter`, so if that throws, the ticket has not been used up.
    tickets.spend(ticket, { proof: code, answer })
    return c.json(answer)
  })

  api.post('/auth/refresh', async (c) => {
    // With the grace, a token that ran out 29 days ago is renewed and one that ran out 31 days ago
    // is not.
    const session = await readSession(server, c.req.header('Authorization'), REFRESH_GRACE_MS)
    if (!session) throw sessionOver()
    return c.json({ token: await issueToken(session) })
  })
}

export function checkedPassword(password: string): string {
  if (password.length < 10) throw invalid('password', 'Das Passwort braucht mindestens 10 Zeichen.')
  return password
}

export const ticketOver = () =>
  new Refusal(401, 'ticket_over', 'Die Anmeldung hat zu lange gedauert. Bitte melde Dich noch einmal an.')

async function startCodeMatches({ startCode }: Account, typed: string): Promise<boolean> {
  // Compares times as text, which gives the right order only while `expiresAt` has the form that
  // `toISOString` writes.
  if (!startCode || startCode.expiresAt < new Date().toISOString()) return false
  // The stored hash must be that of the normalized code: "ab3-k 9" is compared as "AB3K9".
  return passwordMatches(normalizeStartCode(typed), startCode.hash)
}

/** Start codes are read from paper: case, blanks and hyphens don't matter. */
export const normalizeStartCode = (code: string) => code.toUpperCase().replace(/[\s-]/g, '')
