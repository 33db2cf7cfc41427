import type { Subject } from '../core/subject'
import { documentNoteRoutes } from './documentNotes'

/** This server keeps no notebooks, so the search finds no notes. */
export default {
  routes(api) {
    documentNoteRoutes(api)

    api.get('/notes/search', (c) => c.json({ items: [] }))
  },
} satisfies Subject
