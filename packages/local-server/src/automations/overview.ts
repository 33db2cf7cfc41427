/*
 * Gathers what runs without a person starting it into one list for a session, workflows first and
 * schedules after them. Both kinds are mapped to the same item shape, so a client can show them
 * side by side. For workflows the light, the waiting tasks and the run count are worked out from
 * the stored runs; a schedule carries its last status and run times with it. Two small helpers
 * turn a workflow's trigger into a kind and a short text.
 */
import { describeTrigger, scheduleText, type WorkflowDefinition } from '@vandrel/shared'
import type { AutomationItem, AutomationOverview } from '@vandrel/shared/wire/automations'
import type { Session } from '../core/session'
import { hasNoOtherOwner } from '../people/colleagues'
import { schedules } from '../schedules/schedules'
import { openTasks } from '../tasks/tasks'
import { runs } from '../workflows/runs'
import { describeWorkflow } from '../workflows/describeWorkflow'
import { workflows, type StoredWorkflow } from '../workflows/workflows'
import { automationSettings } from './settings'

const MONTH_MS = 30 * 24 * 3_600_000

export function overviewOf(session: Session): AutomationOverview {
  const { paused } = automationSettings(session)
  return {
    items: [...workflowItems(session), ...scheduleItems(session)],
    paused,
    pausedReason: paused ? 'person' : null,
  }
}

/**
 * Gives ISO text because it is compared with stored ISO times as strings; in this format
 * alphabetical order is also the order in time.
 */
const monthAgo = () => new Date(Date.now() - MONTH_MS).toISOString()

function workflowItems(session: Session): AutomationItem[] {
  // Task ids the session still has open. A workflow's needsYou counts those of its runs' tasks
  // that are in this set, so three tasks with one still open give 1.
  const open = new Set(openTasks(session).map(({ id }) => id))

  return workflows(session)
    .list()
    .map((workflow) => {
      const { id, name, enabled, lastRunAt } = describeWorkflow(workflow, session)
      const own = runs(session).where('workflowId', id)
      // Finds the run behind lastRunAt by its equal creation time. Without such a run `last` is
      // undefined, and an enabled workflow shows 'ok'.
      const last = own.find(({ createdAt }) => createdAt === lastRunAt)
      return {
        id,
        source: 'workflow',
        name,
        enabled,
        triggerKind: triggerKindOf(workflow),
        triggerText: triggerTextOf(workflow.definition),
        needsYou: own.flatMap(({ taskIds }) => taskIds).filter((taskId) => open.has(taskId)).length,
        light: !enabled ? 'off' : last?.status === 'error' ? 'error' : 'ok',
        lastRunAt,
        nextRunAt: null,
        runs30: own.filter(({ createdAt }) => createdAt > monthAgo()).length,
      }
    })
}

/**
 * An empty text stays empty, as charAt and slice both give '' for it.
 */
const lowerFirst = (text: string) => text.charAt(0).toLowerCase() + text.slice(1)

function scheduleItems(session: Session): AutomationItem[] {
  return schedules(session)
    .list()
    .map(({ id, name, enabled, cadence, lastStatus, lastRunAt, nextRunAt, runTimes, ownerId }) => ({
      id,
      source: 'schedule',
      name,
      enabled,
      triggerKind: 'schedule',
      triggerText: `Zeitplan: ${lowerFirst(scheduleText(cadence))} Uhr`,
      needsYou: 0,
      light: !enabled ? 'off' : lastStatus === 'error' ? 'error' : 'ok',
      lastRunAt,
      nextRunAt,
      runs30: runTimes.filter((time) => time > monthAgo()).length,
      canEdit: hasNoOtherOwner(session, ownerId),
    }))
}

/** In the short form of which the client makes a sentence: "Lieferschein ohne Rechnung nach 14 Tagen". */
const triggerTextOf = (definition: WorkflowDefinition) =>
  describeTrigger(definition)
    .title.replace(/^Wenn: /, '')
    .replace(/ (nach \d+ Tag(?:en)?) (ohne Rechnung)$/, ' $2 $1')
    .replace(/ (\d+ Tage? nach \S+) (unbezahlt)$/, ' $2 $1')
    .replace(/ geändert wird$/, ' ändert sich')

/**
 * Events without a case of their own fall to 'event', so a new trigger that needs its own kind
 * must be added here.
 */
function triggerKindOf({ definition: { trigger } }: StoredWorkflow): AutomationItem['triggerKind'] {
  switch (trigger.event) {
    case 'date':
    case 'watchdog':
    case 'schedule':
      return trigger.event
    case 'form.submitted':
      return 'form'
    default:
      return 'event'
  }
}
