import type { AdminPerson, NewStartCode } from '@vandrel/shared/wire/accounts'
import type { AuthSession, LoginChallenge, UserRole } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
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
    post<NewStartCode>('/api/admin/accounts', body, 'same').then(usableRecord),
  newStartCode: (userId: string) =>
    post<NewStartCode>(path`/api/admin/accounts/${userId}/start-code`, undefined, 'same').then(usableRecord),
  deactivate: (userId: string) => post(path`/api/admin/accounts/${userId}/deactivate`, undefined, 'same'),

  setFirstPassword: (body: { ticket: string; password: string }) =>
    post<AuthSession | LoginChallenge>('/api/auth/login/password', body, 'same', { auth: false }),
}
