/*
 * Registers the editor's routes with the server and names its demo documents, which are declared
 * to come after those of the cases.
 */
import type { Subject } from '../core/subject'
import { readInput } from '../http/input'
import { needsAi } from '../http/refusal'
import { addDemoDocs } from './demoDocs'
import { docRoutes } from './docRoutes'
import { exportRoutes } from './exportRoutes'
import { letterheadOf } from './letterOf'
import { serialRoutes } from './serialLetters'
import { tableFileOf } from './tableFile'

export default {
  guestsMayWrite: ['/editor/table-xlsx'],

  routes(api) {
    docRoutes(api)
    exportRoutes(api)
    serialRoutes(api)
    api.get('/editor/letterhead', (c) => c.json(letterheadOf(c.var.session)))
    api.post('/editor/assist', needsAi)
    // Stores nothing: the table comes with the request and goes back as a file in the answer.
    api.post('/editor/table-xlsx', async (c) => c.json(await tableFileOf(await readInput(c))))
  },

  demoAfter: ['cases'],
  addDemo: addDemoDocs,
} satisfies Subject
