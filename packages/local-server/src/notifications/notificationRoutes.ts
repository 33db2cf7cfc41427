/*
 * Gives the signed-in person their notifications as a list, an unread count and a live stream, and
 * lets them mark one or all as read. Every lookup is bound to the tenant and account of the
 * session through me. Both marking routes end in answerCount, which sends the new count to the
 * open streams as well as in the answer.
 */
import { Hono, type Context } from 'hono'
import type { SignedIn } from '../accounts/session'
import { eventStream } from '../http/eventStream'
import { notFound } from '../http/refusal'
import { readPage } from '../http/page'
import type { Server } from '../server'
import { describeNotification, notificationsOf, unreadCount } from './notifications'

export function notificationRoutes(server: Server) {
  const { records, live } = server
  const routes = new Hono<SignedIn>()
  const me = (c: Context<SignedIn>) => ({
    tenantId: c.var.session.tenant.id,
    userId: c.var.session.account.id,
  })

  routes.get('/', (c) => {
    const onlyUnread = c.req.query('status') === 'unread'
    // Filtered before readPage cuts out a page, so that pages of unread ones are full. The unread
    // count in the answer covers all, not just this page.
    const all = notificationsOf(server, me(c)).filter(({ read }) => !(onlyUnread && read))
    const { items, nextCursor } = readPage(c, all)
    return c.json({ items: items.map(describeNotification), nextCursor, unread: unreadCount(server, me(c)) })
  })

  routes.get('/count', (c) => c.json({ unread: unreadCount(server, me(c)) }))

  routes.get('/stream', (c) =>
    eventStream(c, (send) => {
      // The current count goes out first, so a window that connects late starts from the right
      // number.
      send({ type: 'count', unread: unreadCount(server, me(c)) })
      return live.add(me(c), send)
    }),
  )

  routes.post('/read-all', (c) => {
    records.together(() => {
      for (const { id, read } of notificationsOf(server, me(c))) {
        if (!read) records.patch('notifications', id, { read: true })
      }
    })
    return answerCount(c)
  })

  routes.post('/:id/read', (c) => {
    // Searched only among the person's own, so the id of somebody else's is answered like one that
    // doesn't exist.
    const notification = notificationsOf(server, me(c)).find(({ id }) => id === c.req.param('id'))
    if (!notification) throw notFound()
    if (!notification.read) records.patch('notifications', notification.id, { read: true })
    return answerCount(c)
  })

  /** The other open windows of the person learn the new count too. */
  function answerCount(c: Context<SignedIn>) {
    const unread = unreadCount(server, me(c))
    live.send(me(c), { type: 'count', unread })
    return c.json({ unread })
  }

  return routes
}
