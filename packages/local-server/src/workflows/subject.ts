import type { Workflow } from '@vandrel/shared/wire/workflows'
import { collectionRoutes, type Kept } from '../core/collection'
import { firmTable } from '../core/session'
import type { Subject } from '../core/subject'
import { needsAi } from '../http/refusal'

type StoredWorkflow = Kept & Pick<Workflow, 'name' | 'description' | 'definition' | 'enabled'>

const workflows = firmTable<StoredWorkflow>('workflows', { missing: 'Diesen Ablauf gibt es nicht mehr.' })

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
