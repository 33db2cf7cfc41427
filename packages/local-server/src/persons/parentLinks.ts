import { createHmac, timingSafeEqual } from 'node:crypto'
import { serverTable, type Server } from '../core/server'
import { firmOf, type Firm } from '../core/session'
import { notFound } from '../http/refusal'
import { persons, type StoredPerson } from './records'

/** Leads from a child's record to its firm. */
const children = serverTable<{ id: string; tenantId: string }>('parentLinks')

/** Staff may copy the link at any time. It is reckoned anew each time, so no table holds a secret. */
const sealOf = (server: Server, id: string) =>
  createHmac('sha256', server.secrets.ticketKey).update(`parents of ${id}`).digest('base64url')

export function openParentLink({ server, tenant }: Firm, id: string) {
  children(server).put({ id, tenantId: tenant.id })
}

export function closeParentLink({ server }: Firm, id: string) {
  children(server).remove(id)
}

/** The path of the child's page for its parents. */
export const parentPathOf = ({ server }: Firm, { id }: StoredPerson) => `/eltern/${id}.${sealOf(server, id)}`

/** The one child whom a link is for; 404 for any other token. */
export function childBehind(server: Server, token = ''): { firm: Firm; child: Readonly<StoredPerson> } {
  const [id = '', seal = ''] = token.split('.')
  const [given, wanted] = [Buffer.from(seal), Buffer.from(sealOf(server, id))]
  const entry = children(server).get(id)
  if (!entry || given.length !== wanted.length || !timingSafeEqual(given, wanted)) throw notFound()
  const firm = firmOf(server, entry.tenantId)
  const child = persons(firm).get(id)
  if (!child) throw notFound()
  return { firm, child }
}
