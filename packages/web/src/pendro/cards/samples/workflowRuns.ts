/*
 * Sample states of a card that lists workflow runs, once for someone who may write and once for a
 * guest. The data sits wholly in the card, so no canned answers are needed.
 */
import type { WorkflowRunsCardData } from '@vandrel/shared/wire/workflowCards'
import type { CardSamples } from '../sampleKit'

/**
 * The total of 5 is more than the three runs given. The first two carry an approval task and may
 * be decided; the third has neither a task nor that right.
 */
const card: WorkflowRunsCardData = {
  id: 'runs',
  kind: 'workflow_runs',
  total: 5,
  runs: [
    {
      runId: 'r1',
      workflowName: 'Rechnungsfreigabe',
      state: 'waiting',
      documentTitle: 'Brandner 2026-1187',
      documentId: 'brandner',
      step: 'Freigabe Büro',
      waitingOn: 'Leyla Kaya',
      since: '2026-03-02T07:02:00.000Z',
      approvalTaskId: 't1',
      canDecide: true,
    },
    {
      runId: 'r2',
      workflowName: 'Lieferschein ohne Rechnung',
      state: 'paused',
      step: 'Nachfragen',
      since: '2026-02-20T09:00:00.000Z',
      approvalTaskId: 't2',
      canDecide: true,
    },
    {
      runId: 'r3',
      workflowName: 'Monatsabschluss',
      state: 'running',
      step: 'Belege sammeln',
      since: '',
      canDecide: false,
    },
  ],
}

export const samples = {
  open: { card },
  forGuests: { card: { ...card, id: 'guest', title: 'Was gerade läuft' }, host: { canWrite: false } },
} satisfies CardSamples<WorkflowRunsCardData>
