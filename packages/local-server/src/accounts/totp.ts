import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
const STEP_MS = 30_000

export function newTotpSecret(): string {
  return toBase32(randomBytes(20))
}

/** The six digits that an authenticator app shows for a secret at a moment (RFC 6238). */
export function totpCode(secret: string, at = Date.now()): string {
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(Math.floor(at / STEP_MS)))
  const digest = createHmac('sha1', fromBase32(secret)).update(counter).digest()
  const number = digest.readUInt32BE(digest[digest.length - 1]! & 15) & 0x7fffffff
  return String(number % 1_000_000).padStart(6, '0')
}

/**
 * Accepts the code of the step before and after too: clocks differ, and typing takes time. A code works
 * for more than one sign-in of its half minute, so that several browser tests can use the same person.
 */
export function totpMatches(secret: string, code: string, at = Date.now()): boolean {
  return [-1, 0, 1].some((step) => {
    const wanted = Buffer.from(totpCode(secret, at + step * STEP_MS))
    const given = Buffer.from(code)
    return given.length === wanted.length && timingSafeEqual(given, wanted)
  })
}

export function totpLink(secret: string, account: string): string {
  return `otpauth://totp/${encodeURIComponent(`Vandrel:${account}`)}?secret=${secret}&issuer=Vandrel`
}

function toBase32(bytes: Uint8Array): string {
  const bits = [...bytes].map((byte) => byte.toString(2).padStart(8, '0')).join('')
  return (bits.match(/.{1,5}/g) ?? []).map((group) => ALPHABET[parseInt(group.padEnd(5, '0'), 2)]).join('')
}

function fromBase32(text: string): Buffer {
  const letters = text.toUpperCase().replace(/[^A-Z2-7]/g, '')
  const bits = [...letters].map((letter) => ALPHABET.indexOf(letter).toString(2).padStart(5, '0')).join('')
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => parseInt(byte, 2)))
}
