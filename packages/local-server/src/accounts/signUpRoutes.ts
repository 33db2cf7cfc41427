/*
 * Creates a space with its owner, either for a new account or for an existing one that belongs to
 * no firm any more and proves itself with its password. Whatever has to be awaited (password
 * check, hashing, packs, subjects) happens first. Then one block without any await checks the
 * address again and writes tenant, account, membership, pack and samples. The answer carries no
 * token, so the person signs in separately afterwards.
 */
import { PACK_IDS } from '@vandrel/shared'
import type { Server } from '../core/server'
import type { Session } from '../core/session'
import { loadSubjects, type OpenApi } from '../core/subject'
import { accounts, joinTenant, membershipsOf } from '../core/tenants'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { applyPack } from '../packs/applyPack'
import { loadPacks } from '../packs/packs'
import { newTenant, openTenant } from '../spaces/newTenant'
import { asciiWords } from './asciiWords'
import { newAccount } from './newAccount'
import { hashPassword, passwordMatches } from './passwords'
import { addSampleWork } from './sampleWork'
import { checkedPassword } from './signInRoutes'
import { findByLogin } from './tokens'

/** Opens a new firm or a private space. */
export function signUpRoutes(api: OpenApi, server: Server) {
  api.get('/auth/signup', (c) => c.json({ open: true }))

  api.post('/auth/signup', async (c) => {
    const input = await readInput(c)
    if (input.optionalText('website')) throw invalid('website', 'Die Anmeldung wurde nicht angenommen.')
    if (input.values.acceptTerms !== true) {
      throw invalid('acceptTerms', 'Bitte stimme den Nutzungsbedingungen zu.')
    }
    const kind = input.oneOf('kind', ['privat', 'firma'], 'firma')
    const name = input.text('name', { label: 'Der Name', max: 120 })
    // Stored in lower case because `findByLogin` lower-cases what was typed and then compares
    // exactly.
    const email = input.text('email', { label: 'Die E-Mail-Adresse', max: 200 }).toLowerCase()
    if (!/^\S+@\S+\.\S+$/.test(email)) throw invalid('email', 'Bitte gib eine gültige E-Mail an.')
    const password = checkedPassword(input.secret('password'))
    // Null means either that there is no such account or that it still has a membership. The block
    // below tells the two apart and refuses the second with 409.
    const homeless = await provenWithoutSpace(server, email, password)
    // An account that is taken up again keeps the password it has just proved.
    const passwordHash = homeless ? null : await hashPassword(password)
    const space =
      kind === 'privat'
        ? newTenant('personal', 'Privat', '')
        : newTenant('company', input.text('company', { label: 'Der Name der Firma', max: 120 }), '')

    // A private space gets the pack "privat" whatever the request names; a firm gets one only if
    // it asks for it.
    const packId = kind === 'privat' ? 'privat' : input.has('pack') ? input.oneOf('pack', PACK_IDS) : null
    const pack = packId && (await loadPacks())[packId]
    const wantsSamples = kind === 'firma' && input.values.sampleData === true

    const subjects = await loadSubjects()
    server.store.together(() => {
      // Looked up again because other requests may have run during the awaits above. When two
      // sign-ups with the same new address both get this far, the second finds the account of the
      // first and is refused.
      const known = findByLogin(server, email)
      if (known && (!homeless || membershipsOf(server, known.id).length > 0)) {
        throw new Refusal(
          409,
          'email_taken',
          'Mit dieser E-Mail gibt es schon ein Konto. Melde Dich einfach an.',
        )
      }
      const tenant = openTenant(server, { ...space, slug: slugFor(space.name, space.id) }, subjects.values())
      // Only the home tenant of an existing account changes; the name typed into the form is not
      // taken over.
      const account = homeless
        ? accounts(server).patch(homeless.id, { homeTenantId: tenant.id })
        : accounts(server).put(newAccount({ name, email, passwordHash, homeTenantId: tenant.id }))
      joinTenant(server, { tenantId: tenant.id, userId: account.id, role: 'owner', accessUntil: null })
      // Nobody is signed in yet, so the session that the pack and the samples are written through
      // is put together by hand.
      const session: Session = { server, tenant, account, role: 'owner' }
      if (pack) applyPack(session, pack)
      if (wantsSamples) addSampleWork(session)
    })
    return c.json({ ok: true }, 201)
  })
}

/** Whoever has left their last firm still has an account: with its password, it opens a space of their own. */
async function provenWithoutSpace(server: Server, email: string, password: string) {
  const account = findByLogin(server, email)
  if (!account || membershipsOf(server, account.id).length > 0) return null
  // The same key as at login, so wrong passwords tried here and there count together.
  const key = `login:${email}`
  server.throttle.begin(key)
  if (!(await passwordMatches(password, account.passwordHash))) {
    const message = 'Mit dieser E-Mail gibt es schon ein Konto. Nimm bitte sein Passwort.'
    throw new Refusal(403, 'wrong_password', message)
  }
  server.throttle.succeeded(key)
  return account
}

/**
 * The first six characters of the id keep two firms of the same name apart: an id that starts with
 * 3f9a1c77 adds "3f9a1c".
 */
const slugFor = (name: string, id: string) => [...asciiWords(name), id.slice(0, 6)].join('-')
