import type { FieldSetUse } from '@vandrel/shared'
import type { WorkflowNeed } from '@vandrel/shared/wire/documentRecord'
import { apiRequest } from '../client'
import { path } from '../path'

/** The values that a document lacks for its next use. */
export const workflowNeedsApi = {
  get: (docId: string, need: FieldSetUse, signal?: AbortSignal) =>
    apiRequest<WorkflowNeed>('GET', path`/api/documents/${docId}/needs`, { query: { need }, signal }),
  /** `values` holds the typed text of each field key; the answer may hold the next question. */
  answer: (docId: string, need: FieldSetUse, values: Record<string, string>) =>
    apiRequest<WorkflowNeed>('POST', path`/api/documents/${docId}/needs`, { body: { need, values } }),
}
