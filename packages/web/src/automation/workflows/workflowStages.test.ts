/*
 * Checks how workflowStages groups steps, with stagesOf dropping the trigger and reducing each
 * further stage to a step index, or to tones and indexes for branches.
 */
import type { WorkflowStep } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { workflowStages } from './workflowStages'

const branch = (label: string, value = 5000): WorkflowStep => ({
  kind: 'approval',
  label,
  role: 'owner',
  when: [{ field: 'amountGross', op: 'gt', value }],
})
const tag: WorkflowStep = { kind: 'tag', tag: 'x' }

/** Each stage as the tones and step indexes of its nodes; the trigger has none. */
const stagesOf = (...steps: WorkflowStep[]) =>
  workflowStages({ trigger: { event: 'document.filed' }, steps })
    .slice(1)
    .map((stage) =>
      stage.kind === 'single'
        ? stage.node.stepIndex
        : stage.nodes.map(({ tone, stepIndex }) => `${tone} ${stepIndex}`),
    )

it('sets approvals for different documents side by side', () => {
  expect(stagesOf(branch('Chef'), branch('Büro'), tag)).toEqual([['violet 0', 'teal 1'], 2])
  // A step in between ends the stage, and the tones start again with violet.
  expect(stagesOf(branch('Chef'), tag, branch('Büro'))).toEqual([['violet 0'], 1, ['violet 2']])
  // There are four tones, so the fifth branch takes tone 4 % 4 = 0, which is violet again.
  expect(stagesOf(...Array<WorkflowStep>(5).fill(branch('Chef')))).toEqual([
    ['violet 0', 'teal 1', 'yellow 2', 'rose 3', 'violet 4'],
  ])
  expect(stagesOf({ kind: 'approval', label: 'Chef', role: 'owner', when: [] })).toEqual([0])
})

it('shows a step that only a newer server knows, without offering to edit it', () => {
  const [, stage] = workflowStages({
    trigger: { event: 'document.filed' },
    steps: [{ kind: 'fax', label: 'Faxen' } as never],
  })
  expect(stage).toMatchObject({ node: { title: 'Faxen' } })
  // The node gets no stepIndex, so nothing ties it to a step that could be edited.
  expect(stagesOf({ kind: 'fax' } as never)).toEqual([undefined])
})
