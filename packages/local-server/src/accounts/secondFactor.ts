import { createHash, randomInt } from 'node:crypto'
import type { Server } from '../core/server'
import { accounts, type Account } from '../core/tenants'
import { totpMatches } from './totp'

const RECOVERY_CODES = 10

/** Long random codes need no slow hash. */
const hashRecoveryCode = (code: string) =>
  createHash('sha256')
    .update(code.toLowerCase().replace(/[^a-z0-9]/g, ''))
    .digest('base64url')

/** Only digits: the fields that take them bring up a phone's number pad. */
export function newRecoveryCodes() {
  const fourDigits = () => String(randomInt(10_000)).padStart(4, '0')
  const codes = Array.from({ length: RECOVERY_CODES }, () =>
    [fourDigits(), fourDigits(), fourDigits(), fourDigits()].join('-'),
  )
  return { codes, hashes: codes.map(hashRecoveryCode) }
}

/** A code of the authenticator app, or a recovery code, which is used up by it. */
export function secondFactorMatches(server: Server, account: Account, typed: string): boolean {
  if (!account.totpSecret) return false
  if (totpMatches(account.totpSecret, typed.replace(/\s/g, ''))) return true
  const hash = hashRecoveryCode(typed)
  const { recoveryHashes } = accounts(server).require(account.id)
  if (!recoveryHashes.includes(hash)) return false
  accounts(server).patch(account.id, { recoveryHashes: recoveryHashes.filter((one) => one !== hash) })
  return true
}
