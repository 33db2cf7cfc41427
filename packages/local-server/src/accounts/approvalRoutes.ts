/*
 * Connects the two sides of a sign-in by phone: the browser that waits and the phone that answers.
 * Both work on the same requests in `phoneApprovals`, so a decision on the phone shows up at the
 * browser's next poll. The browser comes either with a QR code and no known user, or with a ticket
 * from the password step. Both ways end in `signIn`, which opens the session.
 */
import type { LoginPollResult, QrLoginStart } from '@vandrel/shared/wire/session'
import type { Server } from '../core/server'
import type { Api, OpenApi } from '../core/subject'
import { accounts } from '../core/tenants'
import type { Ticket } from '../core/tickets'
import { readInput } from '../http/input'
import { forbidden } from '../http/refusal'
import { enter } from './afterPassword'
import { phoneApprovals } from './approvals'
import { devices } from './devices'
import { ticketOver } from './signInRoutes'

/** The computer's side: it waits until a paired phone vouches for it. */
export function waitingBrowserRoutes(api: OpenApi, server: Server) {
  const { tickets } = server
  const approvals = phoneApprovals(server)

  api.post('/auth/qr/start', (c) => {
    const page = c.req.header('Origin') ?? ''
    // A missing `Origin`, or the text `null`, fails the pattern; the QR code then carries the
    // origin of the request itself.
    const origin = /^https?:/.test(page) ? page : new URL(c.req.url).origin
    return c.json(approvals.startQr(origin, c.req.header('User-Agent')) satisfies QrLoginStart)
  })

  api.post('/auth/qr/poll', async (c) => {
    const input = await readInput(c)
    return c.json(await poll(input.text('id'), input.text('browserToken')))
  })

  api.post('/auth/login/app', async (c) => {
    const input = await readInput(c)
    // The ticket is only read here, not spent, because the browser asks again with the same one
    // until the phone has answered.
    const ticket = tickets.read(input.text('ticket', { max: 2000 }), 'second-step')
    if (!ticket) throw ticketOver()
    return c.json(await poll(input.text('id'), input.text('browserToken'), ticket))
  })

  api.post('/auth/login/app/device', async (c) => {
    const input = await readInput(c)
    const ticket = tickets.read(input.text('ticket', { max: 2000 }), 'second-step')
    if (!ticket) throw ticketOver()
    const device = deviceOf(server, ticket.u, input.text('deviceId'))
    // This throws when the request or signature doesn't fit, so the ticket below is spent only
    // after a proven signature.
    await approvals.approveHere(
      ticket.u,
      input.text('id'),
      input.text('browserToken'),
      device,
      input.text('signature'),
    )
    tickets.spend(ticket)
    return c.json(await signIn(ticket.u, ticket.for))
  })

  async function poll(id: string, browserToken: string, ticket?: Ticket): Promise<LoginPollResult> {
    const answer = approvals.poll(id, browserToken)
    // Pending, scanned, denied and expired go straight back to the browser; only an approval leads
    // on to a session.
    if (answer.status !== 'approved') return answer
    // The ticket and the approval must name the same user. A QR sign-in has no ticket, so the
    // phone's account alone decides, and no invitation is carried along.
    if (ticket && ticket.u !== answer.userId) throw forbidden()
    return signIn(answer.userId, ticket?.for)
  }

  function signIn(userId: string, invitation?: string) {
    // The account is looked up afresh, as it may have gone while the request waited.
    const account = accounts(server).get(userId)
    if (!account) throw forbidden()
    return enter(server, account, invitation)
  }
}

/** The phone's side. */
export function phoneRoutes(api: Api, server: Server) {
  const approvals = phoneApprovals(server)

  api.post('/auth/qr/claim', async (c) => {
    const input = await readInput(c)
    return c.json(approvals.claim(input.text('code', { label: 'Der Code' }), c.var.session.account.id))
  })

  api.get('/auth/app-requests', (c) => c.json({ items: approvals.waiting(c.var.session.account.id) }))

  api.post('/auth/app-requests/:id/approve', async (c) => {
    const input = await readInput(c)
    const userId = c.var.session.account.id
    const device = deviceOf(server, userId, input.text('deviceId'))
    // The number goes on unchecked in type, since `approve` needs it both as signed text and as a
    // number.
    await approvals.approve(userId, c.req.param('id'), device, input.values.number, input.text('signature'))
    return c.json({ ok: true })
  })

  api.post('/auth/app-requests/:id/deny', (c) => {
    approvals.deny(c.var.session.account.id, c.req.param('id'))
    return c.json({ ok: true })
  })
}

/**
 * An unknown device and someone else's get the same refusal, because `undefined` never equals the
 * user id.
 */
function deviceOf(server: Server, userId: string, deviceId: string) {
  const device = devices(server).get(deviceId)
  if (device?.userId !== userId) throw forbidden('Dieses Handy ist nicht mehr gekoppelt.')
  return devices(server).patch(device.id, { lastUsedAt: new Date().toISOString() })
}
