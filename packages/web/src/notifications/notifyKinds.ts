/*
 * Holds the German label and the icon name of each notification kind, and derives the list of
 * kinds and the check for unknown values from the labels. Both tables are typed by kind, so a new
 * one doesn't compile until each has its entry.
 */
import type { NotificationKind } from '@vandrel/shared/wire/notifications'

export const NOTIFY_KIND_LABELS: Readonly<Record<NotificationKind, string>> = {
  document: 'Neue Dokumente',
  review: 'Zum Prüfen',
  approval: 'Freigaben',
  task: 'Aufgaben',
  workflow: 'Abläufe',
  schedule: 'Zeitplan',
  mail: 'Mails',
  deadline: 'Fristen',
  error: 'Fehler',
  info: 'Hinweise',
}

export const NOTIFY_KIND_ICONS: Readonly<Record<NotificationKind, string>> = {
  document: 'file-lines',
  review: 'magnifying-glass',
  approval: 'circle-check',
  task: 'list-check',
  workflow: 'diagram-project',
  schedule: 'clock',
  mail: 'envelope',
  deadline: 'calendar-day',
  error: 'triangle-exclamation',
  info: 'circle-info',
}

export const NOTIFY_KINDS = Object.keys(NOTIFY_KIND_LABELS) as readonly NotificationKind[]

/**
 * Compares with the list's own entries, so an inherited property name such as `toString` doesn't
 * pass.
 */
export const isNotifyKind = (kind: unknown): kind is NotificationKind =>
  NOTIFY_KINDS.some((known) => known === kind)
