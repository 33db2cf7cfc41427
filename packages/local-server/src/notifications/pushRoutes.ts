import { createHash } from 'node:crypto'
import { Hono } from 'hono'
import type { SignedIn } from '../accounts/session'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import type { Server } from '../server'

/** A browser or phone that wants to be told; `id` is derived from its address. */
export interface PushTarget {
  id: string
  userId: string
  kind: 'web' | 'phone'
  /** Endpoint of the browser's push service, or the phone's token. */
  address: string
  keys: { p256dh: string; auth: string } | null
  device: string
}

export interface PushPrefs {
  id: string
  values: Record<string, unknown>
}

/**
 * Keeps who wants push messages. Sending them needs the push services of the browser makers, which a
 * server for one machine doesn't talk to, so it says that push is not available.
 */
export function pushRoutes({ records, secrets }: Server) {
  const routes = new Hono<SignedIn>()
  const idOf = (address: string) => createHash('sha256').update(address).digest('base64url')

  routes.get('/', (c) =>
    c.json({
      available: false,
      publicKey: secrets.push.publicKey,
      prefs: { timeZone: 'Europe/Berlin', ...records.get('pushPrefs', c.var.session.account.id)?.values },
      native: { fcm: false },
    }),
  )

  routes.put('/prefs', async (c) => {
    const { id } = c.var.session.account
    const { values } = await readInput(c)
    const merged = { ...records.get('pushPrefs', id)?.values, ...values }
    return c.json(records.put('pushPrefs', { id, values: merged }).values)
  })

  routes.post('/test', () => {
    throw new Refusal(503, 'push_unavailable', 'Push ist auf dem Server gerade nicht verfügbar.')
  })

  routes.post('/subscribe', async (c) => {
    const input = await readInput(c)
    const address = input.text('endpoint', { max: 2000 })
    if (!address.startsWith('https://')) throw invalid('endpoint', 'Diese Push-Adresse ist ungültig.')
    const { p256dh = '', auth = '' } = Object(input.values.keys) as Record<string, string>
    const device = input.optionalText('userAgent') ?? ''
    const userId = c.var.session.account.id
    records.put('pushTargets', {
      id: idOf(address),
      userId,
      kind: 'web',
      address,
      keys: { p256dh, auth },
      device,
    })
    return c.json({ ok: true })
  })

  routes.post('/native/register', async (c) => {
    const input = await readInput(c)
    const address = input.text('token', { max: 4000 })
    const device = input.optionalText('device') ?? ''
    const userId = c.var.session.account.id
    records.put('pushTargets', { id: idOf(address), userId, kind: 'phone', address, keys: null, device })
    return c.json({ ok: true })
  })

  const forget = (userId: string, address: string) => {
    const target = records.get('pushTargets', idOf(address))
    if (target?.userId === userId) records.remove('pushTargets', target.id)
  }
  routes.post('/unsubscribe', async (c) => {
    forget(c.var.session.account.id, (await readInput(c)).text('endpoint', { max: 2000 }))
    return c.json({ ok: true })
  })
  routes.post('/native/unregister', async (c) => {
    forget(c.var.session.account.id, (await readInput(c)).text('token', { max: 4000 }))
    return c.json({ ok: true })
  })

  return routes
}
