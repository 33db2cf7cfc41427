/*
 * Manages the addresses that a firm wants told about events, for admins only. Input is read and
 * checked before anything is written, and creating or removing a webhook runs inside a log entry.
 * Row and secret share one id, so both are made together and end together. The test route sends
 * nothing.
 */
import { randomUUID } from 'node:crypto'
import type { Webhook, WebhookList } from '@vandrel/shared/wire/integrations'
import { everybody, firmTable } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid, notHere } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { endSecret, issueSecret } from './secrets'

const EVENTS = {
  'document.filed': 'Dokument abgelegt',
  'document.created': 'Dokument angekommen',
  'approval.decided': 'Freigabe entschieden',
  'deadline.due': 'Frist heute fällig',
}

const webhooks = firmTable<Webhook>('webhooks', {
  missing: 'Diesen Webhook gibt es nicht mehr.',
  visibleTo: everybody,
})

/** Only secure addresses: what is reported names the firm's papers. */
export function readSecureUrl(input: Input, name: string, max = 500): URL {
  const text = input.text(name, { label: 'Die Adresse', max })
  // `new URL` throws on text it can't parse, so that case becomes null and meets the same refusal
  // as a wrong scheme.
  const url = URL.canParse(text) ? new URL(text) : null
  if (url?.protocol !== 'https:') throw invalid(name, 'Die Adresse muss mit https:// beginnen.')
  return url
}

/**
 * The keys of `events` are the permitted names. An empty list passes here, and repeated names are
 * kept.
 */
export function readEvents(input: Input, events: object): string[] {
  const chosen = input.texts('events')
  // `Object.hasOwn` keeps inherited names such as `toString` from counting as events.
  if (chosen.some((event) => !Object.hasOwn(events, event)))
    throw invalid('events', 'Dieses Ereignis gibt es nicht.')
  return chosen
}

function readChosenEvents(input: Input) {
  const events = readEvents(input, EVENTS)
  if (events.length === 0) throw invalid('events', 'Wähle mindestens ein Ereignis.')
  return events
}

export function webhookRoutes(api: Api) {
  api.get('/webhooks', requireAdmin, (c) =>
    c.json({ items: webhooks(c.var.session).list().reverse(), events: EVENTS } satisfies WebhookList),
  )
  api.post('/webhooks', requireAdmin, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const [url, events] = [readSecureUrl(input, 'url'), readChosenEvents(input)]
    const answer = logged(session, `Webhook an ${url.host} angelegt`, () => {
      const id = randomUUID()
      const webhook = webhooks(session).put({ id, url: url.href, events, active: true, lastError: null })
      return { webhook, secret: issueSecret(session, id).secret }
    })
    return c.json(answer, 201)
  })
  api.patch('/webhooks/:id', requireAdmin, async (c) => {
    const { session } = c.var
    const { id } = webhooks(session).require(c.req.param('id'))
    const input = await readInput(c)
    // Only fields that were sent enter the patch, since spreading `false` adds nothing. `has`
    // tests for presence, so `active: false` still switches a webhook off.
    const changes = {
      ...(input.has('active') && { active: input.flag('active') }),
      ...(input.has('url') && { url: readSecureUrl(input, 'url').href }),
      ...(input.has('events') && { events: readChosenEvents(input) }),
    }
    return c.json(webhooks(session).patch(id, changes))
  })
  api.delete('/webhooks/:id', requireAdmin, (c) => {
    const { session } = c.var
    // The address is taken before the removal because the log text needs it.
    const { id, url } = webhooks(session).require(c.req.param('id'))
    logged(session, `Webhook an ${new URL(url).host} entfernt`, () => {
      webhooks(session).remove(id)
      endSecret(session, id)
    })
    return c.body(null, 204)
  })
  api.post('/webhooks/:id/test', requireAdmin, (c) => {
    // An unknown id is refused as missing before the general refusal below.
    webhooks(c.var.session).require(c.req.param('id'))
    throw notHere('Der Server auf diesem Rechner schickt nichts nach außen, auch keine Probe.')
  })
}
