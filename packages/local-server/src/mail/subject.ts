import type { MicrosoftIntegration } from '@vandrel/shared/wire/microsoft'
import type { MailOutbox } from '@vandrel/shared/wire/mail'
import { requireAdmin, type Subject } from '../core/subject'
import { Refusal } from '../http/refusal'
import { keptMails } from './outbox'

const NOT_SET_UP: MicrosoftIntegration = {
  status: 'not_configured',
  configured: false,
  message: 'Auf diesem Server ist Microsoft 365 nicht eingerichtet.',
  technicalHint: '',
  account: null,
  connectedAt: null,
  lastSyncAt: null,
  activeRules: 0,
  pending: null,
}

function withoutMailbox(): never {
  throw new Refusal(409, 'not_configured', NOT_SET_UP.message)
}

function withoutConnection(): never {
  throw new Refusal(409, 'not_connected', 'Es ist kein Postfach verbunden.')
}

export default {
  routes(api) {
    api.get('/integrations/microsoft', (c) => c.json(NOT_SET_UP))
    api.get('/mail/outbox', requireAdmin, (c) =>
      c.json({ items: keptMails(c.var.session), transportReady: false } satisfies MailOutbox),
    )
    api.get('/mail/folders', withoutMailbox)
    api.post('/mail/drafts', withoutConnection)
    api.post('/mail/drafts/:id/send', withoutConnection)
  },
} satisfies Subject
