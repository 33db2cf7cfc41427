/*
 * Creates an account together with its first space, a firm or a private one, and makes the person
 * its owner. Input is checked and the password hashed first; the records are then written in one
 * synchronous step. Signing up starts no session.
 */
import { Hono } from 'hono'
import { findByLogin } from '../accounts/accounts'
import { hashPassword } from '../accounts/passwords'
import { checkedPassword } from '../accounts/signInRoutes'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import type { Server } from '../server'
import { asciiWords } from './asciiWords'
import { newAccount } from './newAccount'
import { addTenant, joinSpace, newTenant } from './spaceRoutes'

/** Opens a new firm or a private space. */
export function signUpRoutes(server: Server) {
  const { records } = server
  const routes = new Hono()

  routes.get('/signup', (c) => c.json({ open: true }))

  routes.post('/signup', async (c) => {
    const input = await readInput(c)
    if (input.optionalText('website')) throw invalid('website', 'Die Anmeldung wurde nicht angenommen.')
    // Compared strictly, so neither 1 nor the text 'true' counts as consent.
    if (input.values.acceptTerms !== true) {
      throw invalid('acceptTerms', 'Bitte stimme den Nutzungsbedingungen zu.')
    }
    const kind = input.oneOf('kind', ['privat', 'firma'], 'firma')
    const name = input.text('name', { label: 'Der Name', max: 120 })
    const email = input.text('email', { label: 'Die E-Mail-Adresse', max: 200 }).toLowerCase()
    if (!/^\S+@\S+\.\S+$/.test(email)) throw invalid('email', 'Bitte gib eine gültige E-Mail an.')
    const passwordHash = await hashPassword(checkedPassword(input.secret('password')))
    const space =
      kind === 'privat'
        ? newTenant('personal', 'Privat', '')
        : newTenant('company', input.text('company', { label: 'Der Name der Firma', max: 120 }), '')

    records.together(() => {
      // Checked in the same step as the writes, because another sign-up with this address may have
      // finished while the hash was awaited.
      if (findByLogin(server, email)) {
        throw new Refusal(
          409,
          'email_taken',
          'Mit dieser E-Mail gibt es schon ein Konto. Melde Dich einfach an.',
        )
      }
      // The slug needs the id, which newTenant has already drawn, so it is filled in here.
      const tenant = addTenant(records, { ...space, slug: slugFor(space.name, space.id) })
      const account = records.put(
        'accounts',
        newAccount({ name, email, passwordHash, homeTenantId: tenant.id }),
      )
      joinSpace(records, tenant, account, 'owner')
    })
    return c.json({ ok: true }, 201)
  })

  return routes
}

/**
 * The words 'muster' and 'bau' with an id starting 3f2a9c1e give muster-bau-3f2a9c. Without any
 * words, the six characters of the id stand alone.
 */
const slugFor = (name: string, id: string) => [...asciiWords(name), id.slice(0, 6)].join('-')
