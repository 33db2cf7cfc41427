import type { DocTypeId } from '../documents/documentTypes'
import type { ApprovalRole } from '../forms/formTemplates'
import { formatNumber } from '../money/germanFormat'
import type { WorkflowDefinition } from './workflowDefinition'

/** A workflow that a trade's pack brings along. */
export interface WorkflowTemplate {
  readonly name: string
  readonly description: string
  readonly definition: WorkflowDefinition
}

/** Has somebody approve every invoice above an amount in euros. */
export function invoiceApprovalWorkflow(amount: number, role: ApprovalRole, label: string): WorkflowTemplate {
  const limit = `${formatNumber(amount)} €`
  return {
    name: `Rechnungen über ${limit} freigeben`,
    description: `Eingangsrechnungen über ${limit} gehen zur ${label}.`,
    definition: {
      trigger: { event: 'document.filed', docType: 'rechnung' },
      conditions: [{ field: 'amountGross', op: 'gt', value: amount }],
      steps: [{ kind: 'approval', label, role }],
    },
  }
}

/** Reminds of something to do whenever a document of a type comes in. */
export function taskOnFilingWorkflow(
  name: string,
  docType: DocTypeId,
  taskLabel: string,
  dueInDays: number,
  description: string,
): WorkflowTemplate {
  return {
    name,
    description,
    definition: {
      trigger: { event: 'document.filed', docType },
      conditions: [],
      steps: [{ kind: 'task', label: taskLabel, taskKind: 'custom', dueInDays }],
    },
  }
}
