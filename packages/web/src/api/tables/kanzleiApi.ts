import type { ConflictCheck, ConflictDecision } from '@vandrel/shared/wire/law'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableRecord } from '../usableAnswer'

/** What a law firm's screens ask of the server. */
export const kanzleiApi = {
  kollisionLaden: (id: string, signal?: AbortSignal) =>
    apiRequest<ConflictCheck>('GET', path`/api/kanzlei/kollision/${id}`, { signal }).then(usableRecord),
  entscheiden: (id: string, body: { decision: ConflictDecision; reason: string }) =>
    apiRequest<ConflictCheck>('POST', path`/api/kanzlei/kollision/${id}/entscheiden`, { body }).then(
      usableRecord,
    ),
}
