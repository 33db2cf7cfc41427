import type { PaymentCheck } from '@vandrel/shared/wire/documentRecord'
import type { Subject } from '../core/subject'
import { findDocument } from '../documents/documents'
import { prepareInquiry } from './inquiry'

export default {
  routes(api) {
    /** The warning is about subcontractors without an exemption certificate, and none are kept here. */
    api.get('/bau/payment-check/:id', (c) => {
      findDocument(c.var.session, c.req.param('id'))
      return c.json({ warning: null } satisfies PaymentCheck)
    })

    api.get('/bau/tasks/:id/inquiry', (c) => c.json(prepareInquiry(c.var.session, c.req.param('id'))))
  },
} satisfies Subject
