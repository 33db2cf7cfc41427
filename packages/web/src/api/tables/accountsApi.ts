import type { AdminPerson, NewStartCode } from '@vandrel/shared/wire/accounts'
import type { AuthSession, LoginChallenge, UserRole } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'
import { usablePage, usableRecord } from '../usableAnswer'

export interface NewAccount {
  name: string
  loginName: string
  role: UserRole
  accessUntil?: string
}

/** Accounts that an administrator makes for others. */
export const accountsApi = {
  people: (signal?: AbortSignal) =>
    apiRequest<{ items: AdminPerson[]; canCreateAdmins: boolean }>('GET', '/api/admin/people', {
      signal,
    }).then(usablePage),
  suggestLoginName: (name: string, signal?: AbortSignal) =>
    apiRequest<{ loginName: string }>('GET', '/api/admin/login-name', { query: { name }, signal }),
  createAccount: (body: NewAccount) =>
    apiRequest<NewStartCode>('POST', '/api/admin/accounts', { body }).then(usableRecord),
  newStartCode: (userId: string) =>
    apiRequest<NewStartCode>('POST', path`/api/admin/accounts/${userId}/start-code`).then(usableRecord),
  deactivate: (userId: string) => apiRequest('POST', path`/api/admin/accounts/${userId}/deactivate`),

  setFirstPassword: (body: { ticket: string; password: string }) =>
    apiRequest<AuthSession | LoginChallenge>('POST', '/api/auth/login/password', { body, auth: false }),
}
