import type {
  FirmMember,
  Invitation,
  InvitationAcceptance,
  InvitationPreview,
  InvitationRequest,
  InviteResult,
} from '@vandrel/shared/wire/people'
import type { AuthSession, LoginChallenge, UserRole } from '@vandrel/shared/wire/session'
import { ignoring } from '@/platform/failures'
import { apiRequest } from '../client'
import { path } from '../path'
import { anew, inList, post } from '../post'
import { signInWith } from './signInWith'
import { publicUrl } from '../serverAddress'
import { isRefusal } from '../unsureCalls'
import { usablePage, usableRecord } from '../usableAnswer'

/** Father and son may bear one name: whoever opens a folder to one of them must see to whom. */
const toldApart = (members: readonly FirmMember[]) =>
  members.map((member) => {
    const { userId, name, email } = member
    const hasNamesake = members.some((other) => other.name === name && other.userId !== userId)
    return hasNamesake && email ? { ...member, name: `${name} (${email})` } : member
  })

/** The people of the firm, and how invited ones join them. */
export const membersApi = {
  async members(signal?: AbortSignal) {
    const answer = await apiRequest<{ items: FirmMember[]; canManage: boolean }>('GET', '/api/members', {
      signal,
    })
    return { ...answer, items: toldApart(usablePage(answer).items) }
  },
  setRole: (userId: string, role: UserRole) =>
    apiRequest<FirmMember>('PATCH', path`/api/members/${userId}`, { body: { role } }).then(usableRecord),
  remove: (userId: string) => apiRequest('DELETE', path`/api/members/${userId}`),

  invites: (signal?: AbortSignal): Promise<{ items: Invitation[] }> =>
    apiRequest<{ items: Invitation[] }>('GET', '/api/invites', { signal }).then(usablePage),
  /** The link is told only here. One for nobody in particular stays in the list, where it can be withdrawn. */
  async invite(body: InvitationRequest) {
    const { items: known } = await membersApi.invites()
    const lost = anew(inList(membersApi.invites, { email: body.email, role: body.role }, known), ({ id }) =>
      membersApi.revoke(id),
    )
    return post<InviteResult>('/api/invites', body, body.email ? lost : 'same').then(usableRecord)
  },
  revoke: (invitationId: string) => apiRequest('DELETE', path`/api/invites/${invitationId}`),

  preview: (token: string): Promise<InvitationPreview> =>
    apiRequest<InvitationPreview>('GET', path`/api/auth/invites/${token}`, { auth: false }).then(
      usableRecord,
    ),
  /** An account with a second factor is asked for it before it gets its session. */
  accept: (token: string, email: string, body: InvitationAcceptance) =>
    post<AuthSession | LoginChallenge>(
      path`/api/auth/invites/${token}/accept`,
      body,
      // A link is good for one person: once accepted, it has run out.
      {
        async find() {
          const isOpen = await membersApi.preview(token).then(() => true, ignoring(isRefusal))
          return isOpen ? undefined : signInWith(email, body.password)
        },
      },
      { auth: false },
    ).then(usableRecord),
}

/** What the invited person opens; `path` is the one that `invite` answered. */
export const inviteUrl = (path: string) => publicUrl(path)
