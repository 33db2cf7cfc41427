/*
 * Sample states of a card that proposes a workflow: drafted with the full round of saving, testing
 * and switching on, refused by the server, and shown to a guest. The saved workflow is built from
 * the card's own fields, so both stay in step.
 */
import type { WorkflowDraftCardData } from '@vandrel/shared/wire/workflowCards'
import type { Workflow } from '@vandrel/shared/wire/workflows'
import { SERVER_TROUBLE, type CardSamples } from '../sampleKit'

/**
 * The two approval conditions complement each other: an amount of exactly 5000 meets only lte and
 * goes to Leyla, 5000.01 meets only gt and goes to Miriam.
 */
const card: WorkflowDraftCardData = {
  id: 'freigabe',
  kind: 'workflow_draft',
  name: 'Große Rechnungen zuerst zu mir',
  explanation: 'Rechnungen über 5.000 € gehen erst an Dich, alle anderen gibt Leyla frei.',
  definition: {
    trigger: { event: 'document.received', docType: 'rechnung' },
    conditions: [],
    steps: [
      {
        kind: 'approval',
        label: 'Miriam',
        role: 'owner',
        when: [{ field: 'amountGross', op: 'gt', value: 5000 }],
      },
      {
        kind: 'approval',
        label: 'Leyla',
        role: 'admin',
        when: [{ field: 'amountGross', op: 'lte', value: 5000 }],
      },
      { kind: 'datev_export', label: 'DATEV-Export' },
    ],
  },
}

/**
 * Saved as disabled; only the PATCH answer below turns enabled to true.
 */
const saved: Workflow = {
  id: 'w1',
  name: card.name,
  description: card.explanation,
  definition: card.definition,
  enabled: false,
  runs: 0,
  lastRunAt: null,
}

export const samples = {
  drafted: {
    card,
    answers: {
      'POST /api/workflows': saved,
      'GET /api/workflows/w1': saved,
      'POST /api/workflows/w1/test': { checked: 20, matched: 3, results: [] },
      'PATCH /api/workflows/w1': { ...saved, enabled: true },
    },
  },
  refused: { card: { ...card, id: 'refused' }, answers: { 'POST /api/workflows': SERVER_TROUBLE } },
  forGuests: { card: { ...card, id: 'guest' }, host: { canWrite: false } },
} satisfies CardSamples<WorkflowDraftCardData>
