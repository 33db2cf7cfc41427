import { apiRequest } from '../client'
import { path } from '../path'

/** Work that the server leaves to a language model only when somebody looks at it. */
export const savingsApi = {
  /** `generated` tells that the summary has just been written. */
  summaryOnOpen: (documentId: string) =>
    apiRequest<{ generated: boolean }>('POST', path`/api/documents/${documentId}/summary`),
}
