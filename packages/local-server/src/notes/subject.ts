/*
 * Connects notes and to-dos to the server: routes registers four groups of endpoints on one api,
 * and resume hands sendReminders to everyMinute, which is given the server as well.
 */
import { everyMinute } from '../core/everyMinute'
import type { Subject } from '../core/subject'
import { addDemoNotes } from './demoNotes'
import { documentNoteRoutes } from './documentNotes'
import { notebookRoutes } from './notebookRoutes'
import { pageRoutes } from './pageRoutes'
import { todoRoutes } from './todoRoutes'
import { sendReminders } from './todos'

export default {
  routes(api) {
    documentNoteRoutes(api)
    notebookRoutes(api)
    pageRoutes(api)
    todoRoutes(api)
  },

  resume: (server) => everyMinute(server, sendReminders),
  addDemo: addDemoNotes,
} satisfies Subject
