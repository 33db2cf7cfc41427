import type { Workflow } from '@vandrel/shared/wire/workflows'
import type { Kept } from '../core/collection'
import { firmTable } from '../core/session'
import type { FromPack } from '../packs/packs'

type StoredWorkflow = Kept & FromPack & Pick<Workflow, 'name' | 'description' | 'definition' | 'enabled'>

export const workflows = firmTable<StoredWorkflow>('workflows', {
  missing: 'Diesen Ablauf gibt es nicht mehr.',
})
