import type { VocabularyList, VocabularyItem } from '@vandrel/shared/wire/vocabulary'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage } from '../usableAnswer'

/** The firm's own words. */
export const vocabularyApi = {
  list: (signal?: AbortSignal) =>
    apiRequest<VocabularyList>('GET', '/api/vocabulary', { signal }).then(usablePage),
  /** A term that is known already comes back with its old id. */
  add: (body: Pick<VocabularyItem, 'term' | 'kind'>) => post<VocabularyItem>('/api/vocabulary', body, 'same'),
  remove: (termId: string) => apiRequest('DELETE', path`/api/vocabulary/${termId}`),
}
