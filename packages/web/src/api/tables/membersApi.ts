import type {
  FirmMember,
  Invitation,
  InvitationAcceptance,
  InvitationPreview,
  InvitationRequest,
  InviteResult,
} from '@vandrel/shared/wire/people'
import type { AuthSession, LoginChallenge, UserRole } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { publicUrl } from '../serverAddress'
import { usablePage, usableRecord } from '../usableAnswer'

/** The people of the firm, and how invited ones join them. */
export const membersApi = {
  members: (signal?: AbortSignal) =>
    apiRequest<{ items: FirmMember[]; canManage: boolean }>('GET', '/api/members', { signal }).then(
      usablePage,
    ),
  setRole: (userId: string, role: UserRole) =>
    apiRequest<FirmMember>('PATCH', path`/api/members/${userId}`, { body: { role } }).then(usableRecord),
  remove: (userId: string) => apiRequest('DELETE', path`/api/members/${userId}`),

  invites: (signal?: AbortSignal) =>
    apiRequest<{ items: Invitation[] }>('GET', '/api/invites', { signal }).then(usablePage),
  invite: (body: InvitationRequest) => post<InviteResult>('/api/invites', body, 'same').then(usableRecord),
  revoke: (invitationId: string) => apiRequest('DELETE', path`/api/invites/${invitationId}`),

  preview: (token: string) =>
    apiRequest<InvitationPreview>('GET', path`/api/auth/invites/${token}`, { auth: false }).then(
      usableRecord,
    ),
  /** An account with a second factor is asked for it before it gets its session. */
  accept: (token: string, body: InvitationAcceptance) =>
    post<AuthSession | LoginChallenge>(path`/api/auth/invites/${token}/accept`, body, 'same', {
      auth: false,
    }).then(usableRecord),
}

/** What the invited person opens; `path` is the one that `invite` answered. */
export const inviteUrl = (path: string) => publicUrl(path)
