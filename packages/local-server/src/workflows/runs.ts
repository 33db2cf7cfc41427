import {
  addDays,
  describeStep,
  stripApprovalPrefix,
  todayIso,
  type ApprovalStep,
  type WorkflowStep,
} from '@vandrel/shared'
import type { WorkflowRunDetail, WorkflowRunEntry } from '@vandrel/shared/wire/workflows'
import { automationSettings } from '../automations/settings'
import { caseNamed } from '../cases/cases'
import { firmTable, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import {
  changeDocument,
  documents,
  documentsOf,
  visibleWithDocument,
  type StoredDocument,
} from '../documents/documents'
import { newTags } from '../documents/newTags'
import { intoProject } from '../folders/outOfSight'
import { groups } from '../groups/groups'
import { Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { approverFor } from '../people/standIns'
import { approversOf, isToDecideAnew, tellApprovers } from '../tasks/approvals'
import { addTask, tasks, type StoredTask } from '../tasks/tasks'
import { allHold, fits } from './conditions'
import { workflows, type StoredWorkflow } from './workflows'

export interface StoredRun extends WorkflowRunDetail {
  workflowId: string
  documentId: string
  /** The tasks that it has made. It waits for the decision on the last one. */
  taskIds: string[]
  /** The steps that are still to come. */
  rest: readonly WorkflowStep[]
  /** Approvals that the paper didn't need when their turn came. */
  spared?: readonly ApprovalStep[]
}

export const runs = firmTable<StoredRun>('workflowRuns', {
  missing: 'Diesen Lauf gibt es nicht mehr.',
  visibleTo: visibleWithDocument,
})

/** What this server notices; the other triggers need a clock or a form. */
export type PaperEvent = 'document.received' | 'document.filed'
const OTHER_EVENTS = ['field.changed', 'form.submitted', 'date', 'watchdog', 'schedule']

/** Every unknown event means that a document arrives. */
export const paperEventOf = ({ definition: { trigger } }: Pick<StoredWorkflow, 'definition'>) => {
  if (OTHER_EVENTS.includes(trigger.event)) return null
  return trigger.event === 'document.filed' ? trigger.event : 'document.received'
}

/**
 * Starts every workflow that waits for this to happen to such a document; after a correction, those that fit only since, or
 * that have to decide again.
 */
export function startMatching(
  scope: Firm,
  documentId: string,
  event: PaperEvent,
  uncorrected?: StoredDocument,
) {
  const firm = wholeFirm(scope)
  const { paused, autoStart, optedOut } = automationSettings(firm)
  if (paused) return
  const document = documents(firm).require(documentId)
  const matching = workflows(firm)
    .where('enabled', true)
    .filter((workflow) => paperEventOf(workflow) === event && fits(firm, workflow.definition, document))
    .filter(
      ({ id, definition }) =>
        !uncorrected ||
        !fits(firm, definition, uncorrected) ||
        isOutdated(firm, lastRun(firm, id, document), document),
    )
  for (const { id, name } of matching) {
    if (autoStart && !optedOut.includes(document.createdBy)) startWorkflow(firm, id, document)
    else tell(firm, document, `Der Ablauf „${name}“ würde passen`)
  }
}

/** For the papers that came while nothing was to start. */
export function startMissed(firm: Firm, since: string) {
  for (const { id, status, createdAt } of documentsOf(wholeFirm(firm))) {
    if (createdAt < since || !['filed', 'needs_review'].includes(status)) continue
    startMatching(firm, id, 'document.received')
    if (status === 'filed') startMatching(firm, id, 'document.filed')
  }
}

const lastRun = (firm: Firm, workflowId: string, { id }: StoredDocument) =>
  runs(firm)
    .where('documentId', id)
    .findLast((run) => run.workflowId === workflowId)

function isOutdated(firm: Firm, run: StoredRun | undefined, document: StoredDocument) {
  const asked = (run?.taskIds ?? []).flatMap((id) => tasks(firm).get(id) ?? [])
  return isToDecideAnew(asked, document)
}

/**
 * Starts a workflow that is on, once for each document, unless that has changed since in what was decided on. Gives the
 * document as it is afterwards.
 */
export function startWorkflow(scope: Firm, workflowId: string, document: StoredDocument) {
  const firm = wholeFirm(scope)
  const workflow = workflows(firm).get(workflowId)
  const former = lastRun(firm, workflowId, document)
  const ranBefore = former && !isOutdated(firm, former, document)
  if (!workflow?.enabled || ranBefore || automationSettings(firm).paused) return document

  const isOfFormer = (tag: string) =>
    workflow.definition.steps.some((step) => step.kind === 'tag' && step.tag === tag)
  if (former && document.tags.some(isOfFormer)) {
    const tags = document.tags.filter((tag) => !isOfFormer(tag))
    changeDocument(firm, document.id, { tags }, ['document.tagged', 'Schlagworte geändert'])
  }
  tell(firm, document, `Ablauf „${workflow.name}“ gestartet`)
  proceed(
    firm,
    runs(firm).add({
      workflowId,
      documentId: document.id,
      trigger: document.title,
      status: 'running',
      result: '',
      createdAt: new Date().toISOString(),
      entries: [],
      taskIds: [],
      rest: workflow.definition.steps,
    }),
  )
  return documents(firm).require(document.id)
}

const tell = (firm: Firm, { id, createdBy, title }: StoredDocument, heading: string) =>
  notify(firm, createdBy, { kind: 'workflow', title: heading, body: title, href: `/dokument/${id}` })

const DECISIONS = new Map<StoredTask['status'], string>([
  ['approved', 'freigegeben'],
  ['rejected', 'abgelehnt'],
  ['dismissed', 'zurückgezogen'],
])

/** Goes on, or ends, once somebody has decided on the approval that a run waits for, or has withdrawn it. */
export function continueRun(session: Session, { id, status, requestedBy }: StoredTask) {
  const firm = wholeFirm(session)
  const run = runs(firm)
    .where('status', 'waiting')
    .find(({ taskIds }) => taskIds.at(-1) === id)
  const decision = DECISIONS.get(status)
  if (!run || !decision) return
  const isApproved = status === 'approved'
  const document = documents(firm).get(run.documentId)
  const refused = status === 'rejected' && document
  // Whoever handed it in would have it paid all the same.
  if (refused && ![requestedBy, session.account.id].includes(refused.createdBy))
    tell(firm, refused, `${session.account.name} hat abgelehnt`)
  const asked = run.entries.at(-1)!.text.split(':')[0]
  const decided: WorkflowRunEntry = {
    status: isApproved ? 'done' : 'info',
    text: `${asked}: ${decision} von ${session.account.name}`,
  }
  // Its amount may have been corrected since.
  const isNeeded = ({ when }: ApprovalStep) => document !== undefined && allHold(firm, when, document)
  const { spared = [] } = run
  proceed(firm, {
    ...run,
    result: decision,
    entries: [...run.entries.slice(0, -1), decided],
    rest: isApproved ? [...spared.filter(isNeeded), ...run.rest] : [],
    spared: spared.filter((step) => !isNeeded(step)),
  })
}

export const CANT_WAIT = 'Auf diesem Rechner können Abläufe nicht warten.'

interface Outcome extends WorkflowRunEntry {
  /** How the run tells of it in its list. */
  result?: string
  taskId?: string
}

/** Carries out steps until one has to wait. */
function proceed(firm: Firm, run: StoredRun) {
  const entries = [...run.entries]
  const taskIds = [...run.taskIds]
  const spared = [...(run.spared ?? [])]
  let { result } = run
  for (const [at, step] of run.rest.entries()) {
    const outcome = tryOut(firm, run, step)
    entries.push({ status: outcome.status, text: outcome.text })
    if (outcome.taskId) taskIds.push(outcome.taskId)
    if (step.kind === 'approval' && outcome.status === 'skipped') spared.push(step)
    result = outcome.result ?? result
    if (step.kind === 'wait') break // what comes after it must not happen at once
    if (outcome.status === 'waiting') {
      const rest = run.rest.slice(at + 1)
      return runs(firm).put({ ...run, entries, taskIds, spared, result, rest, status: 'waiting' })
    }
  }
  const has = (status: WorkflowRunEntry['status']) => entries.some((entry) => entry.status === status)
  const status = has('error') ? 'error' : has('done') || has('info') ? 'done' : 'skipped'
  const failure = entries.find((entry) => entry.status === 'error')?.text.replace(/^Fehler: /, '')
  const document = documents(firm).get(run.documentId)
  // They have read that it has started, and would look for the paper where it should have gone.
  if (failure && document)
    tell(firm, document, `Ablauf „${workflows(firm).get(run.workflowId)?.name}“: ${failure}`)
  return runs(firm).put({
    ...run,
    entries,
    taskIds,
    status,
    result: failure ?? (result || 'nichts zu tun'), // what went wrong comes first
    rest: [],
  })
}

/** A step that fails is told in its run. It must not undo the reading or the approval that has led to it. */
function tryOut(firm: Firm, run: StoredRun, step: WorkflowStep): Outcome {
  try {
    return carryOut(firm, run, step)
  } catch (error) {
    if (!(error instanceof Refusal)) console.error(`Ablauf ${run.workflowId}:`, error)
    const reason = error instanceof Refusal ? error.message : 'Dieser Schritt lässt sich nicht ausführen.'
    return { status: 'error', text: `Fehler: ${reason}` }
  }
}

function carryOut(firm: Firm, run: StoredRun, step: WorkflowStep): Outcome {
  const { workflowId, documentId } = run
  const document = documents(firm).require(documentId)
  const detail = `Ablauf „${workflows(firm).get(workflowId)?.name ?? 'gelöscht'}“`
  switch (step.kind) {
    case 'approval':
      return askForApproval(firm, document, step, detail, approversBefore(firm, run))
    case 'task': {
      const dueDate = step.dueInDays == null ? null : addDays(todayIso(), step.dueInDays)
      const { id } = addTask(firm, {
        kind: step.taskKind,
        title: step.label,
        detail: `${document.title} · ${detail}`, // several of one day would read the same
        dueDate,
        documentId,
      })
      return {
        status: 'done',
        text: `Aufgabe „${step.label}“ angelegt`,
        result: 'Aufgabe angelegt',
        taskId: id,
      }
    }
    case 'tag': {
      const tags = [...document.tags, ...newTags(document.tags, [step.tag])]
      changeDocument(firm, documentId, { tags }, ['document.tagged', 'Schlagworte geändert'])
      return { status: 'done', text: `Schlagwort „${step.tag}“ gesetzt`, result: 'Schlagwort gesetzt' }
    }
    case 'move_to_case': {
      const project = caseNamed(firm, step.caseName)
      if (!project) return { status: 'error', text: noProject(step.caseName) }
      const event = ['document.moved', `Im Projekt „${project.name}“ abgelegt`] as [string, string]
      const changes = { ...intoProject(firm, document, project.id), lentCase: null }
      changeDocument(firm, documentId, changes, event)
      return { status: 'done', text: `In „${project.name}“ abgelegt`, result: 'abgelegt' }
    }
    case 'wait':
      return { status: 'error', text: `Fehler: ${CANT_WAIT}` }
    default: {
      const title = describeStep(step)?.title.replace(/^Dann: /, '') ?? 'Unbekannter Schritt'
      return { status: 'skipped', text: `${title}: übersprungen, das kann dieser Server nicht` }
    }
  }
}

export const noProject = (name: string) => `Fehler: Ein Projekt „${name}“ gibt es nicht`

export const approvalName = ({ label }: ApprovalStep) => stripApprovalPrefix(label) || label

/** What a filing zone has asked of the same person already: they decide once, and the run waits for that. */
const looseApproval = (firm: Firm, { id }: StoredDocument, assigneeId: string | null) =>
  tasks(firm)
    .where('documentId', id)
    .find(
      (task) =>
        task.kind === 'approve' &&
        task.status === 'open' &&
        assigneeId !== null &&
        (task.insteadOf ?? task.assigneeId) === assigneeId &&
        !runs(firm)
          .where('status', 'waiting')
          .some(({ taskIds }) => taskIds.at(-1) === task.id),
    )

/** Who has approved in this run: a second approval is meant for a second pair of eyes. */
const approversBefore = (firm: Firm, { taskIds }: StoredRun) =>
  taskIds.flatMap((id) => {
    const task = tasks(firm).get(id)
    return (task?.status === 'approved' && task.assigneeId) || []
  })

function askForApproval(
  firm: Firm,
  document: StoredDocument,
  step: ApprovalStep,
  detail: string,
  before: readonly string[],
): Outcome {
  const approval = `Freigabe ${approvalName(step)}`
  if (!allHold(firm, step.when, document)) return { status: 'skipped', text: `${approval}: nicht nötig` }
  const named = groups(firm).get(step.groupId)
  const toGroup = { title: '', documentId: document.id, assigneeId: null, groupId: named?.id }
  const group = named && approversOf(firm, toGroup).length > 0 ? named : undefined
  const wantedId = group ? null : approverFor(firm, step, document, before)
  const asksAlready = looseApproval(firm, document, wantedId)
  const task = asksAlready
    ? tasks(firm).patch(asksAlready.id, { detail })
    : addTask(
        firm,
        {
          kind: 'approve',
          title: `${document.title} freigeben`,
          detail,
          documentId: document.id,
          assigneeId: wantedId,
          groupId: group?.id,
        },
        (standIn) => !before.includes(standIn.account.id),
      )
  if (!asksAlready) tellApprovers(firm, task)
  const text = `${approval}: ${waitingText(firm, task)}`
  return { status: 'waiting', text, result: 'Freigabe offen', taskId: task.id }
}

function waitingText(firm: Firm, { assigneeId, groupId, insteadOf }: StoredTask) {
  const nameOf = (userId: string | null) => accounts(firm.server).get(userId)?.name
  const asked = groups(firm).get(groupId)?.name ?? nameOf(assigneeId) ?? 'alle, die freigeben dürfen'
  return `wartet auf ${asked}${insteadOf ? ` (Vertretung von ${nameOf(insteadOf)})` : ''}`
}

/** The approval that a run waits for may have passed to somebody else since it was asked for. */
export function entriesOf(scope: Firm, { status, entries, taskIds }: StoredRun): WorkflowRunEntry[] {
  const firm = wholeFirm(scope)
  const task = status === 'waiting' && tasks(firm).get(taskIds.at(-1))
  if (!task) return entries
  const text = entries.at(-1)!.text.replace(/wartet auf .*$/, () => waitingText(firm, task))
  return [...entries.slice(0, -1), { status, text }]
}
