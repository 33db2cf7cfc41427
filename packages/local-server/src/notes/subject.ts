import type { NoteSearchItem } from '@vandrel/shared/wire/notes'
import type { Subject } from '../core/subject'

export default {
  routes(api) {
    // This server keeps no notes, but every search asks for them.
    api.get('/notes/search', (c) => c.json({ items: [] satisfies NoteSearchItem[] }))
  },
} satisfies Subject
