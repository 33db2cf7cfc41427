import type { TwoFactorEnrolment, TwoFactorState } from '@vandrel/shared/wire/accounts'
import type {
  DocumentReview,
  HandoverPreview,
  MyPersonSettings,
  PeopleGroup,
  PersonRights,
  StandInEntry,
  ViewAsResult,
} from '@vandrel/shared/wire/people'
import type { AuthSession } from '@vandrel/shared/wire/session'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, isMadeFrom, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/**
 * Stands outside the table so that the lookup in `createGroup` can call it directly; the table
 * exposes the same function.
 */
const groups = (signal?: AbortSignal) =>
  apiRequest<{ items: PeopleGroup[] }>('GET', '/api/groups', { signal }).then(usablePage)

/** Colleagues and groups, stand-ins and handover, reviews, and one's own second factor. */
export const peopleApi = {
  groups,
  createGroup: (body: { name: string; userIds: string[] }) =>
    post<PeopleGroup>('/api/groups', body, {
      isHarmless: true,
      // A group fits when its name matches and it has exactly the members asked for. Names alone
      // would not do, as the answer is taken for the group just requested.
      async find() {
        const { items } = await groups()
        // Equal length plus inclusion compares the two as sets, whatever their order: for `['a',
        // 'b']`, members b and a fit, while a, b and c fail on the length. This relies on
        // `userIds` holding no duplicates, since `['a', 'a']` would not fit a group of one.
        const isAsked = ({ members }: PeopleGroup) =>
          members.length === body.userIds.length &&
          members.every(({ userId }) => body.userIds.includes(userId))
        return items.filter(isMadeFrom({ name: body.name })).find(isAsked)
      },
    }).then(usableRecord),
  // Takes the members only; a group's name cannot be changed through this table.
  updateGroup: (id: string, body: { userIds: string[] }) =>
    apiRequest<PeopleGroup>('PATCH', path`/api/groups/${id}`, { body }).then(usableRecord),
  deleteGroup: (id: string) => apiRequest('DELETE', path`/api/groups/${id}`),

  mySettings: (signal?: AbortSignal) =>
    apiRequest<MyPersonSettings>('GET', '/api/people/me/settings', { signal }),
  setMySettings: (body: Partial<MyPersonSettings>) =>
    apiRequest<MyPersonSettings>('PUT', '/api/people/me/settings', { body }),

  setStandIn: (userId: string, standInId: string | null) =>
    apiRequest('PUT', path`/api/people/${userId}/stand-in`, { body: { standInId } }),
  standIns: (signal?: AbortSignal) =>
    apiRequest<{ items: StandInEntry[] }>('GET', '/api/people/stand-ins', { signal }).then(usablePage),
  setAccessUntil: (userId: string, until: string | null) =>
    apiRequest('PUT', path`/api/people/${userId}/access-until`, { body: { until } }),
  handoverPreview: (userId: string, signal?: AbortSignal) =>
    apiRequest<HandoverPreview>('GET', path`/api/people/${userId}/handover`, { signal }).then(usableRecord),
  // Sends `confirm: true` by itself, so the user must have agreed beforehand; `handoverPreview` is
  // the reading call to show first.
  handover: (userId: string, toUserId: string) =>
    post<object>(path`/api/people/${userId}/handover`, { toUserId, confirm: true }, 'same').then(
      usableRecord,
    ),
  rights: (userId: string, signal?: AbortSignal) =>
    apiRequest<PersonRights>('GET', path`/api/people/${userId}/rights`, { signal }).then(usableRecord),
  viewAs: (userId: string, q: string, signal?: AbortSignal) =>
    apiRequest<ViewAsResult>('GET', path`/api/people/${userId}/view-as`, { query: { q }, signal }).then(
      usableRecord,
    ),

  reviews: (documentId: string, signal?: AbortSignal): Promise<{ items: DocumentReview[] }> =>
    apiRequest<{ items: DocumentReview[] }>('GET', path`/api/documents/${documentId}/reviews`, {
      signal,
    }).then(usablePage),
  /** `known` are the document's reviews so far. */
  sendReview: (
    documentId: string,
    { targetName, ...target }: { kind: string; id: string; targetName?: string },
    comment: string,
    known?: readonly DocumentReview[],
  ) =>
    post<DocumentReview>(
      path`/api/documents/${documentId}/reviews`,
      { target, comment },
      inList(
        () => peopleApi.reviews(documentId),
        { status: 'pending', targetKind: target.kind, targetName, comment },
        known,
      ),
    ),
  setDeadlineOwner: (deadlineId: string, ownerId: string | null) =>
    apiRequest<Deadline>('PUT', path`/api/deadlines/${deadlineId}/owner`, { body: { ownerId } }),

  twoFactor: (signal?: AbortSignal) =>
    apiRequest<TwoFactorState>('GET', '/api/auth/2fa', { signal }).then(usableRecord),
  twoFactorSetup: () => post<TwoFactorEnrolment>('/api/auth/2fa/setup', undefined, 'same').then(usableRecord),
  // The recovery codes come with this answer, and no other call in this table returns them, so the
  // caller must show them now.
  twoFactorEnable: (code: string) =>
    post<{ recoveryCodes: string[] }>('/api/auth/2fa/enable', { code }, 'same').then(usableRecord),
  twoFactorDisable: (code: string) => post('/api/auth/2fa/disable', { code }, 'same'),
  requireTwoFactor: (required: boolean) =>
    apiRequest<{ required: boolean }>('PUT', '/api/settings/2fa-required', { body: { required } }),
  // Sent with `auth: false` because the session only comes with the answer; until then the ticket
  // links this step to the first one.
  loginSecondStep: (ticket: string, code: string) =>
    post<AuthSession>('/api/auth/login/2fa', { ticket, code }, 'same', { auth: false }),
}
