/*
 * Gives runs and their steps the look that belongs to their status, and runs a short time.
 * `runStatus` looks only at the table's own keys, so a word such as "constructor" gets the gray
 * fallback instead of something inherited from `Object`.
 */
import type { Tone } from '@vandrel/shared'
import type { WorkflowRun, WorkflowRunEntry } from '@vandrel/shared/wire/workflows'
import { formatClock, formatDayMonth } from '@/platform/time'

/**
 * Typed by the status union, so a status added there doesn't compile until it has a look here.
 */
export const RUN_STATUS: Readonly<
  Record<WorkflowRun['status'], { label: string; tone: Tone; icon: string }>
> = {
  done: { label: 'Erledigt', tone: 'gray', icon: 'circle-check' },
  waiting: { label: 'Wartet', tone: 'yellow', icon: 'clock' },
  running: { label: 'Läuft', tone: 'violet', icon: 'circle-notch' },
  skipped: { label: 'Übersprungen', tone: 'gray', icon: 'ban' },
  error: { label: 'Fehler', tone: 'rose', icon: 'triangle-exclamation' },
}

export const RUN_ENTRY_ICONS: Readonly<Record<WorkflowRunEntry['status'], string>> = {
  done: 'check',
  skipped: 'ban',
  waiting: 'clock',
  error: 'triangle-exclamation',
  info: 'circle-info',
}

/** A status that only a newer server knows shows its own word. */
export const runStatus = (status: string) =>
  Object.hasOwn(RUN_STATUS, status)
    ? RUN_STATUS[status as WorkflowRun['status']]
    : { label: status, tone: 'gray' as const, icon: 'circle-info' }

/** "12.03. 08:02"; empty for a time that can't be read. */
export const formatRunTime = (iso: string) => `${formatDayMonth(iso)} ${formatClock(iso)}`.trim()
