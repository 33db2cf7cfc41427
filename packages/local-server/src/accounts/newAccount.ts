/*
 * Builds account records with their defaults filled in, and makes start codes: the plain code goes
 * back to be shown, its hash to be stored.
 */
import { randomInt, randomUUID } from 'node:crypto'
import type { Account } from '../core/tenants'
import { hashPassword } from './passwords'
import { normalizeStartCode } from './signInRoutes'

const START_CODE_MS = 14 * 24 * 3_600_000
/** Without letters and digits that look alike on paper. */
const READABLE = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

/**
 * The details are spread last and so win over the defaults; name and home tenant have no default
 * and must come from the caller.
 */
export function newAccount(
  details: Pick<Account, 'name' | 'homeTenantId'> & Partial<Omit<Account, 'id'>>,
): Account {
  return {
    id: randomUUID(),
    email: null,
    loginName: null,
    developer: false,
    passwordHash: null,
    startCode: null,
    totpSecret: null,
    pendingTotpSecret: null,
    recoveryHashes: [],
    sessionEpoch: 1,
    lastSeenAt: null,
    createdAt: new Date().toISOString(),
    ...details,
  }
}

/** A code that takes the password's place once; only its hash is kept. */
export async function makeStartCode(code = readableCode(), lifetimeMs = START_CODE_MS) {
  const expiresAt = new Date(Date.now() + lifetimeMs).toISOString()
  return {
    shown: { code, expiresAt },
    stored: { hash: await hashPassword(normalizeStartCode(code)), expiresAt },
  }
}

function readableCode(): string {
  const letters = Array.from({ length: 12 }, () => READABLE[randomInt(READABLE.length)])
  // The lookahead puts a hyphen after four letters only if more follow: ABCDEFGHJKLM becomes
  // ABCD-EFGH-JKLM, with none at the end.
  return letters.join('').replace(/(.{4})(?=.)/g, '$1-')
}
