import { createHash, randomBytes } from 'node:crypto'
import { serverTable, type Server } from './server'
import { firmOf, type Firm } from './session'

const hashOf = (token: string) => createHash('sha256').update(token).digest('hex')

/**
 * The secret parts of links by which people without a session reach a record of a firm. Only their hashes are
 * kept: whoever reads the server's data can't open a link with it.
 */
export function linkTokens(name: string) {
  const tokens = serverTable<{ id: string; tenantId: string; linkId: string }>(name)
  return {
    /** The token is told here and never again. */
    issue({ server, tenant }: Firm, linkId: string): string {
      const token = randomBytes(24).toString('base64url')
      tokens(server).put({ id: hashOf(token), tenantId: tenant.id, linkId })
      return token
    },
    find(server: Server, token: string): { firm: Firm; linkId: string } | undefined {
      const entry = tokens(server).get(hashOf(token))
      return entry && { firm: firmOf(server, entry.tenantId), linkId: entry.linkId }
    },
    /** Ends every link to the record. */
    revoke({ server }: Firm, linkId: string) {
      for (const { id } of tokens(server).where('linkId', linkId)) tokens(server).remove(id)
    },
  }
}
