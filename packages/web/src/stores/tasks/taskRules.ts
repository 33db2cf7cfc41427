import type { Tone } from '@vandrel/shared'
import type { Task, TaskAction } from '@vandrel/shared/wire/tasks'

/** How a kind of task or deadline is shown. */
export interface KindMeta {
  label: string
  icon: string
  tone: Tone
}

const CUSTOM_TASK: KindMeta = { label: 'Aufgabe', icon: 'circle-dot', tone: 'gray' }
const TASK_KINDS = new Map<string, KindMeta>([
  ['review', { label: 'Prüfen', icon: 'clipboard-check', tone: 'yellow' }],
  ['approve', { label: 'Freigeben', icon: 'stamp', tone: 'violet' }],
  ['reply', { label: 'Antworten', icon: 'envelope', tone: 'teal' }],
  ['pay', { label: 'Bezahlen', icon: 'wallet', tone: 'rose' }],
  ['sign', { label: 'Unterschreiben', icon: 'pen', tone: 'violet' }],
])

export const taskKindMeta = (kind: string) => TASK_KINDS.get(kind) ?? CUSTOM_TASK

/** Only leads to the task's document. */
export const isOpenAction = (actionId: string) => actionId === 'open'

/** Only opens the question to the supplier. */
export const isInquiryAction = (actionId: string) => actionId === 'inquiry'

/** An approval is decided, never just ticked off. */
export const canRunTaskAction = (kind: string | undefined, actionId: string) =>
  kind !== 'approve' || (actionId !== 'done' && actionId !== 'confirm')

export function taskActionsFor({ kind, actions }: Task): TaskAction[] {
  if (kind !== 'approve') return actions
  const hasReject = actions.some(({ id }) => id === 'reject')
  return actions
    .filter(({ id }) => canRunTaskAction(kind, id) && !(hasReject && id === 'dismiss'))
    .map((action) => (action.id === 'dismiss' ? { ...action, label: 'Ablehnen', primary: false } : action))
}

/** Whoever asked for the approval is told at once. */
export const isRejection = (actionId: string, kind?: string) =>
  actionId === 'reject' || (kind === 'approve' && actionId === 'dismiss')

export function taskActionToast(actionId: string, kind?: string): string {
  if (kind === 'approve' && actionId === 'approve') return 'Freigegeben.'
  if (isRejection(actionId, kind)) return 'Abgelehnt.'
  if (actionId === 'snooze') return 'Okay, ich erinnere Dich später.'
  return actionId === 'dismiss' ? 'Okay, das lasse ich weg.' : 'Erledigt.'
}

/** The earliest due day first, then those without one, the newest first. */
export const sortTasks = (tasks: readonly Task[]) =>
  [...tasks].sort((a, b) => {
    if (a.dueDate && b.dueDate) return a.dueDate.localeCompare(b.dueDate)
    if (a.dueDate || b.dueDate) return a.dueDate ? -1 : 1
    return b.createdAt.localeCompare(a.createdAt)
  })
