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
import { usablePage } from '../usableAnswer'

export interface SelfApproval {
  ticket: string
  id: string
  browserToken: string
  deviceId: string
  signature: string
}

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
  start: () => apiRequest<QrLoginStart>('POST', '/api/auth/qr/start', { auth: false }),
  poll: (id: string, browserToken: string) =>
    apiRequest<LoginPollResult>('POST', '/api/auth/qr/poll', { body: { id, browserToken }, auth: false }),
  waitApp: (ticket: string, id: string, browserToken: string) =>
    apiRequest<LoginPollResult>('POST', '/api/auth/login/app', {
      body: { ticket, id, browserToken },
      auth: false,
    }),
  selfApprove: (body: SelfApproval) =>
    apiRequest<AuthSession>('POST', '/api/auth/login/app/device', { body, auth: false }),

  devices: (userId?: string) =>
    apiRequest<PairedDeviceList>('GET', `/api/auth/devices${ofUser(userId)}`).then(usablePage),
  pair: (body: NewDevice) => apiRequest<{ id: string }>('POST', '/api/auth/devices', { body }),
  reauth: (body: Reauthentication) => apiRequest<{ ticket: string }>('POST', '/api/auth/reauth', { body }),
  setupComplete: () => apiRequest<AuthSession>('POST', '/api/auth/setup/complete', { body: {} }),
  removeDevice: (deviceId: string, userId?: string) =>
    apiRequest('DELETE', path`/api/auth/devices/${deviceId}` + ofUser(userId)),
  setRequired: (required: boolean) =>
    apiRequest('PUT', '/api/settings/app-login-required', { body: { required } }),

  claim: (code: string) => apiRequest<AppLoginRequest>('POST', '/api/auth/qr/claim', { body: { code } }),
  open: () => apiRequest<{ items: AppLoginRequest[] }>('GET', '/api/auth/app-requests'),
  approve: (id: string, body: LoginApproval) =>
    apiRequest('POST', path`/api/auth/app-requests/${id}/approve`, { body }),
  deny: (id: string, report: boolean) =>
    apiRequest('POST', path`/api/auth/app-requests/${id}/deny`, { body: { report } }),
}
