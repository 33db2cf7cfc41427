import type { DeliveryTestResult } from '@vandrel/shared/wire/connectors'
import type { DocumentCheckout, TrashManyResult } from '@vandrel/shared/wire/documentRecord'
import type { ApiKey, ApiKeyScope, Webhook, WebhookList } from '@vandrel/shared/wire/integrations'
import type { CreatedOnboarding, OnboardingCase, OnboardingRequest } from '@vandrel/shared/wire/onboarding'
import type { SignupRequest } from '@vandrel/shared/wire/session'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { usablePage, usableRecord } from '../usableAnswer'

/** Check-out and trash, access for other programs, sign-up, the procedure documentation, onboardings. */
export const dmsApi = {
  checkout: (docId: string, signal?: AbortSignal) =>
    apiRequest<{ checkout: DocumentCheckout | null }>('GET', path`/api/documents/${docId}/checkout`, {
      signal,
    }),
  checkOut: (docId: string, note = '') =>
    apiRequest<{ checkout: DocumentCheckout }>('POST', path`/api/documents/${docId}/checkout`, {
      body: note ? { note } : {},
    }),
  checkIn: (docId: string) => apiRequest('POST', path`/api/documents/${docId}/checkin`, { body: {} }),
  /** Takes at most 200 ids. */
  trashMany: (ids: readonly string[], reason?: string) =>
    apiRequest<TrashManyResult>('POST', '/api/documents/trash-many', {
      body: { ids, confirm: true, ...(reason && { reason }) },
    }),

  apiKeys: () => apiRequest<{ items: ApiKey[] }>('GET', '/api/api-keys').then(usablePage),
  /** The secret is told only here. */
  createApiKey: (name: string, scope: ApiKeyScope) =>
    apiRequest<{ key: ApiKey; secret: string }>('POST', '/api/api-keys', { body: { name, scope } }).then(
      usableRecord,
    ),
  revokeApiKey: (keyId: string) =>
    apiRequest<ApiKey>('POST', path`/api/api-keys/${keyId}/revoke`, { body: {} }).then(usableRecord),

  webhooks: () => apiRequest<WebhookList>('GET', '/api/webhooks').then(usablePage),
  /** The signing secret is told only here. */
  createWebhook: (url: string, events: readonly string[]) =>
    apiRequest<{ webhook: Webhook; secret: string }>('POST', '/api/webhooks', { body: { url, events } }).then(
      usableRecord,
    ),
  updateWebhook: (hookId: string, body: Partial<Pick<Webhook, 'url' | 'events' | 'active'>>) =>
    apiRequest<Webhook>('PATCH', path`/api/webhooks/${hookId}`, { body }).then(usableRecord),
  removeWebhook: (hookId: string) => apiRequest('DELETE', path`/api/webhooks/${hookId}`),
  testWebhook: (hookId: string) =>
    apiRequest<DeliveryTestResult>('POST', path`/api/webhooks/${hookId}/test`, { body: {} }).then(
      usableRecord,
    ),

  signupOpen: () =>
    apiRequest<{ open: boolean }>('GET', '/api/auth/signup', { auth: false }).then(usableRecord),
  signup: (body: SignupRequest) => apiRequest('POST', '/api/auth/signup', { body, auth: false }),

  procedureDoc: () => fetchBlob('/api/gobd/verfahrensdoku.pdf'),

  onboardings: () => apiRequest<{ items: OnboardingCase[] }>('GET', '/api/onboardings').then(usablePage),
  createOnboarding: (body: OnboardingRequest) =>
    apiRequest<CreatedOnboarding>('POST', '/api/onboardings', { body }).then(usableRecord),
  closeOnboarding: (caseId: string) =>
    apiRequest<OnboardingCase>('POST', path`/api/onboardings/${caseId}/close`, { body: {} }).then(
      usableRecord,
    ),
}
