/*
 * Turns passwords into salted scrypt hashes and checks them; both ways go through one derivation,
 * so its settings cannot drift apart.
 */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${salt.toString('base64url')}.${(await derive(password, salt)).toString('base64url')}`
}

/** Takes as long without a stored password as with one, so that an answer's time tells nothing. */
export async function passwordMatches(password: string, stored: string | null): Promise<boolean> {
  const [salt = '', hash = ''] = (stored ?? '').split('.')
  const given = await derive(password, Buffer.from(salt, 'base64url'))
  const wanted = Buffer.from(hash, 'base64url')
  // The length check has to come first, because timingSafeEqual throws on buffers of unequal
  // length.
  return wanted.length === given.length && timingSafeEqual(wanted, given)
}

function derive(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    // NFKC makes an umlaut typed as one character or as two give the same key.
    scrypt(password.normalize('NFKC'), salt, 32, (error, key) => (error ? reject(error) : resolve(key)))
  })
}
