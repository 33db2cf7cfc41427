import type {
  AccessToken,
  AccessTokenPurpose,
  ChatChannel,
  ChatChannelList,
  ChatChannelRequest,
  ChatKind,
  ChatLink,
  ChatLinkCode,
  DeliveryTestResult,
  PeppolCandidate,
  PeppolCheck,
  PeppolMessage,
  PeppolStatus,
} from '@vandrel/shared/wire/connectors'
import { apiRequest } from '../client'
import { path } from '../path'
import { usablePage, usableRecord } from '../usableAnswer'

/** Personal access tokens, the firm's chat and the e-invoicing network. */
export const connectorsApi = {
  accessTokens: () => apiRequest<{ items: AccessToken[] }>('GET', '/api/me/access-tokens').then(usablePage),
  /** The secret is told only here. */
  createAccessToken: (name: string, purpose: AccessTokenPurpose) =>
    apiRequest<{ key: AccessToken; secret: string }>('POST', '/api/me/access-tokens', {
      body: { name, purpose },
    }).then(usableRecord),
  revokeAccessToken: (id: string) =>
    apiRequest<AccessToken>('POST', path`/api/me/access-tokens/${id}/revoke`, { body: {} }).then(
      usableRecord,
    ),

  channels: () => apiRequest<ChatChannelList>('GET', '/api/chatops/channels').then(usablePage),
  createChannel: (fields: ChatChannelRequest) =>
    apiRequest<ChatChannel>('POST', '/api/chatops/channels', { body: fields }).then(usableRecord),
  updateChannel: (id: string, changes: Partial<ChatChannelRequest & Pick<ChatChannel, 'active'>>) =>
    apiRequest<ChatChannel>('PATCH', path`/api/chatops/channels/${id}`, { body: changes }).then(usableRecord),
  removeChannel: (id: string) => apiRequest('DELETE', path`/api/chatops/channels/${id}`),
  testChannel: (id: string) =>
    apiRequest<DeliveryTestResult>('POST', path`/api/chatops/channels/${id}/test`, { body: {} }).then(
      usableRecord,
    ),

  chatLinks: () => apiRequest<{ items: ChatLink[] }>('GET', '/api/chatops/link').then(usablePage),
  chatLinkCode: (kind: ChatKind) =>
    apiRequest<ChatLinkCode>('POST', '/api/chatops/link', { body: { kind } }).then(usableRecord),
  chatUnlink: (kind: ChatKind) => apiRequest('DELETE', path`/api/chatops/link/${kind}`),

  peppol: () => apiRequest<PeppolStatus>('GET', '/api/peppol').then(usableRecord),
  setParticipant: (participantId: string | null) =>
    apiRequest<PeppolStatus>('PUT', '/api/peppol/participant', { body: { participantId } }).then(
      usableRecord,
    ),
  validateParticipant: (participantId: string) =>
    apiRequest<PeppolCheck>('POST', '/api/peppol/validate', { body: { participantId } }).then(usableRecord),
  peppolCandidates: () =>
    apiRequest<{ items: PeppolCandidate[] }>('GET', '/api/peppol/candidates').then(usablePage),
  peppolSend: (invoiceId: string, receiverId: string) =>
    apiRequest<PeppolMessage>('POST', '/api/peppol/send', {
      body: { invoiceId, receiverId, confirm: true },
    }).then(usableRecord),
  peppolMessages: () =>
    apiRequest<{ items: PeppolMessage[] }>('GET', '/api/peppol/messages').then(usablePage),
}
