import type {
  MicrosoftLinkState,
  MsDeviceCodeFlow,
  MsFailure,
  MsLinked,
  MsPending,
} from '@vandrel/shared/wire/microsoft'
import type { AuthSession, LoginChallenge } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'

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
