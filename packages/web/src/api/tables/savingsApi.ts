import type { SavingsReport } from '@vandrel/shared/wire/ai'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'

/** Work that the server does without a language model, in batches, or only when somebody looks at it. */
export const savingsApi = {
  get: (signal?: AbortSignal) =>
    apiRequest<SavingsReport>('GET', '/api/ai/savings', { signal }).then(usableRecord),
  setSparMode: (sparMode: boolean) =>
    apiRequest<SavingsReport>('PUT', '/api/ai/savings', { body: { sparMode } }).then(usableRecord),
  deleteLayout: (layoutId: string) =>
    apiRequest<SavingsReport>('DELETE', path`/api/ai/layouts/${layoutId}`).then(usableRecord),
  /** `generated` tells that the summary has just been written. */
  summaryOnOpen: (documentId: string) =>
    post<{ generated: boolean }>(path`/api/documents/${documentId}/summary`, undefined, 'same'),
}
