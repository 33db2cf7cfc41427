/*
 * Covers the life of an outside app's access: a request is decided, the resulting grants are
 * listed, audited and revoked, and the app's proposals are confirmed or dismissed. It also
 * registers and disables the apps themselves and sets the firm's policy. Where a repeated request
 * could do harm, `post` gets a lookup in a list instead of 'same', and those lookups call back
 * into `connectApi`.
 */
import type {
  AppProposal,
  ConnectAuditEntry,
  ConnectClient,
  ConnectClientRequest,
  ConnectGrant,
  ConnectGrantList,
  ConnectRequest,
} from '@vandrel/shared/wire/connect'
import { apiRequest } from '../client'
import { path } from '../path'
import { anew, inList, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/** A proposal that was decided leaves the list. */
const whenDecided = (id: string) => ({
  // Undefined means that the proposal is still waiting. The empty object stands for a decision:
  // the list tells no more than that the proposal is gone.
  async find() {
    const { items } = await connectApi.proposals()
    return items.some((one) => one.id === id) ? undefined : {}
  },
})

/** Outside apps that reach a person's data: what they ask for, hold and propose. */
export const connectApi = {
  request: (id: string, signal?: AbortSignal) =>
    apiRequest<ConnectRequest>('GET', path`/api/connect/requests/${id}`, { signal }).then(usableRecord),
  // Allowing and refusing both answer with a `redirectUrl`, so the caller has somewhere to go in
  // either case.
  decide: (id: string, allow: boolean, scopes: readonly string[]) =>
    post<{ redirectUrl: string }>(path`/api/connect/requests/${id}/decision`, { allow, scopes }, 'same').then(
      usableRecord,
    ),

  /** The user's own, or everyone's in the firm. */
  grants: (all = false) =>
    apiRequest<ConnectGrantList>('GET', '/api/connect/grants', {
      query: all ? { all: 1 } : undefined,
    }).then(usablePage),
  revoke: (id: string) =>
    post<ConnectGrant>(path`/api/connect/grants/${id}/revoke`, {}, 'same').then(usableRecord),
  // Takes one scope from the grant, where `revoke` ends the whole grant.
  revokeScope: (id: string, scope: string) =>
    post<ConnectGrant>(path`/api/connect/grants/${id}/revoke-scope`, { scope }, 'same').then(usableRecord),
  audit: (id: string) =>
    apiRequest<{ items: ConnectAuditEntry[] }>('GET', path`/api/connect/grants/${id}/audit`).then(usablePage),

  proposals: (): Promise<{ items: AppProposal[] }> =>
    apiRequest<{ items: AppProposal[] }>('GET', '/api/connect/proposals').then(usablePage),
  confirmProposal: (id: string) => post(path`/api/connect/proposals/${id}/confirm`, {}, whenDecided(id)),
  dismissProposal: (id: string) => post(path`/api/connect/proposals/${id}/dismiss`, {}, whenDecided(id)),

  /** Whether the firm forbids outside apps. */
  setBlocked: (blocked: boolean) =>
    apiRequest<{ blocked: boolean }>('PUT', '/api/connect/policy', { body: { blocked } }).then(usableRecord),
  // `registerClient` searches this list for an app of the same name with `disabledAt` null, so a
  // disabled namesake isn't taken for the new one.
  clients: (): Promise<{ items: ConnectClient[] }> =>
    apiRequest<{ items: ConnectClient[] }>('GET', '/api/connect/clients').then(usablePage),
  /** The secret is told only here; empty for an app without one. */
  registerClient: (fields: ConnectClientRequest, known: readonly ConnectClient[]) =>
    post<{ client: ConnectClient; clientSecret: string | null }>(
      '/api/connect/clients',
      fields,
      anew(inList(connectApi.clients, { name: fields.name, disabledAt: null }, known), ({ id }) =>
        connectApi.disableClient(id),
      ),
    ).then(usableRecord),
  // Also serves `registerClient`, which hands it to `anew` as the way to put an app found in the
  // list out of use, since the list can't give its secret.
  disableClient: (id: string): Promise<ConnectClient> =>
    post<ConnectClient>(path`/api/connect/clients/${id}/disable`, {}, 'same').then(usableRecord),
}
