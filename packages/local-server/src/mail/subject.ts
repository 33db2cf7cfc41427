/*
 * Registers the mail routes with the server and answers for the Microsoft connection. Connecting
 * and polling are refused, while disconnecting works on the stored mailbox. The message and rule
 * routes are added from here, and the outbox is open to administrators only.
 */
import type { MailOutbox } from '@vandrel/shared/wire/mail'
import { requireAdmin, type Subject } from '../core/subject'
import { notHere } from '../http/refusal'
import { addDemoMails } from './demoMails'
import { describeConnection, mailboxes } from './mailbox'
import { messageRoutes } from './messageRoutes'
import { keptMails } from './outbox'
import { ruleRoutes } from './ruleRoutes'

function withoutMicrosoft(): never {
  throw notHere('Dieser Server kann kein Microsoft-Konto verbinden.')
}

export default {
  routes(api) {
    api.get('/integrations/microsoft', (c) => c.json(describeConnection(c.var.session)))
    api.post('/integrations/microsoft/connect', withoutMicrosoft)
    api.post('/integrations/microsoft/poll', withoutMicrosoft)
    api.post('/integrations/microsoft/disconnect', (c) => {
      const { session } = c.var
      // Disconnecting only clears the time: the mails and rules stay. Without a mailbox there is
      // nothing to patch, and the answer just describes the state.
      if (mailboxes(session).get('mailbox')) mailboxes(session).patch('mailbox', { connectedAt: null })
      return c.json(describeConnection(session))
    })

    api.get('/mail/outbox', requireAdmin, (c) =>
      c.json({ items: keptMails(c.var.session), transportReady: false } satisfies MailOutbox),
    )
    messageRoutes(api)
    ruleRoutes(api)
  },

  addDemo: addDemoMails,
  demoAfter: ['documents'],
} satisfies Subject
