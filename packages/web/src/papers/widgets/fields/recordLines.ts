/*
 * Words two details of a document's record in brief: its safekeeping with the event count, and its
 * hash.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { formatDate } from '@/platform/time'

export function protocolLine({ createdAt, history }: Pick<DocumentDetail, 'createdAt' | 'history'>): string {
  const events =
    history.length === 1 ? '1 Ereignis im Protokoll' : `${history.length} Ereignisse im Protokoll`
  return `Original gesichert seit ${formatDate(createdAt)} · ${events}`
}

/**
 * By default nine characters become eight and "…", while eight stay whole.
 */
export const shortHash = (hash: string, length = 8) =>
  hash.length > length ? `${hash.slice(0, length)}…` : hash
