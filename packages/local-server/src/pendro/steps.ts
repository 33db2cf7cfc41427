import type { ConfirmCard } from '@vandrel/shared/wire/cards'
import { together, userTable, type Session } from '../core/session'
import type { Input } from '../http/input'
import { notFound } from '../http/refusal'
import { carryOut, previewOf, withInputs, withItems, type Proposal, type Report } from './proposals'

/** A proposal that was put to the person who asked. Its card is made anew from this whenever it is shown. */
export interface Step {
  id: string
  runId: string
  conversationId: string | null
  proposal: Proposal
  /** `expired` while its question is taken back. */
  status: 'pending' | 'approved' | 'rejected' | 'expired'
}

export const steps = userTable<Step>('pendroSteps')

export const offerSteps = (
  session: Session,
  proposals: readonly Proposal[],
  origin: Pick<Step, 'runId' | 'conversationId'>,
) => proposals.map((proposal) => steps(session).add({ ...origin, proposal, status: 'pending' }))

export function confirmCardOf({ id, runId, proposal, status }: Step): ConfirmCard {
  return { id, kind: 'confirm', runId, stepId: id, status, ...previewOf(proposal) }
}

export function findStep(session: Session, runId: string, stepId: string | null): Step {
  const step = steps(session).get(stepId)
  if (step?.runId !== runId || step.status === 'expired')
    throw notFound('Diese Rückfrage ist abgelaufen. Bitte starte noch einmal.')
  return step
}

/** Keeps the corrections: the client sends with its yes only what differs from the card that it shows. */
export function replanStep(session: Session, step: Step, inputs: Input): Step {
  if (step.status !== 'pending') return step
  return steps(session).patch(step.id, { proposal: withInputs(step.proposal, inputs) })
}

interface Decision {
  approve: boolean
  inputs: Input
  /** Without it, all. */
  itemIds?: string[]
}

/** The first decision holds: a second press, or one from another device, only learns it. */
export function decideStep(
  session: Session,
  step: Step,
  { approve, inputs, itemIds }: Decision,
): { status: Step['status']; report?: Report } {
  if (step.status !== 'pending') return { status: step.status }
  if (!approve) return { status: steps(session).patch(step.id, { status: 'rejected' }).status }

  const corrected = withInputs(step.proposal, inputs)
  const proposal = itemIds ? withItems(corrected, itemIds) : corrected
  return together(session, () => ({
    report: carryOut(session, proposal),
    status: steps(session).patch(step.id, { proposal, status: 'approved' }).status,
  }))
}
