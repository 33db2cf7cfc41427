import type { Subject } from '../core/subject'

export default {
  routes(api) {
    /** Telling equipment from material in an invoice takes a language model. */
    api.get('/inventory/suggestions', (c) => c.json({ items: [] }))
  },
} satisfies Subject
