import type { Subject } from '../core/subject'

/** Actions are carried out by a language model, so this server offers none. */
export default {
  routes(api) {
    api.get('/actions', (c) => c.json({ items: [] }))
    api.get('/actions/library', (c) => c.json({ items: [] }))
  },
} satisfies Subject
