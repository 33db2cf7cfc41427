import type { NoteSearchItem } from '@vandrel/shared/wire/notes'
import { apiRequest } from '../client'
import { usablePage } from '../usableAnswer'

export const notesApi = {
  search: (q: string, signal?: AbortSignal) =>
    apiRequest<{ items: NoteSearchItem[] }>('GET', '/api/notes/search', { query: { q }, signal }).then(
      usablePage,
    ),
}
