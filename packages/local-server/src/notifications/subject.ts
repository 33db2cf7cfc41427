/*
 * Serves a person's notifications: listing, counting, streaming and marking as read. Both routes
 * that mark as read end in answerCount, which counts afresh, sends the number through sendLive and
 * gives the same number back as the answer. Windows on the stream start with the current count and
 * then receive whatever listen passes on.
 */
import type { NotificationListResult } from '@vandrel/shared/wire/notifications'
import { together } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { eventStream } from '../http/eventStream'
import { readPage } from '../http/page'
import { addDemoNotifications } from './demoNotifications'
import { listen, notifications, sendLive, unreadCount } from './notifications'
import { pushRoutes } from './pushRoutes'

export default {
  guestsMayWrite: ['/notifications', '/push'],
  openDuringSetup: ['/notifications'],

  routes(api, server) {
    pushRoutes(api, server)

    api.get('/notifications', (c) => {
      const { session } = c.var
      // Turned round, so the last entry of the store's list comes first; the unread filter keeps
      // that order.
      const order = notifications(session).list().reverse()
      const wanted = c.req.query('status') === 'unread' ? order.filter(({ read }) => !read) : order
      return c.json({
        ...readPage(c, wanted, { order }),
        unread: unreadCount(session),
      } satisfies NotificationListResult)
    })

    api.get('/notifications/count', (c) => c.json({ unread: unreadCount(c.var.session) }))

    api.get('/notifications/stream', (c) =>
      eventStream(c, (send) => {
        // The current count goes out before listening starts, so a new window need not wait for
        // the next change to show a number.
        send({ type: 'count', unread: unreadCount(c.var.session) })
        return listen(c.var.session, send)
      }),
    )

    api.post('/notifications/read-all', (c) => {
      // The patches share one together, and the count is sent once after them, not once per row.
      const rows = notifications(c.var.session)
      together(c.var.session, () =>
        rows.where('read', false).forEach(({ id }) => rows.patch(id, { read: true })),
      )
      return answerCount(c)
    })

    api.post('/notifications/:id/read', (c) => {
      notifications(c.var.session).patch(c.req.param('id'), { read: true })
      return answerCount(c)
    })
  },

  demoAfter: ['documents'],
  addDemo: addDemoNotifications,
} satisfies Subject

/** The other open windows of the person learn the new count too. */
function answerCount(c: Call) {
  // Counted here and not by the callers, so they must patch before they call this.
  const unread = unreadCount(c.var.session)
  sendLive(c.var.session, { type: 'count', unread })
  return c.json({ unread })
}
