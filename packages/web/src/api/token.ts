import { isRecord } from '@vandrel/shared'
import { apiUrlWithQuery } from './serverAddress'
import { createTimeout, DEFAULT_TIMEOUT_MS } from './timeout'
import { readBody } from './readBody'

const REFRESH_BEFORE_MS = 6 * 60 * 60 * 1000

let token: string | null = null
let tellRefreshed: ((token: string) => void) | null = null
let running: { for: string; result: Promise<boolean> } | null = null

export function setToken(next: string | null) {
  token = next
}

export const currentToken = () => token

/** Registers who stores a refreshed token. */
export function onTokenRefreshed(listener: (token: string) => void) {
  tellRefreshed = listener
}

/** True when a new token was adopted. All who ask while one refresh runs share it. Never fails. */
export function refreshSessionToken(): Promise<boolean> {
  if (!token) return Promise.resolve(false)
  if (running?.for !== token) {
    const refresh = { for: token, result: renew(token) }
    running = refresh
    void refresh.result.then(() => {
      if (running === refresh) running = null
    })
  }
  return running.result
}

async function renew(old: string): Promise<boolean> {
  const timeout = createTimeout(null, DEFAULT_TIMEOUT_MS)
  try {
    const response = await fetch(apiUrlWithQuery('/api/auth/refresh'), {
      method: 'POST',
      headers: {
        Accept: 'application/json',
        'Content-Type': 'application/json',
        Authorization: `Bearer ${old}`,
      },
      body: '{}',
      signal: timeout.signal,
    })
    const fresh = response.ok ? tokenIn(await readBody(response)) : null
    if (!fresh || token !== old) return false // signed out or in again meanwhile: that counts
    token = fresh
    tellRefreshed?.(fresh)
    return true
  } catch {
    return false
  } finally {
    timeout.dispose()
  }
}

const tokenIn = (answer: unknown) =>
  isRecord(answer) && typeof answer.token === 'string' ? answer.token : null

/** Renews a token that runs out soon; goes on with the old one when that fails. */
export async function refreshIfDue() {
  const expiresAt = token ? tokenExpiresAt(token) : null
  if (expiresAt !== null && expiresAt - Date.now() < REFRESH_BEFORE_MS) await refreshSessionToken()
}

/** Reads when a JSON Web Token runs out; `null` for any other token. */
export function tokenExpiresAt(token: string): number | null {
  try {
    const payload = (token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/')
    const { exp } = JSON.parse(atob(payload.padEnd(Math.ceil(payload.length / 4) * 4, '=')))
    return typeof exp === 'number' ? exp * 1000 : null
  } catch {
    return null
  }
}
