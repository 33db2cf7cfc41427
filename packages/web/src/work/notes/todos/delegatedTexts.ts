/*
 * Puts the state of a delegated task into one line of text, and translates its escalation days
 * into a choice and back.
 */
import { formatIsoDate } from '@vandrel/shared'
import type { DelegatedTask } from '@vandrel/shared/wire/tasks'
import { formatClock, formatDate } from '@/platform/time'

export const ESCALATION_CHOICES = [
  { value: 'off', label: 'Nicht eskalieren' },
  { value: '0', label: 'Gleich nach der Frist' },
  { value: '1', label: '1 Tag nach der Frist' },
  { value: '3', label: '3 Tage nach der Frist' },
  { value: '7', label: '1 Woche nach der Frist' },
]

export const escalationChoice = (task: DelegatedTask) => String(task.escalateAfterDays ?? 'off')

/**
 * Undoes `escalationChoice`: null became 'off' and is null again, while '0' gives 0, since a
 * string with a zero in it is truthy.
 */
export const escalationDays = (choice: unknown) => (!choice || choice === 'off' ? null : Number(choice))

export function delegatedLine({ assignee, dueDate, overdue, escalatedAt, followupAt }: DelegatedTask) {
  // Parts without a value drop out in the filter, so no separator is left over.
  return [
    `bei ${assignee.name}`,
    dueDate && `${overdue ? 'überfällig seit' : 'fällig'} ${formatIsoDate(dueDate)}`,
    escalatedAt && 'eskaliert',
    followupAt && `nachgefragt ${formatDate(followupAt)}, ${formatClock(followupAt)} Uhr`,
  ]
    .filter(Boolean)
    .join(' · ')
}
