import type { WorkflowDefinition } from '../workflows/workflowDefinition'

export interface Workflow {
  id: string
  name: string
  description: string
  definition: WorkflowDefinition
  enabled: boolean
  runs: number
  lastRunAt: string | null
}

/** What the server makes of one sentence. */
export interface WorkflowDraft {
  name: string
  definition: WorkflowDefinition
  explanation: string
}

/** What a workflow would have done with the latest documents. */
export interface DryRunResult {
  checked: number
  matched: number
  /**
   * One for each document. The text of a failed step begins with "Fehler" or "error", that of an approval with
   * "Freigabe" or "Approval".
   */
  results: { matched: boolean; steps: string[] }[]
}

export interface WorkflowRun {
  id: string
  status: 'done' | 'waiting' | 'running' | 'skipped' | 'error'
  /** German text of what started it. */
  trigger: string
  /** German text of how it ended. */
  result: string
  createdAt: string
  documentId?: string
}

export interface WorkflowRunEntry {
  status: 'done' | 'skipped' | 'waiting' | 'error' | 'info'
  text: string
  /** Passages that the step relied on, with the document's title. */
  sources?: { title: string; quote: string }[]
}

export interface WorkflowRunDetail extends WorkflowRun {
  entries: WorkflowRunEntry[]
}
