import { createECDH, randomBytes } from 'node:crypto'
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Secrets {
  /** Signs session tokens. */
  sessionKey: string
  /** Signs the short-lived tickets between two steps of a sign-in and the links to single files. */
  ticketKey: string
  /** Key pair under which browsers subscribe to push messages, as base64url. */
  push: { publicKey: string; privateKey: string }
}

/** The secrets of a data folder; a new folder gets its own. */
export function loadSecrets(folder: string): Secrets {
  const file = join(folder, 'secrets.json')
  if (existsSync(file)) return JSON.parse(readFileSync(file, 'utf8')) as Secrets

  const pushKeys = createECDH('prime256v1')
  pushKeys.generateKeys()
  const secrets: Secrets = {
    sessionKey: randomBytes(32).toString('base64url'),
    ticketKey: randomBytes(32).toString('base64url'),
    push: {
      publicKey: pushKeys.getPublicKey('base64url'),
      privateKey: pushKeys.getPrivateKey('base64url'),
    },
  }
  writeFileSync(`${file}.new`, JSON.stringify(secrets, null, 2), { mode: 0o600 })
  renameSync(`${file}.new`, file)
  return secrets
}
