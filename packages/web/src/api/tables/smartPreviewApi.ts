import { post } from '../post'
import type { SmartQuery } from '@vandrel/shared'
import type { SmartPreview } from '@vandrel/shared/wire/documentRecord'
import { usablePage } from '../usableAnswer'

/** What a smart folder would find, before it is saved. */
export const smartPreviewApi = {
  preview: (query: SmartQuery, signal?: AbortSignal) =>
    post<SmartPreview>('/api/smart/preview', { query }, 'same', { signal }).then(usablePage),
}
