import type { AdminPerson, NewStartCode } from '@vandrel/shared/wire/accounts'
import type { AuthSession, LoginChallenge, UserRole } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'
import { isMadeFrom, post } from '../post'
import { signInWith } from './signInWith'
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
  /** The start code is told only here: for an account whose answer got lost, there is a new one. */
  createAccount: (body: NewAccount) =>
    post<NewStartCode>('/api/admin/accounts', body, {
      async find() {
        const { items } = await accountsApi.people()
        const made = items.find(isMadeFrom({ accessUntil: null, ...body }))
        // Whoever has chosen a password since would be locked out by a new code.
        return made?.startCodeExpiresAt ? accountsApi.newStartCode(made.userId) : undefined
      },
    }).then(usableRecord),
  newStartCode: (userId: string): Promise<NewStartCode> =>
    post<NewStartCode>(path`/api/admin/accounts/${userId}/start-code`, undefined, 'same').then(usableRecord),
  deactivate: (userId: string) => post(path`/api/admin/accounts/${userId}/deactivate`, undefined, 'same'),

  /** The ticket is good for one password. If that one was taken, it opens the account. */
  setFirstPassword: (body: { ticket: string; password: string }, loginName: string) =>
    post<AuthSession | LoginChallenge>(
      '/api/auth/login/password',
      body,
      { find: () => signInWith(loginName, body.password) },
      { auth: false },
    ),
}
