import {
  describeConditions,
  describeStep,
  describeTrigger,
  type ApprovalStep,
  type Tone,
  type WorkflowDefinition,
  type WorkflowNode,
  type WorkflowStep,
} from '@vandrel/shared'

/** One node across the diagram, or the branches that approvals for different documents make. */
export type WorkflowStage =
  { kind: 'single'; node: WorkflowNode } | { kind: 'branches'; nodes: WorkflowNode[] }

export const BRANCH_TONES = ['violet', 'teal', 'yellow', 'rose'] as const satisfies readonly Tone[]

/** The trigger, and then the steps in their order; approvals with conditions that follow each other share a stage. */
export function workflowStages(definition: WorkflowDefinition): WorkflowStage[] {
  const stages: WorkflowStage[] = [{ kind: 'single', node: describeTrigger(definition) }]
  for (const [stepIndex, step] of definition.steps.entries()) {
    if (!isBranch(step)) {
      stages.push({ kind: 'single', node: nodeOf(step, stepIndex) })
      continue
    }
    let stage = stages.at(-1)
    if (stage?.kind !== 'branches') stages.push((stage = { kind: 'branches', nodes: [] }))
    stage.nodes.push({
      icon: 'approval',
      tone: BRANCH_TONES[stage.nodes.length % BRANCH_TONES.length]!,
      title: describeConditions(step.when),
      sub: `Freigabe: ${step.label}`,
      stepIndex,
    })
  }
  return stages
}

const isBranch = (step: WorkflowStep): step is ApprovalStep => step.kind === 'approval' && !!step.when?.length

/** A step that a newer server knows is shown by its name, and can't be edited here. */
function nodeOf(step: WorkflowStep, stepIndex: number): WorkflowNode {
  const known = describeStep(step)
  if (known) return { ...known, stepIndex }
  const { label } = step as { label?: string }
  return {
    icon: 'task',
    tone: 'gray',
    title: label || 'Weiterer Schritt',
    sub: 'Diesen Schritt kenne ich hier nicht',
  }
}
