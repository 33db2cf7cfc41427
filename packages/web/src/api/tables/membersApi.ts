import type { FirmMember } from '@vandrel/shared/wire/people'
import { apiRequest } from '../client'

/** The people of the firm. */
export const membersApi = {
  members: (signal?: AbortSignal) =>
    apiRequest<{ items: FirmMember[]; canManage: boolean }>('GET', '/api/members', { signal }),
}
