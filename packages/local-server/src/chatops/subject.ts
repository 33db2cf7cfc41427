/*
 * Keeps the firm's list of chat channels for admins, while nothing here talks to a chat. Adding,
 * switching and removing work on stored records, and adding and removing also go through `logged`.
 * The routes that would need a real connection refuse, or answer with an empty list. `readChannel`
 * decides what of a request is stored at all.
 */
import { randomUUID } from 'node:crypto'
import type { ChatChannel, ChatChannelList, ChatLink } from '@vandrel/shared/wire/connectors'
import { readEvents, readSecureUrl } from '../accessKeys/webhooks'
import { everybody, firmTable } from '../core/session'
import { requireAdmin, type Api, type Subject } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, notHere } from '../http/refusal'
import { logged } from '../protection/auditChain'

const EVENTS = {
  'approvals.waiting': 'Freigaben warten',
  'deadlines.today': 'Fristen heute fällig',
}

/** Neither the webhook's address, which is a secret itself, nor the command secret is kept: nothing is sent here. */
const channels = firmTable<ChatChannel>('chatChannels', {
  missing: 'Diesen Kanal gibt es nicht mehr.',
  visibleTo: everybody,
})

function readChannel(input: Input): ChatChannel {
  // Made here and not by the table, because `commandPath` below contains it. That is also why the
  // route stores the channel with `put`.
  const id = randomUUID()
  // The address is optional, so it is read as a strict URL only if there is one. Of the result
  // only the host is kept; an empty host means a channel without a webhook.
  const webhookHost = input.optionalText('webhookUrl', { max: 1000 })
    ? readSecureUrl(input, 'webhookUrl', 1000).host
    : ''
  const hasCommand = input.optionalText('commandSecret', { max: 200 }) !== null
  // Either of the two is enough, and both together are fine. A channel with neither could do
  // nothing.
  if (!webhookHost && !hasCommand)
    throw invalid('webhookUrl', 'Der Kanal braucht eine Webhook-Adresse oder ein Geheimnis für Befehle.')
  // Events need a webhook to go to: a channel with only a command secret gets an empty list,
  // whatever the request says.
  return {
    id,
    kind: input.oneOf('kind', ['slack', 'teams']),
    name: input.text('name', { label: 'Der Name', max: 60 }),
    events: webhookHost ? readEvents(input, EVENTS) : [],
    active: true,
    lastError: null,
    webhookHost,
    hasCommand,
    commandPath: `/api/chatops/commands/${id}`,
  }
}

function channelRoutes(api: Api) {
  api.get('/chatops/channels', requireAdmin, (c) => {
    const items = channels(c.var.session).list().reverse()
    return c.json({ items, events: EVENTS, publicUrl: null } satisfies ChatChannelList)
  })
  api.post('/chatops/channels', requireAdmin, async (c) => {
    const { session } = c.var
    // Read and checked before `logged` starts, so a refused request reaches neither the log nor
    // the table.
    const channel = readChannel(await readInput(c))
    logged(session, `Kanal „${channel.name}“ verbunden`, () => channels(session).put(channel))
    return c.json(channel, 201)
  })
  api.patch('/chatops/channels/:id', requireAdmin, async (c) => {
    const { session } = c.var
    // An unknown id is refused before the body is read. Of the body only `active` counts;
    // everything else about a channel stays as it was connected.
    const { id } = channels(session).require(c.req.param('id'))
    return c.json(channels(session).patch(id, { active: (await readInput(c)).flag('active') }))
  })
  api.delete('/chatops/channels/:id', requireAdmin, (c) => {
    const { session } = c.var
    // The name is taken before the removal, because the log entry needs it.
    const { id, name } = channels(session).require(c.req.param('id'))
    logged(session, `Kanal „${name}“ entfernt`, () => channels(session).remove(id))
    return c.body(null, 204)
  })
  api.post('/chatops/channels/:id/test', requireAdmin, (c) => {
    // An unknown channel gets the refusal for a missing one; a known one is told that no test can
    // be sent.
    channels(c.var.session).require(c.req.param('id'))
    throw notHere('Der Server auf diesem Rechner schickt nichts in einen Chat, auch keine Probe.')
  })
}

export default {
  routes(api) {
    channelRoutes(api)
    api.get('/chatops/link', (c) => c.json({ items: [] satisfies ChatLink[] }))
    api.post('/chatops/link', () => {
      throw notHere('Der Server auf diesem Rechner ist mit keinem Chat verbunden.')
    })
    // The list of links is always empty here, so there is none to remove, whatever the kind.
    api.delete('/chatops/link/:kind', () => {
      throw notFound('Diese Verbindung gibt es nicht.')
    })
  },
} satisfies Subject
