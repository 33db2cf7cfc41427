/*
 * Keeps the firm's workflows in a table that staff can see, each with a mark for whether its
 * present definition has had its dry run.
 */
import type { Workflow } from '@vandrel/shared/wire/workflows'
import type { Kept } from '../core/collection'
import { firmTable, staff } from '../core/session'
import type { FromPack } from '../packs/packs'

export interface StoredWorkflow
  extends Kept, FromPack, Pick<Workflow, 'name' | 'description' | 'definition' | 'enabled'> {
  /** The definition has had its dry run. */
  isTested?: boolean
}

export const workflows = firmTable<StoredWorkflow>('workflows', {
  missing: 'Diesen Ablauf gibt es nicht mehr.',
  visibleTo: staff,
})
