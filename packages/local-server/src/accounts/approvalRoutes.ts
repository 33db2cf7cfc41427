import { Hono } from 'hono'
import { readInput } from '../http/input'
import { forbidden } from '../http/refusal'
import type { Server } from '../server'
import { startSession, type SignedIn } from './session'
import { ticketOver } from './signInRoutes'

/** The computer's side: it waits until a paired phone vouches for it. */
export function waitingBrowserRoutes(server: Server) {
  const { records, approvals, tickets } = server
  const routes = new Hono()

  routes.post('/qr/start', (c) => {
    const page = c.req.header('Origin') ?? ''
    const origin = /^https?:/.test(page) ? page : new URL(c.req.url).origin
    return c.json(approvals.startQr(origin, c.req.header('User-Agent')))
  })

  routes.post('/qr/poll', async (c) => {
    const input = await readInput(c)
    return c.json(await poll(input.text('id'), input.text('browserToken')))
  })

  routes.post('/login/app', async (c) => {
    const input = await readInput(c)
    if (!tickets.read(input.text('ticket', { max: 2000 }), 'second-step')) throw ticketOver()
    return c.json(await poll(input.text('id'), input.text('browserToken')))
  })

  routes.post('/login/app/device', async (c) => {
    const input = await readInput(c)
    const ticket = tickets.read(input.text('ticket', { max: 2000 }), 'second-step')
    if (!ticket) throw ticketOver()
    const device = deviceOf(server, ticket.u, input.text('deviceId'))
    await approvals.approveHere(
      ticket.u,
      input.text('id'),
      input.text('browserToken'),
      device,
      input.text('signature'),
    )
    tickets.spend(ticket)
    return c.json(await signIn(ticket.u))
  })

  async function poll(id: string, browserToken: string) {
    const answer = approvals.poll(id, browserToken)
    return answer.status === 'approved' ? signIn(answer.userId) : answer
  }

  function signIn(userId: string) {
    const account = records.get('accounts', userId)
    if (!account) throw forbidden()
    return startSession(server, account)
  }

  return routes
}

/** The phone's side. */
export function phoneRoutes(server: Server) {
  const { approvals } = server
  const routes = new Hono<SignedIn>()

  routes.post('/qr/claim', async (c) => {
    const input = await readInput(c)
    return c.json(approvals.claim(input.text('code', { label: 'Der Code' }), c.var.session.account.id))
  })

  routes.get('/app-requests', (c) => c.json({ items: approvals.waiting(c.var.session.account.id) }))

  routes.post('/app-requests/:id/approve', async (c) => {
    const input = await readInput(c)
    const userId = c.var.session.account.id
    const device = deviceOf(server, userId, input.text('deviceId'))
    await approvals.approve(userId, c.req.param('id'), device, input.values.number, input.text('signature'))
    return c.json({ ok: true })
  })

  routes.post('/app-requests/:id/deny', (c) => {
    approvals.deny(c.var.session.account.id, c.req.param('id'))
    return c.json({ ok: true })
  })

  return routes
}

function deviceOf({ records }: Server, userId: string, deviceId: string) {
  const device = records.get('devices', deviceId)
  if (device?.userId !== userId) throw forbidden('Dieses Handy ist nicht mehr gekoppelt.')
  return records.patch('devices', device.id, { lastUsedAt: new Date().toISOString() })!
}
