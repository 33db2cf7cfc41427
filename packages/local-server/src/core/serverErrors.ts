/*
 * Groups a running server's errors in memory by name, message and route, so a repeat raises a
 * count instead of adding an entry.
 */
import { createHash } from 'node:crypto'
import type { ServerErrorGroup } from '@vandrel/shared/wire/operator'
import { perServer, type Server } from './server'

/** What went wrong since the server started: equal errors count as one. */
export const serverErrors = perServer(() => new Map<string, ServerErrorGroup>())

export function noteServerError(server: Server, error: Error, route: string) {
  const key = createHash('sha256').update(`${error.name} ${error.message} ${route}`).digest('hex')
  const fingerprint = key.slice(0, 16)
  // The old count is read before `set` replaces the group: none gives 1, then 2.
  serverErrors(server).set(fingerprint, {
    fingerprint,
    count: (serverErrors(server).get(fingerprint)?.count ?? 0) + 1,
    message: error.message || error.name,
    source: 'server',
    route,
    lastSeen: new Date().toISOString(),
    resolved: false,
  })
}
