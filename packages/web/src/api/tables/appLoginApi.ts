/*
 * Carries the requests for signing in with a paired phone and for managing such phones. A browser
 * starts a QR sign-in and then polls with an id and its `browserToken`; on the other side a
 * signed-in user claims the code and approves or denies the request. Pairing takes two steps in
 * order: `reauth` yields a ticket, and `pair` sends it along with the new public key. The calls
 * made before there is a session switch `auth` off.
 */
import type {
  AppLoginRequest,
  AuthSession,
  LoginApproval,
  LoginPollResult,
  PairedDeviceList,
  QrLoginStart,
  Reauthentication,
} from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage } from '../usableAnswer'

/**
 * Has the three values that `waitApp` sends, and adds the device with its signature.
 */
export interface SelfApproval {
  ticket: string
  id: string
  browserToken: string
  deviceId: string
  signature: string
}

/**
 * Carries the public half of the key pair only: `x` and `y` are the coordinates of a point on the
 * curve `crv`.
 */
export interface NewDevice {
  name: string
  publicKey: { kty: string; crv: string; x: string; y: string }
  /** The ticket of `reauth`. */
  reauth: string
}

/** With a user id: the devices of that person instead of one's own. */
const ofUser = (userId?: string) => (userId ? path`?userId=${userId}` : '')

/** Sign-in by QR code, approval on a paired phone, and the paired phones themselves. */
export const appLoginApi = {
  start: () => post<QrLoginStart>('/api/auth/qr/start', undefined, 'same', { auth: false }),
  poll: (id: string, browserToken: string) =>
    post<LoginPollResult>('/api/auth/qr/poll', { id, browserToken }, 'same', { auth: false }),
  waitApp: (ticket: string, id: string, browserToken: string) =>
    post<LoginPollResult>('/api/auth/login/app', { ticket, id, browserToken }, 'same', { auth: false }),
  selfApprove: (body: SelfApproval) =>
    post<AuthSession>('/api/auth/login/app/device', body, 'same', { auth: false }),

  // Without a user id no query is added, and the answer is about one's own devices.
  devices: (userId?: string) =>
    apiRequest<PairedDeviceList>('GET', `/api/auth/devices${ofUser(userId)}`).then(usablePage),
  pair: (body: NewDevice) => post<{ id: string }>('/api/auth/devices', body, 'same'),
  reauth: (body: Reauthentication) => post<{ ticket: string }>('/api/auth/reauth', body, 'same'),
  setupComplete: () => post<AuthSession>('/api/auth/setup/complete', {}, 'same'),
  // The query is appended after the `path` tag has done its work, as `ofUser` has already built it
  // with the same tag.
  removeDevice: (deviceId: string, userId?: string) =>
    apiRequest('DELETE', path`/api/auth/devices/${deviceId}` + ofUser(userId)),
  setRequired: (required: boolean) =>
    apiRequest('PUT', '/api/settings/app-login-required', { body: { required } }),

  claim: (code: string) => post<AppLoginRequest>('/api/auth/qr/claim', { code }, 'same'),
  open: () => apiRequest<{ items: AppLoginRequest[] }>('GET', '/api/auth/app-requests'),
  approve: (id: string, body: LoginApproval) =>
    post(path`/api/auth/app-requests/${id}/approve`, body, 'same'),
  deny: (id: string, report: boolean) => post(path`/api/auth/app-requests/${id}/deny`, { report }, 'same'),
}
