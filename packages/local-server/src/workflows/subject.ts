import type { Workflow } from '@vandrel/shared/wire/workflows'
import { collectionRoutes } from '../core/collection'
import type { Subject } from '../core/subject'
import { needsAi } from '../http/refusal'
import { workflows } from './workflows'

/** Workflows are kept here, but never run. */
export default {
  routes(api) {
    collectionRoutes(api, '/workflows', {
      table: workflows,
      defaults: { name: '', description: '', definition: {} as Workflow['definition'], enabled: false },
      describe: (row): Workflow => ({ ...row, runs: 0, lastRunAt: null }),
    })
    api.post('/workflows/generate', needsAi)
  },
} satisfies Subject
