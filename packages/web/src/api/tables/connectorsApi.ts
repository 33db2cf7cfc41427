/*
 * Bundles three separate areas that share only the HTTP client and its answer checks: personal
 * access tokens, chat channels with the users' links to them, and Peppol. Calls that create or
 * send something give `post` a lookup in the matching list, so that a thing already made can be
 * recognised by its fields. For tokens this is joined with a revocation, because a token found in
 * the list comes without its secret.
 */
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
import { anew, inList, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/** Personal access tokens, the firm's chat and the e-invoicing network. */
export const connectorsApi = {
  accessTokens: (): Promise<{ items: AccessToken[] }> =>
    apiRequest<{ items: AccessToken[] }>('GET', '/api/me/access-tokens').then(usablePage),
  /** The secret is told only here. */
  createAccessToken: (name: string, purpose: AccessTokenPurpose, known: readonly AccessToken[]) =>
    post<{ key: AccessToken; secret: string }>(
      '/api/me/access-tokens',
      { name, purpose },
      anew(inList(connectorsApi.accessTokens, { name, purpose, revokedAt: null }, known), ({ id }) =>
        connectorsApi.revokeAccessToken(id),
      ),
    ).then(usableRecord),
  // Also used by `createAccessToken` on a token it finds with the same name and purpose. Revoked
  // tokens are passed over there, as it looks for `revokedAt` null.
  revokeAccessToken: (id: string): Promise<AccessToken> =>
    post<AccessToken>(path`/api/me/access-tokens/${id}/revoke`, {}, 'same').then(usableRecord),

  channels: (): Promise<ChatChannelList> =>
    apiRequest<ChatChannelList>('GET', '/api/chatops/channels').then(usablePage),
  // Name alone doesn't identify a channel: kind and events have to agree too, so a namesake for
  // other events isn't taken for this one.
  createChannel: (fields: ChatChannelRequest) =>
    post<ChatChannel>(
      '/api/chatops/channels',
      fields,
      inList(connectorsApi.channels, { kind: fields.kind, name: fields.name, events: fields.events }),
    ).then(usableRecord),
  // Only the fields that change are sent. Switching a channel on or off goes this way too, through
  // `active`.
  updateChannel: (id: string, changes: Partial<ChatChannelRequest & Pick<ChatChannel, 'active'>>) =>
    apiRequest<ChatChannel>('PATCH', path`/api/chatops/channels/${id}`, { body: changes }).then(usableRecord),
  removeChannel: (id: string) => apiRequest('DELETE', path`/api/chatops/channels/${id}`),
  testChannel: (id: string) =>
    post<DeliveryTestResult>(path`/api/chatops/channels/${id}/test`, {}, 'same').then(usableRecord),

  chatLinks: () => apiRequest<{ items: ChatLink[] }>('GET', '/api/chatops/link').then(usablePage),
  chatLinkCode: (kind: ChatKind) =>
    post<ChatLinkCode>('/api/chatops/link', { kind }, 'same').then(usableRecord),
  // A link is removed by its kind, not by an id.
  chatUnlink: (kind: ChatKind) => apiRequest('DELETE', path`/api/chatops/link/${kind}`),

  peppol: () => apiRequest<PeppolStatus>('GET', '/api/peppol').then(usableRecord),
  // Null travels as JSON null and isn't left out, so the server is told outright that there is no
  // participant.
  setParticipant: (participantId: string | null) =>
    apiRequest<PeppolStatus>('PUT', '/api/peppol/participant', { body: { participantId } }).then(
      usableRecord,
    ),
  validateParticipant: (participantId: string) =>
    post<PeppolCheck>('/api/peppol/validate', { participantId }, 'same').then(usableRecord),
  peppolCandidates: () =>
    apiRequest<{ items: PeppolCandidate[] }>('GET', '/api/peppol/candidates').then(usablePage),
  // `confirm` is fixed to true, so the user must have agreed beforehand. A message counts as this
  // one only if invoice and receiver both match; the list calls them `documentId` and
  // `counterpartId`.
  peppolSend: (invoiceId: string, receiverId: string) =>
    post<PeppolMessage>(
      '/api/peppol/send',
      { invoiceId, receiverId, confirm: true },
      inList(connectorsApi.peppolMessages, { documentId: invoiceId, counterpartId: receiverId }),
    ).then(usableRecord),
  peppolMessages: (): Promise<{ items: PeppolMessage[] }> =>
    apiRequest<{ items: PeppolMessage[] }>('GET', '/api/peppol/messages').then(usablePage),
}
