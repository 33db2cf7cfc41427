/*
 * Plugs the messenger into the server: its routes, its socket, the first channel of a new firm and
 * its demo talk.
 */
import { firmOf } from '../core/session'
import type { Subject } from '../core/subject'
import { tenants } from '../core/tenants'
import { channelRoutes } from './channelRoutes'
import { generalChannel } from './channels'
import { addDemoTalk } from './demoTalk'
import { messageRoutes } from './messageRoutes'
import { openRealtime } from './realtime'

/** The firm's messenger. */
export default {
  guestsMayWrite: ['/team/ticket', '/team/channels/:id/read'],

  routes(api) {
    channelRoutes(api)
    messageRoutes(api)
  },
  socket: { path: '/rt', open: openRealtime },

  setUpFirm: generalChannel,
  /** Firms from before there was a messenger have none yet. */
  resume(server) {
    // This runs for all firms, so generalChannel also gets those that have their channel already.
    for (const { id } of tenants(server).list()) generalChannel(firmOf(server, id))
  },

  demoAfter: ['cases'],
  addDemo: addDemoTalk,
} satisfies Subject
