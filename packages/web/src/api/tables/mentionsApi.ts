/*
 * Finds things that can be mentioned by a search text, and exchanges references for their items.
 * Neither call checks the shape of the answer.
 */
import { post } from '../post'
import type { MentionKind, MentionRef } from '@vandrel/shared'
import type { FoundMentions, MentionItem } from '@vandrel/shared/wire/mentions'
import { apiRequest } from '@/api/client'

export const mentionsApi = {
  // `['a', 'b']` travels as the single parameter `a,b`; without `kinds` the value is undefined.
  search: (q: string, kinds?: readonly MentionKind[], signal?: AbortSignal) =>
    apiRequest<{ groups: FoundMentions[] }>('GET', '/api/mentions', {
      query: { q, kinds: kinds?.join(',') },
      signal,
    }),
  /** At most 100 at a time. */
  resolve: (refs: readonly MentionRef[]) =>
    post<{ items: MentionItem[] }>('/api/mentions/resolve', { refs }, 'same'),
}
