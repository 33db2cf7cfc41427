/*
 * Fills the demo firm with four workflows, and with finished runs for the two that are on. No step
 * is carried out for them: matching picks papers with the same fits that real runs use, and addRun
 * writes down the result and entries directly. The documents and tasks of the demo must be there
 * before, or there would be no runs, or runs without tasks.
 */
import type { WorkflowDefinition } from '@vandrel/shared'
import type { WorkflowRunEntry } from '@vandrel/shared/wire/workflows'
import { newlyKept } from '../core/collection'
import type { Demo } from '../core/subject'
import { documentsOf, senderOf, type StoredDocument } from '../documents/documents'
import { tasks } from '../tasks/tasks'
import { fits } from './conditions'
import { runs } from './runs'
import { workflows } from './workflows'

/**
 * The conditions and the texts of the runs both use this limit, but the German description of the
 * workflow has its 5.000 € written out and must be changed along with it.
 */
const CHEF_LIMIT = 5000
const SHOWN_RUNS = 5

/**
 * The two `when` exclude each other, so one approval is asked for and the other skipped: 3000 goes
 * to the admin, 5000 still does because of lte, and 5001 goes to the owner. Exactly 1000 doesn't
 * fit at all, because gt leaves it out.
 */
const approval: WorkflowDefinition = {
  trigger: { event: 'document.filed', docType: 'rechnung' },
  conditions: [{ field: 'amountGross', op: 'gt', value: 1000 }],
  steps: [
    {
      kind: 'approval',
      label: 'Chefin',
      role: 'owner',
      when: [{ field: 'amountGross', op: 'gt', value: CHEF_LIMIT }],
    },
    {
      kind: 'approval',
      label: 'Büro',
      role: 'admin',
      when: [{ field: 'amountGross', op: 'lte', value: CHEF_LIMIT }],
    },
    { kind: 'tag', tag: 'freigegeben' },
  ],
}

const toolInvoices: WorkflowDefinition = {
  trigger: { event: 'document.received', docType: 'rechnung' },
  conditions: [{ field: 'sender', op: 'contains', value: 'Huber' }],
  steps: [{ kind: 'task', label: 'Versandkosten klären', taskKind: 'custom', dueInDays: 3 }],
}

/** Two that run, with what they did to the papers that came, and two that are only prepared. */
export function addDemoWorkflows({ owner, admin }: Demo) {
  // isTested follows enabled, since a workflow that is on counts as having had its dry run.
  const add = (name: string, description: string, definition: WorkflowDefinition, enabled = false) =>
    workflows(owner).add({ name, description, definition, enabled, isTested: enabled, ...newlyKept() })

  const big = add(
    'Rechnungsfreigabe',
    'Rechnungen über 5.000 € soll die Chefin freigeben, ab 1.000 € das Büro.',
    approval,
    true,
  )
  const tools = add(
    'Versandkosten bei Werkzeug Huber',
    'Wenn Huber eine Rechnung schickt, erinnere mich an die Versandkosten.',
    toolInvoices,
    true,
  )
  // This one and the next stay off: paperEventOf gives null for `date` and `watchdog`, so
  // switching them on would be refused.
  add('Verträge im Blick', 'Sag mir 14 Tage vorher, wenn ein Vertrag gekündigt werden kann.', {
    trigger: {
      event: 'date',
      docType: 'vertrag',
      date: { source: 'field', field: 'cancellation_deadline', offsetDays: -14 },
    },
    steps: [{ kind: 'notify', label: 'An die Kündigung erinnern' }],
  })
  add('Lieferschein ohne Rechnung', 'Fehlt zwei Wochen nach der Lieferung die Rechnung, frag nach.', {
    trigger: {
      event: 'watchdog',
      docType: 'lieferschein',
      watchdog: { expect: 'invoice_for_delivery', days: 14 },
    },
    steps: [{ kind: 'task', label: 'Nach der Rechnung fragen', taskKind: 'reply', dueInDays: 2 }],
  })

  function addRun(
    workflowId: string,
    paper: StoredDocument,
    result: string,
    entries: WorkflowRunEntry[],
    taskIds: string[] = [],
  ) {
    // The run takes the paper's own date, so the runs spread over time as the papers do instead of
    // all dating from the moment the demo was made.
    const details = { documentId: paper.id, trigger: paper.title, createdAt: paper.createdAt }
    runs(owner).add({ ...details, workflowId, status: 'done', result, entries, taskIds, rest: [] })
  }

  // Goes by the name of the sender; a paper with no known sender counts as incoming too.
  const isIncoming = (paper: StoredDocument) => senderOf(owner, paper) !== owner.tenant.name
  const matching = (definition: WorkflowDefinition) =>
    documentsOf(owner).filter((paper) => isIncoming(paper) && fits(owner, definition, paper))

  for (const paper of matching(approval).slice(0, SHOWN_RUNS)) {
    // The amount can't be null here: a missing one fails the condition gt 1000, so matching has
    // left such a paper out.
    const isForOwner = paper.amountGross! > CHEF_LIMIT
    const byOwner = `Freigabe Chefin: ${isForOwner ? `freigegeben von ${owner.account.name}` : 'nicht nötig'}`
    const byAdmin = `Freigabe Büro: ${isForOwner ? 'nicht nötig' : `freigegeben von ${admin.account.name}`}`
    addRun(big.id, paper, 'freigegeben', [
      { status: isForOwner ? 'done' : 'skipped', text: byOwner },
      { status: isForOwner ? 'skipped' : 'done', text: byAdmin },
      { status: 'done', text: 'Schlagwort „freigegeben“ gesetzt' },
    ])
  }
  for (const paper of matching(toolInvoices)) {
    // No task is made here. The run is linked to those the paper has already, and the list may be
    // empty.
    const made = tasks(owner).where('documentId', paper.id)
    addRun(
      tools.id,
      paper,
      'Aufgabe angelegt',
      [{ status: 'done', text: 'Aufgabe „Versandkosten klären“ angelegt' }],
      made.map(({ id }) => id),
    )
  }
}
