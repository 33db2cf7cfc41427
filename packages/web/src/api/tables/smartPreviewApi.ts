import type { SmartQuery } from '@vandrel/shared'
import type { SmartPreview } from '@vandrel/shared/wire/documentRecord'
import { apiRequest } from '../client'
import { usablePage } from '../usableAnswer'

/** What a smart folder would find, before it is saved. */
export const smartPreviewApi = {
  preview: (query: SmartQuery, signal?: AbortSignal) =>
    apiRequest<SmartPreview>('POST', '/api/smart/preview', { body: { query }, signal }).then(usablePage),
}
