import type { Card } from '../pendro/cards'
import type { AutomationItem } from './automations'
import type { WorkflowDraft } from './workflows'

export interface WorkflowDraftCardData extends Card, WorkflowDraft {
  kind: 'workflow_draft'
}

export interface OpenWorkflowRun {
  runId: string
  workflowName: string
  state: 'running' | 'waiting' | 'paused'
  documentTitle?: string
  documentId?: string
  /** What it is doing. */
  step: string
  /** On whom or what it waits. */
  waitingOn?: string
  /** When the state began. */
  since: string
  /** The approval that it waits for. */
  approvalTaskId?: string
  /** This user may decide on it. */
  canDecide: boolean
}

export interface WorkflowRunsCardData extends Card {
  kind: 'workflow_runs'
  runs: OpenWorkflowRun[]
  /** How many there are, when the card shows only some. */
  total?: number
  title?: string
}

export interface AutomationsCardData extends Card {
  kind: 'automations'
  items: AutomationItem[]
  paused: boolean
  title?: string
}
