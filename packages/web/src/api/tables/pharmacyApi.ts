/*
 * Fetches two pharmacy reports, one on the cold chain for a span of days and one on a recall by
 * batch. Both answers are checked with `usableRecord`, and an empty `pzn` is left out of the
 * query.
 */
import type { ColdChainReport, RecallReport } from '@vandrel/shared/wire/pharmacy'
import { apiRequest } from '../client'
import { usableRecord } from '../usableAnswer'

export const pharmacyApi = {
  /** Both days count. */
  coldChain: (von: string, bis: string, signal?: AbortSignal) =>
    apiRequest<ColdChainReport>('GET', '/api/apotheke/kuehlkette', { query: { von, bis }, signal }).then(
      usableRecord,
    ),
  /** Several batches are parted by commas. */
  recall: (charge: string, pzn?: string, signal?: AbortSignal) =>
    apiRequest<RecallReport>('GET', '/api/apotheke/rueckruf', {
      query: { charge, pzn: pzn || undefined },
      signal,
    }).then(usableRecord),
}
