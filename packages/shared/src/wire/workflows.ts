import type { WorkflowDefinition } from '../workflows/workflowTemplates'

export interface Workflow {
  id: string
  name: string
  description: string
  definition: WorkflowDefinition
  enabled: boolean
  runs: number
  lastRunAt: string | null
}

export interface WorkflowDraft {
  name: string
  definition: WorkflowDefinition
  explanation: string
}

export interface DryRunResult {
  checked: number
  matched: number
  results: { matched: boolean; steps: string[] }[]
}
