import type { VocabularyList, VocabularyItem } from '@vandrel/shared/wire/vocabulary'
import { apiRequest } from '../client'
import { path } from '../path'
import { usablePage } from '../usableAnswer'

/** The firm's own words. */
export const vocabularyApi = {
  list: (signal?: AbortSignal) =>
    apiRequest<VocabularyList>('GET', '/api/vocabulary', { signal }).then(usablePage),
  /** A term that is known already comes back with its old id. */
  add: (body: Pick<VocabularyItem, 'term' | 'kind'>) =>
    apiRequest<VocabularyItem>('POST', '/api/vocabulary', { body }),
  remove: (termId: string) => apiRequest('DELETE', path`/api/vocabulary/${termId}`),
}
