import type { Subject } from '../core/subject'
import { Refusal } from '../http/refusal'

export default {
  routes(api) {
    api.get('/mail/folders', () => {
      throw new Refusal(409, 'not_configured', 'Auf diesem Server ist Microsoft 365 nicht eingerichtet.')
    })
  },
} satisfies Subject
