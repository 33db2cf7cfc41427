import type { AuthSession } from '@vandrel/shared/wire/session'
import type { SpaceEntry, SpaceList, SpaceOverviewItem } from '@vandrel/shared/wire/spaces'
import { apiRequest } from '../client'

/** The user's firms and the private space. */
export const spacesApi = {
  list: (signal?: AbortSignal) => apiRequest<SpaceList>('GET', '/api/spaces', { signal }),
  createPersonal: () =>
    apiRequest<{ space: SpaceEntry }>('POST', '/api/spaces/personal', { body: {}, timeoutMs: 60_000 }),
  /** Answers with a whole new session. */
  switchTo: (tenantId: string) =>
    apiRequest<AuthSession & { space: SpaceEntry }>('POST', '/api/auth/switch', { body: { tenantId } }),
  overview: (signal?: AbortSignal) =>
    apiRequest<{ items: SpaceOverviewItem[] }>('GET', '/api/spaces/overview', { signal }),
}
