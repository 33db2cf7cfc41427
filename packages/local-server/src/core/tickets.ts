import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto'

export interface Ticket {
  /** User id; the client reads it to find this device's key. */
  u: string
  /** What the ticket is good for: `second-step`, `file` … */
  k: string
  /** The one thing it opens, where that is narrower than the user. */
  for?: string
  x: number
  n: string
}

/** How long a lost answer is given again. */
const REPEATED_MS = 2 * 60_000

/** Done work, which the same proof may ask for once more. */
interface Done {
  proof: string
  answer: object
}

/** Short-lived signed notes that a client carries from one step to the next. */
export function createTickets(key: string) {
  const used = new Map<string, { expiresAt: number; done?: Done & { until: number } }>()
  const sign = (text: string) => createHmac('sha256', key).update(text).digest()

  function issue(ticket: Pick<Ticket, 'u' | 'k' | 'for'>, lifetimeMs: number): string {
    const whole: Ticket = { ...ticket, x: Date.now() + lifetimeMs, n: randomUUID() }
    const text = Buffer.from(JSON.stringify(whole)).toString('base64url')
    return `${text}.${sign(text).toString('base64url')}`
  }

  function read(text: string, kind: Ticket['k']): Ticket | null {
    const ticket = readSigned(text, kind)
    return ticket && !used.has(ticket.n) ? ticket : null
  }

  function readSigned(text: string, kind: Ticket['k']): Ticket | null {
    const [body = '', signature = ''] = text.split('.')
    const given = Buffer.from(signature, 'base64url')
    const wanted = sign(body)
    if (given.length !== wanted.length || !timingSafeEqual(given, wanted)) return null
    const ticket = JSON.parse(Buffer.from(body, 'base64url').toString()) as Ticket
    return ticket.k === kind && ticket.x > Date.now() ? ticket : null
  }

  /** Makes a ticket worthless once it has done its work. */
  function spend(ticket: Ticket, done?: Done) {
    const now = Date.now()
    for (const [id, { expiresAt }] of used) if (expiresAt < now) used.delete(id)
    used.set(ticket.n, { expiresAt: ticket.x, done: done && { ...done, until: now + REPEATED_MS } })
  }

  /** What the very same request was answered a moment ago: that got lost. Another proof ends this, or it could be guessed. */
  function answerAgain(text: string, kind: Ticket['k'], proof: string): object | null {
    const ticket = readSigned(text, kind)
    const spent = ticket && used.get(ticket.n)
    if (!spent?.done) return null
    if (spent.done.proof === proof && spent.done.until > Date.now()) return spent.done.answer
    spent.done = undefined
    return null
  }

  return { issue, read, spend, answerAgain }
}

export type Tickets = ReturnType<typeof createTickets>
