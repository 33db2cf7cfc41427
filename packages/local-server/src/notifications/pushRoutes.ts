/*
 * Stores which devices a person wants push messages on and which kinds they want, and answers the
 * settings page with both. Preferences are kept per user and laid over FIRST_PREFS on reading.
 * Devices are kept under a hash of their address, which subscribing, registering and both ways of
 * signing off compute alike through idOf.
 */
import { createHash } from 'node:crypto'
import type { PushConfig, PushPrefs, PushPrefsChange } from '@vandrel/shared/wire/push'
import { serverTable, type Server } from '../core/server'
import type { Api } from '../core/subject'
import { readInput } from '../http/input'
import { invalid, notHere } from '../http/refusal'

/** A browser or phone that wants to be told; `id` is derived from its address. */
interface PushTarget {
  id: string
  userId: string
  kind: 'web' | 'phone'
  /** Endpoint of the browser's push service, or the phone's token. */
  address: string
  /**
   * Null for a phone, which registers with a token alone.
   */
  keys: { p256dh: string; auth: string } | null
  device: string
}

/** `id` is the user's. */
interface KeptPrefs {
  id: string
  /**
   * May be partial: prefsOf fills what is missing from FIRST_PREFS.
   */
  values: Partial<PushPrefs>
}

/** What a person can choose to be told of. */
const PUSH_TYPES = [
  { id: 'approval', label: 'Freigaben' },
  { id: 'task', label: 'Aufgaben' },
  { id: 'document', label: 'Neue Dokumente' },
  { id: 'deadline', label: 'Fristen' },
  { id: 'calendar', label: 'Termine' },
  { id: 'mention', label: 'Erwähnungen' },
  { id: 'message', label: 'Nachrichten im Team' },
]

const FIRST_PREFS: PushPrefs = {
  timeZone: 'Europe/Berlin',
  types: Object.fromEntries(PUSH_TYPES.map(({ id }) => [id, true])),
  quiet: { enabled: false, start: 22, end: 7 },
}

const pushTargets = serverTable<PushTarget>('pushTargets')
const pushPrefs = serverTable<KeptPrefs>('pushPrefs')

/**
 * Merges one level deep, so a change can name a single switch: { quiet: { enabled: true } } over
 * FIRST_PREFS keeps start 22 and end 7. Neither argument is altered.
 */
const withChange = (prefs: PushPrefs, { timeZone, types, quiet }: PushPrefsChange): PushPrefs => ({
  timeZone: timeZone ?? prefs.timeZone,
  types: { ...prefs.types, ...types },
  quiet: { ...prefs.quiet, ...quiet },
})

const prefsOf = (server: Server, userId: string) =>
  withChange(FIRST_PREFS, pushPrefs(server).get(userId)?.values ?? {})

/**
 * Only an explicit false turns a kind off; one that has no entry counts as wanted.
 */
export const wantsToHearOf = (server: Server, userId: string, type: 'mention' | 'message') =>
  prefsOf(server, userId).types[type] !== false

/**
 * Keeps who wants push messages. Sending them needs the push services of the browser makers, which a
 * server for one machine doesn't talk to, so it says that push is not available.
 */
export function pushRoutes(api: Api, server: Server) {
  // The same address gives the same id each time, so a device that registers again lands on its
  // old entry instead of a second one.
  const idOf = (address: string) => createHash('sha256').update(address).digest('base64url')

  api.get('/push', (c) => {
    const { id } = c.var.session.account
    return c.json({
      available: false,
      publicKey: server.secrets.push.publicKey,
      prefs: prefsOf(server, id),
      native: { fcm: false },
      devices: pushTargets(server)
        .where('userId', id)
        .map(({ kind, device }) => ({ kind, device })),
      types: PUSH_TYPES,
    } satisfies PushConfig)
  })

  api.put('/push/prefs', async (c) => {
    const { id } = c.var.session.account
    const { values: change } = await readInput(c)
    // Merged over what the person has now, and stored whole. From then on a changed default in
    // FIRST_PREFS no longer reaches them, except for keys that their stored values lack.
    const values = withChange(prefsOf(server, id), change)
    pushPrefs(server).put({ id, values })
    return c.json(values)
  })

  api.post('/push/test', () => {
    throw notHere('Der Server auf diesem Rechner verschickt keine Push-Nachrichten.')
  })

  api.post('/push/subscribe', async (c) => {
    const input = await readInput(c)
    const address = input.text('endpoint', { max: 2000 })
    if (!address.startsWith('https://')) throw invalid('endpoint', 'Diese Push-Adresse ist ungültig.')
    // Object() turns a missing or null keys into an empty object, so that destructuring doesn't
    // throw and both fall back to an empty string.
    const { p256dh = '', auth = '' } = Object(input.values.keys) as Record<string, string>
    const device = input.optionalText('userAgent') ?? ''
    const userId = c.var.session.account.id
    // The id comes from the address alone, not from the user: when somebody else subscribes in the
    // same browser, the entry passes to them.
    pushTargets(server).put({
      id: idOf(address),
      userId,
      kind: 'web',
      address,
      keys: { p256dh, auth },
      device,
    })
    return c.json({ ok: true })
  })

  api.post('/push/native/register', async (c) => {
    const input = await readInput(c)
    const address = input.text('token', { max: 4000 })
    const device = input.optionalText('device') ?? ''
    const userId = c.var.session.account.id
    pushTargets(server).put({ id: idOf(address), userId, kind: 'phone', address, keys: null, device })
    return c.json({ ok: true })
  })

  // Removes the entry only if it belongs to the caller. An unknown address, or one that has passed
  // to another user, is left alone, and the routes answer ok all the same.
  const forget = (userId: string, address: string) => {
    const target = pushTargets(server).get(idOf(address))
    if (target?.userId === userId) pushTargets(server).remove(target.id)
  }
  api.post('/push/unsubscribe', async (c) => {
    forget(c.var.session.account.id, (await readInput(c)).text('endpoint', { max: 2000 }))
    return c.json({ ok: true })
  })
  api.post('/push/native/unregister', async (c) => {
    forget(c.var.session.account.id, (await readInput(c)).text('token', { max: 4000 }))
    return c.json({ ok: true })
  })
}
