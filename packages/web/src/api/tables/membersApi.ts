import type { FirmMember, InvitationAcceptance, InvitationPreview } from '@vandrel/shared/wire/people'
import type { AuthSession, LoginChallenge } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'

/** The people of the firm, and how invited ones join them. */
export const membersApi = {
  members: (signal?: AbortSignal) =>
    apiRequest<{ items: FirmMember[]; canManage: boolean }>('GET', '/api/members', { signal }),

  preview: (token: string) =>
    apiRequest<InvitationPreview>('GET', path`/api/auth/invites/${token}`, { auth: false }),
  /** An account with a second factor is asked for it before it gets its session. */
  accept: (token: string, body: InvitationAcceptance) =>
    apiRequest<AuthSession | LoginChallenge>('POST', path`/api/auth/invites/${token}/accept`, {
      body,
      auth: false,
    }),
}
