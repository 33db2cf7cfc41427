/*
 * Turns typed calls into requests for check-outs, API keys, webhooks, sign-up and onboardings, and
 * passes many of the answers through `usablePage` or `usableRecord`. Calls that create a key,
 * webhook, account or onboarding give `post` a lookup that recognises the new thing in what the
 * server holds by then; the other posts pass 'same'. These lookups use the list methods of the
 * same object. No state is kept here: what existed before a key or webhook was made comes from the
 * caller as `known`.
 */
import type { DeliveryTestResult } from '@vandrel/shared/wire/connectors'
import type { DocumentCheckout } from '@vandrel/shared/wire/documentRecord'
import type { ApiKey, ApiKeyScope, Webhook, WebhookList } from '@vandrel/shared/wire/integrations'
import type { CreatedOnboarding, OnboardingCase, OnboardingRequest } from '@vandrel/shared/wire/onboarding'
import type { SignupRequest } from '@vandrel/shared/wire/session'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { anew, inList, isMadeFrom, post } from '../post'
import { signInWith } from './signInWith'
import { usablePage, usableRecord } from '../usableAnswer'

/**
 * Goes into `uploadNote` when an onboarding was only found again although an upload link was asked
 * for, since the found case doesn't bring the link.
 */
const LINK_NOT_SEEN =
  'Er ging unterwegs verloren. Lass Dir die Unterlagen geben und leg sie selbst in den Ordner der Person.'

/** Check-out, access for other programs, sign-up, the procedure documentation, onboardings. */
export const dmsApi = {
  checkout: (docId: string, signal?: AbortSignal) =>
    apiRequest<{ checkout: DocumentCheckout | null }>('GET', path`/api/documents/${docId}/checkout`, {
      signal,
    }),
  // An empty note is left out of the body: '' sends {}, while 'bis Montag' sends { note: 'bis
  // Montag' }.
  checkOut: (docId: string, note = '') =>
    post<{ checkout: DocumentCheckout }>(
      path`/api/documents/${docId}/checkout`,
      note ? { note } : {},
      'same',
    ),
  checkIn: (docId: string) => post(path`/api/documents/${docId}/checkin`, {}, 'same'),

  apiKeys: (): Promise<{ items: ApiKey[] }> =>
    apiRequest<{ items: ApiKey[] }>('GET', '/api/api-keys').then(usablePage),
  /** The secret is told only here. */
  createApiKey: (name: string, scope: ApiKeyScope, known: readonly ApiKey[]) =>
    post<{ key: ApiKey; secret: string }>(
      '/api/api-keys',
      { name, scope },
      anew(inList(dmsApi.apiKeys, { name, scope, revokedAt: null }, known), ({ id }) =>
        dmsApi.revokeApiKey(id),
      ),
    ).then(usableRecord),
  // `createApiKey` hands this to `anew` for a key found in the list: such a key comes without its
  // secret, so finding it can't replace making one.
  revokeApiKey: (keyId: string): Promise<ApiKey> =>
    post<ApiKey>(path`/api/api-keys/${keyId}/revoke`, {}, 'same').then(usableRecord),

  webhooks: (): Promise<WebhookList> => apiRequest<WebhookList>('GET', '/api/webhooks').then(usablePage),
  /** The signing secret is told only here. */
  createWebhook: (url: string, events: readonly string[], known: readonly Webhook[]) =>
    post<{ webhook: Webhook; secret: string }>(
      '/api/webhooks',
      { url, events },
      anew(inList(dmsApi.webhooks, { url, events }, known), ({ id }) => dmsApi.removeWebhook(id)),
    ).then(usableRecord),
  // Send just what changes: { active: false } leaves `url` and `events` out of the request.
  updateWebhook: (hookId: string, body: Partial<Pick<Webhook, 'url' | 'events' | 'active'>>) =>
    apiRequest<Webhook>('PATCH', path`/api/webhooks/${hookId}`, { body }).then(usableRecord),
  removeWebhook: (hookId: string) => apiRequest('DELETE', path`/api/webhooks/${hookId}`),
  testWebhook: (hookId: string) =>
    post<DeliveryTestResult>(path`/api/webhooks/${hookId}/test`, {}, 'same').then(usableRecord),

  signupOpen: () =>
    apiRequest<{ open: boolean }>('GET', '/api/auth/signup', { auth: false }).then(usableRecord),
  signup: (body: SignupRequest) =>
    post(
      '/api/auth/signup',
      body,
      {
        /** An older account of this address opens, too, but leads elsewhere. */
        async find() {
          // Signing in with the data just submitted works only if the account exists with this
          // password, so it shows whether the sign-up got through.
          const opened = await signInWith(body.email, body.password)
          // The tenant's name tells the new account from an older one. Without a company it has to
          // be 'Privat'; `??` applies that name for null and undefined, not for an empty string.
          const isNew = opened && 'tenant' in opened && opened.tenant.name === (body.company ?? 'Privat')
          return isNew ? opened : undefined
        },
      },
      { auth: false },
    ),

  procedureDoc: () => fetchBlob('/api/gobd/verfahrensdoku.pdf'),

  onboardings: (): Promise<{ items: OnboardingCase[] }> =>
    apiRequest<{ items: OnboardingCase[] }>('GET', '/api/onboardings').then(usablePage),
  createOnboarding: (body: OnboardingRequest) =>
    post<CreatedOnboarding>('/api/onboardings', body, {
      async find() {
        const { personName, startDate } = body
        // `closedAt: null` keeps an earlier, closed case of the same person and start date from
        // being taken for the new one.
        const isSame = isMadeFrom({ personName, startDate, closedAt: null })
        const onboarding = (await dmsApi.onboardings()).items.find(isSame)
        // Without a match this passes on undefined, meaning not found. The tasks stay empty
        // because the list gives only the case.
        return onboarding && { onboarding, tasks: [], uploadNote: body.uploadLink ? LINK_NOT_SEEN : null }
      },
    }).then(usableRecord),
  closeOnboarding: (caseId: string) =>
    post<OnboardingCase>(path`/api/onboardings/${caseId}/close`, {}, 'same').then(usableRecord),
}
