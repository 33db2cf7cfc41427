import type { AuthSession, LoginChallenge } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'

/** Microsoft's way to sign in on one device by typing a short code on any other. */
export interface MsDeviceCodeFlow {
  flowId: string
  userCode: string
  verificationUri: string
  /** Seconds between two questions whether the user is through. */
  interval: number
}

export interface MsPending {
  status: 'pending'
}
export interface MsFailure {
  status: 'expired' | 'declined' | 'error'
  message?: string
}
export interface MsLinked {
  status: 'linked'
}

export interface MicrosoftLinkState {
  configured: boolean
  linked: { email: string } | null
}

export const microsoftAuthApi = {
  available: () =>
    apiRequest<{ available: boolean }>('GET', '/api/auth/microsoft/available', { auth: false }),
  start: () => apiRequest<MsDeviceCodeFlow>('POST', '/api/auth/microsoft/start', { auth: false }),
  poll: (flowId: string) =>
    apiRequest<MsPending | MsFailure | AuthSession | LoginChallenge>('POST', '/api/auth/microsoft/poll', {
      body: { flowId },
      auth: false,
    }),
  linkState: () => apiRequest<MicrosoftLinkState>('GET', '/api/auth/microsoft/link'),
  linkStart: () => apiRequest<MsDeviceCodeFlow>('POST', '/api/auth/microsoft/link/start'),
  linkPoll: (flowId: string) =>
    apiRequest<MsPending | MsFailure | MsLinked>('POST', '/api/auth/microsoft/link/poll', {
      body: { flowId },
    }),
  unlink: () => apiRequest<void>('DELETE', '/api/auth/microsoft/link'),
}
