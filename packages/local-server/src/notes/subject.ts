import type { Subject } from '../core/subject'

/** This server keeps no notebooks, so the search finds no notes. */
export default {
  routes(api) {
    api.get('/notes/search', (c) => c.json({ items: [] }))
  },
} satisfies Subject
