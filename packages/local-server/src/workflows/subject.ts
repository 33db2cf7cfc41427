/*
 * Serves the workflows over HTTP: the usual collection routes, a dry run, and the list and details
 * of runs. Every change passes through checkChanges, which decides whether the workflow may be on
 * and whether its last dry run still counts. That mark, isTested, is set only by the test route
 * and lost when the definition changes, so the order is save, test, switch on. The runs themselves
 * are only read here.
 */
import { isDeepStrictEqual } from 'node:util'
import { readWorkflowDefinition, type WorkflowDefinition, type WorkflowStepKind } from '@vandrel/shared'
import type { WorkflowRun, WorkflowRunDetail } from '@vandrel/shared/wire/workflows'
import { collectionRoutes } from '../core/collection'
import type { Subject } from '../core/subject'
import { invalid, needsAi, notHere, Refusal } from '../http/refusal'
import { addDemoWorkflows } from './demoWorkflows'
import { describeWorkflow, newestFirst } from './describeWorkflow'
import { dryRun } from './dryRun'
import { CANT_WAIT, entriesOf, paperEventOf, runs, type StoredRun } from './runs'
import { workflows, type StoredWorkflow } from './workflows'

export default {
  routes(api) {
    collectionRoutes(api, '/workflows', {
      table: workflows,
      defaults: {
        name: '',
        description: '',
        definition: { trigger: { event: 'document.received' }, steps: [] },
        enabled: false,
      },
      describe: describeWorkflow,
      check: checkChanges,
    })
    api.post('/workflows/generate', needsAi)

    api.post('/workflows/:id/test', (c) => {
      const { session } = c.var
      const { id, definition } = workflows(session).require(c.req.param('id'))
      const result = dryRun(session, definition)
      // Written straight to the table, because checkChanges overwrites any isTested that comes
      // with a change. This also keeps a client from setting the mark itself.
      workflows(session).patch(id, { isTested: true })
      return c.json(result)
    })

    api.get('/workflows/:id/runs', (c) => {
      const { id } = workflows(c.var.session).require(c.req.param('id'))
      const own = runs(c.var.session).where('workflowId', id)
      return c.json(own.toSorted(newestFirst).map(describeRun))
    })

    api.get('/workflows/:id/runs/:runId', (c) => {
      const run = runs(c.var.session).require(c.req.param('runId'))
      // entriesOf renews the text of a waiting approval, which may have passed to somebody else
      // since the entry was written.
      return c.json({
        ...describeRun(run),
        entries: entriesOf(c.var.session, run),
      } satisfies WorkflowRunDetail)
    })
  },

  demoAfter: ['documents', 'tasks'],
  addDemo: addDemoWorkflows,
} satisfies Subject

/**
 * Picks the fields by name, so that what a run keeps for itself, such as `rest` and `taskIds`,
 * doesn't reach the client.
 */
function describeRun({ id, status, trigger, result, createdAt, documentId }: StoredRun): WorkflowRun {
  return { id, status, trigger, result, createdAt, documentId }
}

const WAITING_STEPS: readonly WorkflowStepKind[] = ['wait', 'escalate']

/** A workflow is switched on only after a dry run, and a changed definition needs a new one. */
function checkChanges(changes: Partial<StoredWorkflow>, before?: StoredWorkflow): Partial<StoredWorkflow> {
  // A change that leaves the definition out, such as a new name, is checked against the stored
  // one.
  const definition = readWorkflowDefinition(changes.definition ?? before?.definition)
  if (!definition) throw invalid('definition', 'Diesen Ablauf kann ich nicht lesen.')
  // Compared by content, so sending the same definition again keeps the mark. A new workflow has
  // no `before` and counts as untested, so it can't be created switched on.
  const isTested = !!before?.isTested && isDeepStrictEqual(before.definition, definition)
  const turnsOn = changes.enabled && !before?.enabled
  const staysOn = before?.enabled && changes.enabled !== false
  // Comes before the demand for a dry run, so nobody is sent to test what can't be switched on
  // anyway. A workflow that is off may keep such steps as a draft, and one that is on is checked
  // again only when its definition is sent.
  if (turnsOn || (staysOn && changes.definition)) refuseWhatCantRun(definition)
  if (turnsOn && !isTested)
    throw new Refusal(409, 'dry_run_required', 'Mach erst einen Probelauf, dann schalte den Ablauf ein.')
  return { ...changes, isTested }
}

function refuseWhatCantRun(definition: WorkflowDefinition) {
  if (!paperEventOf({ definition }))
    throw notHere('Auf diesem Rechner starten Abläufe nur, wenn ein Dokument ankommt oder abgelegt wird.')
  if (definition.steps.some(({ kind }) => WAITING_STEPS.includes(kind))) throw notHere(CANT_WAIT)
}
