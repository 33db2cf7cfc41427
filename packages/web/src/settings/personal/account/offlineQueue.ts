/*
 * Puts the state of the offline queue into German: the size of a capture, what is waiting or has
 * failed, and how an attempt to send went. The functions work only on the numbers and lists they
 * are given and read no store.
 */
import { formatNumber } from '@vandrel/shared'
import type { CaptureSummary } from '@/offline/captureSummary'
import { counted } from '@/platform/format'

/**
 * Binary, to match the division by 1024 for kilobytes.
 */
const MEGABYTE = 1_048_576

export function captureSizeText(bytes: number): string {
  // At least 1 KB, so that a tiny or empty capture doesn't read as 0 KB.
  if (bytes < MEGABYTE) return `${Math.max(1, Math.round(bytes / 1024))} KB`
  // Rounded to one decimal: 1,572,864 bytes become 1.5, written as "1,5 MB".
  return `${formatNumber(Math.round((bytes / MEGABYTE) * 10) / 10)} MB`
}

/** "1 Erfassung wartet auf Netz · 1 ist fehlgeschlagen · Noch nicht übertragen: 1 Formular" */
export function queueStateText(pending: number, failed: number, elsewhere: readonly string[] = []): string {
  // A part that doesn't apply is `false` and is filtered out before joining, so no stray separator
  // remains.
  const parts = [
    pending > 0 && counted(pending, 'Erfassung wartet auf Netz', 'Erfassungen warten auf Netz'),
    failed > 0 && counted(failed, 'ist fehlgeschlagen', 'sind fehlgeschlagen'),
    elsewhere.length > 0 && `Noch nicht übertragen: ${elsewhere.join(', ')}`,
  ]
  return parts.filter(Boolean).join(' · ') || 'Nichts wartet – alles ist übertragen.'
}

/** What became of the captures that were to be sent. One that has left the queue has arrived. */
export function offlineQueueSummary(
  askedIds: readonly string[],
  captures: readonly Pick<CaptureSummary, 'clientId' | 'status'>[],
) {
  // A set, as an id that is asked for twice would otherwise count as two captures sent.
  const asked = new Set(askedIds)
  const present = captures.filter(({ clientId }) => asked.has(clientId))
  const failed = present.filter(({ status }) => status === 'failed').length
  // Whatever hasn't failed counts as waiting, including a capture that is just being uploaded.
  const waiting = present.length - failed
  const sent = asked.size - present.length
  // Failed captures stay in the queue, so only an empty rest means that all went through.
  if (present.length === 0) return { sent, failed, waiting, ok: true, text: 'Alles übertragen.' }
  const parts = [
    sent > 0 && `${sent} übertragen`,
    failed > 0 && `${failed} fehlgeschlagen`,
    waiting > 0 && counted(waiting, 'wartet noch', 'warten noch'),
  ]
  return { sent, failed, waiting, ok: false, text: `${parts.filter(Boolean).join(', ')}.` }
}
