/*
 * Turns a stored workflow into what the client gets, with the number of its runs and the time of
 * the newest, or null if it never ran.
 */
import type { Workflow } from '@vandrel/shared/wire/workflows'
import { wholeFirm, type Firm } from '../core/session'
import { runs, type StoredRun } from './runs'
import type { StoredWorkflow } from './workflows'

export const newestFirst = (a: StoredRun, b: StoredRun) => b.createdAt.localeCompare(a.createdAt)

export function describeWorkflow(row: StoredWorkflow, firm: Firm): Workflow {
  const { id, name, description, definition, enabled } = row
  // Counted over the whole firm, not just within the scope passed in.
  const own = runs(wholeFirm(firm)).where('workflowId', id)
  const lastRunAt = own.toSorted(newestFirst)[0]?.createdAt ?? null
  return { id, name, description, definition, enabled, runs: own.length, lastRunAt }
}
