import { randomUUID } from 'node:crypto'
import type { HistoryEntry } from './document'

/** A line of the document's protocol; without a person the server itself did it. */
export function historyEntry(action: string, label: string, person?: { name: string }): HistoryEntry {
  return {
    id: randomUUID(),
    action,
    label,
    actor: person?.name ?? 'Vandrel',
    actorKind: person ? 'user' : 'system',
    at: new Date().toISOString(),
  }
}
