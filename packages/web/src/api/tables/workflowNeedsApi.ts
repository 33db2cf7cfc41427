import type { FieldSetUse } from '@vandrel/shared'
import type { WorkflowNeed } from '@vandrel/shared/wire/documentRecord'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'

/** The values that a document lacks for its next use. */
export const workflowNeedsApi = {
  get: (docId: string, need: FieldSetUse, signal?: AbortSignal) =>
    apiRequest<WorkflowNeed>('GET', path`/api/documents/${docId}/needs`, { query: { need }, signal }),
  /** `values` holds the typed text of each field key; the answer may hold the next question. */
  answer: (docId: string, need: FieldSetUse, values: Record<string, string>) =>
    post<WorkflowNeed>(path`/api/documents/${docId}/needs`, { need, values }, 'same'),
}
