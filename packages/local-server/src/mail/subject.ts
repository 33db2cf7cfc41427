import type { Subject } from '../core/subject'
import { Refusal } from '../http/refusal'

function withoutMailbox(): never {
  throw new Refusal(409, 'not_configured', 'Auf diesem Server ist Microsoft 365 nicht eingerichtet.')
}

export default {
  routes(api) {
    api.get('/mail/folders', withoutMailbox)
    api.post('/mail/drafts', withoutMailbox)
    api.post('/mail/drafts/:id/send', withoutMailbox)
  },
} satisfies Subject
