import { inBackground } from './background'
import type { Server } from './server'
import { firmOf, type Firm } from './session'
import { tenants } from './tenants'

/** Does what has come due in each firm: now, and then once a minute until the server stops. */
export function everyMinute(server: Server, work: (firm: Firm) => void) {
  const inEveryFirm = () =>
    tenants(server)
      .list()
      .forEach(({ id }) => void inBackground(server, 'Jede Minute', () => work(firmOf(server, id))))
  const timer = setInterval(inEveryFirm, 60_000).unref()
  server.stopped.addEventListener('abort', () => clearInterval(timer), { once: true })
  inEveryFirm()
}
