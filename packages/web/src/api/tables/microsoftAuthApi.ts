/*
 * Signs a user in through Microsoft's device code flow, and links or unlinks a Microsoft account.
 * Each flow begins with a start call; the caller then polls with the flow's id for as long as the
 * answer is pending. The sign-in calls pass `auth: false`, the linking calls do not.
 */
import type {
  MicrosoftLinkState,
  MsDeviceCodeFlow,
  MsFailure,
  MsLinked,
  MsPending,
} from '@vandrel/shared/wire/microsoft'
import type { AuthSession, LoginChallenge } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { post } from '../post'

export const microsoftAuthApi = {
  available: () =>
    apiRequest<{ available: boolean }>('GET', '/api/auth/microsoft/available', { auth: false }),
  start: () => post<MsDeviceCodeFlow>('/api/auth/microsoft/start', undefined, 'same', { auth: false }),
  // Success has two shapes: a session, or a login challenge that must be met first.
  poll: (flowId: string) =>
    post<MsPending | MsFailure | AuthSession | LoginChallenge>(
      '/api/auth/microsoft/poll',
      { flowId },
      'same',
      { auth: false },
    ),
  linkState: () => apiRequest<MicrosoftLinkState>('GET', '/api/auth/microsoft/link'),
  linkStart: () => post<MsDeviceCodeFlow>('/api/auth/microsoft/link/start', undefined, 'same'),
  // Unlike `poll`, this ends in a link and brings no new session.
  linkPoll: (flowId: string) =>
    post<MsPending | MsFailure | MsLinked>('/api/auth/microsoft/link/poll', { flowId }, 'same'),
  unlink: () => apiRequest<void>('DELETE', '/api/auth/microsoft/link'),
}
