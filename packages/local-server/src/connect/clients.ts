/*
 * Lets administrators register outside apps, list them and switch them off. Input is checked while
 * the stored record is built, the change runs inside a logged action, and answers pass through
 * describe, which leaves out the addresses. A client is never deleted here, only marked with the
 * time it was disabled.
 */
import { randomUUID } from 'node:crypto'
import type { ConnectClient } from '@vandrel/shared/wire/connect'
import { issueSecret } from '../accessKeys/secrets'
import { everybody, firmTable } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { endApp } from './grants'

interface StoredClient extends ConnectClient {
  redirectUris: string[]
  website: string | null
  privacyUrl: string | null
}

const clients = firmTable<StoredClient>('appClients', {
  missing: 'Diese App gibt es nicht mehr.',
  visibleTo: everybody,
})

/** An app on a phone has an address scheme of its own; one of these would run or open something in the browser. */
const UNSAFE = ['javascript:', 'vbscript:', 'data:', 'blob:', 'file:']

function readReturnAddresses(input: Input): string[] {
  const addresses = input.texts('redirectUris', 20)
  // The order matters: new URL throws on text that can't be parsed, so canParse has to come first.
  const isUsable = (text: string) =>
    text.length <= 500 && URL.canParse(text) && !UNSAFE.includes(new URL(text).protocol)
  // every is true for an empty list, so having no address at all needs its own test.
  if (addresses.length === 0 || !addresses.every(isUsable))
    throw invalid('redirectUris', 'Eine Rückleit-Adresse ist ungültig.')
  return addresses
}

function readPage(input: Input, name: string): string | null {
  const text = input.optionalText(name)
  if (text && !/^https?:\/\/./.test(text)) throw invalid(name, 'Eine Adresse beginnt mit https://.')
  return text
}

const describe = ({ id, clientId, name, verified, disabledAt }: StoredClient): ConnectClient => ({
  id,
  clientId,
  name,
  verified,
  disabledAt,
})

export function clientRoutes(api: Api) {
  api.get('/connect/clients', requireAdmin, (c) =>
    c.json({ items: clients(c.var.session).list().reverse().map(describe) }),
  )
  api.post('/connect/clients', requireAdmin, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const id = randomUUID()
    // The record is complete before the logged action begins, so a refused address leaves no
    // client behind. The clientId takes 13 characters of the id: eight hex digits, a hyphen and
    // four more.
    const app: StoredClient = {
      id,
      clientId: `app_${id.slice(0, 13)}`,
      name: input.text('name', { label: 'Der Name', max: 80 }),
      redirectUris: readReturnAddresses(input),
      website: readPage(input, 'website'),
      privacyUrl: readPage(input, 'privacyUrl'),
      verified: false,
      disabledAt: null,
    }
    const isConfidential = input.flag('confidential')
    // The secret belongs to the internal id, not to the clientId, and is issued after the client
    // is stored.
    const clientSecret = logged(session, `App „${app.name}“ angemeldet`, () => {
      clients(session).put(app)
      return isConfidential ? issueSecret(session, id).secret : ''
    })
    return c.json({ client: describe(app), clientSecret }, 201)
  })
  api.post('/connect/clients/:id/disable', requireAdmin, (c) => {
    const { session } = c.var
    const { id, name, disabledAt } = clients(session).require(c.req.param('id'))
    const app = logged(session, `App „${name}“ abgeschaltet`, () => {
      // Existing grants end along with the client. Disabling a second time keeps the first
      // disabledAt.
      endApp(session, id)
      return clients(session).patch(id, { disabledAt: disabledAt ?? new Date().toISOString() })
    })
    return c.json(describe(app))
  })
}
