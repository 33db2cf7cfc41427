/*
 * Lists the spaces a user can work in, creates the private one and switches between them. Answers
 * go to the caller without a `usable…` check, and the session that `switchTo` brings is not stored
 * here: the caller must adopt it.
 */
import type { AuthSession } from '@vandrel/shared/wire/session'
import type { SpaceEntry, SpaceList, SpaceOverviewItem } from '@vandrel/shared/wire/spaces'
import { apiRequest } from '../client'
import { post } from '../post'

/** The user's firms and the private space. */
export const spacesApi = {
  list: (signal?: AbortSignal) => apiRequest<SpaceList>('GET', '/api/spaces', { signal }),
  createPersonal: () =>
    post<{ space: SpaceEntry }>('/api/spaces/personal', {}, 'same', { timeoutMs: 60_000 }),
  /** Answers with a whole new session. */
  switchTo: (tenantId: string) =>
    post<AuthSession & { space: SpaceEntry }>('/api/auth/switch', { tenantId }, 'same'),
  overview: (signal?: AbortSignal) =>
    apiRequest<{ items: SpaceOverviewItem[] }>('GET', '/api/spaces/overview', { signal }),
}
