import { KEY_PREFIX } from '@vandrel/shared'
import { linkTokens } from '../core/linkTokens'
import type { Firm } from '../core/session'

const secrets = linkTokens('accessSecrets')
const VISIBLE = 6

/** Makes the secret of a key, webhook or app. It is told here and never again: only its hash is kept. */
export function issueSecret(firm: Firm, id: string): { secret: string; prefix: string } {
  const token = secrets.issue(firm, id)
  return { secret: KEY_PREFIX + token, prefix: token.slice(0, VISIBLE) }
}

export const endSecret = secrets.revoke
