/*
 * Words the state of export and import runs and tells in which state a run is. The predicates
 * isAtWork and isDownloadable sort the states, and exportLine builds on both to choose icon, tone
 * and text.
 */
import type { ExportRun, ImportRun, ImportTreeNode } from '@vandrel/shared/wire/dataTransfer'
import { counted, formatInt } from '@/platform/format'

export const RUN_POLL_MS = 3000

/** The server is at it, or will be soon. */
export const isAtWork = (run: ExportRun | ImportRun | null | undefined) =>
  run?.status === 'queued' || run?.status === 'running'

export const filesText = (count: number) => counted(count, 'Datei', 'Dateien')

/**
 * Exactly 1e9 bytes still read "1000 MB"; 1.5e9 become "1.5 GB", with a dot, since toFixed ignores
 * the locale.
 */
const exportSize = (bytes: number) =>
  bytes > 1e9 ? `${(bytes / 1e9).toFixed(1)} GB` : `${Math.max(1, Math.round(bytes / 1e6))} MB`

const expiry = new Intl.DateTimeFormat('de-DE', {
  day: '2-digit',
  month: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
})

export const isDownloadable = ({ status, expired }: ExportRun) => status === 'done' && !expired

export function exportLine(run: ExportRun) {
  // Running and failed exports must be handled before the check for a download, which they do not
  // pass either; they would otherwise be reported as expired.
  if (isAtWork(run)) return { icon: 'hourglass-half', text: 'Ich packe gerade zusammen …' } as const
  if (run.status === 'failed') {
    return {
      icon: 'triangle-exclamation',
      tone: 'rose',
      text: run.error || 'Der Export hat nicht geklappt.',
    } as const
  }
  if (!isDownloadable(run)) return { text: 'Der letzte Export ist abgelaufen.' } as const
  // A missing date is parsed as an empty string and gives NaN, which is falsy, so the line then
  // names no end.
  const end = Date.parse(run.expiresAt ?? '')
  const until = end ? ` · abrufbar bis ${expiry.format(end)}` : ''
  return {
    icon: 'circle-check',
    tone: 'teal',
    text: `Fertig: ${filesText(run.fileCount)}, ${exportSize(run.totalBytes)}${until}`,
  } as const
}

export function stagingSummary({ total, duplicates, skipped }: ImportRun): string {
  const known = duplicates > 0 ? `, davon ${formatInt(duplicates)} schon in der Ablage oder doppelt` : ''
  const refused = skipped.length > 0 ? `, ${formatInt(skipped.length)} nicht annehmbar` : ''
  return `${filesText(total)}${known}${refused}.`
}

export function importResult({ filed, duplicates, failed }: ImportRun): string {
  const impossible = failed > 0 ? `, ${formatInt(failed)} nicht möglich` : ''
  return `Fertig: ${formatInt(filed)} abgelegt, ${counted(duplicates, 'Dublette', 'Dubletten')} übersprungen${impossible}.`
}

/** The old folders that can be given a target: the top ones, each followed by those right below it. */
export function folderRows(tree: ImportTreeNode) {
  const row = ({ name, path, total, duplicates }: ImportTreeNode, level: number) => ({
    name,
    path,
    level,
    meta: filesText(total) + (duplicates > 0 ? ` · ${formatInt(duplicates)} doppelt` : ''),
  })
  // A top folder A with children B and C gives the rows A, B, C with levels 0, 1, 1. The root
  // itself and anything deeper get no row.
  return tree.children.flatMap((top) => [row(top, 0), ...top.children.map((below) => row(below, 1))])
}
