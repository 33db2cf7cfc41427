import { randomUUID } from 'node:crypto'
import { normalizeSearchText } from '@vandrel/shared'
import type { Server } from '../server'
import type { Party } from './document'

/** The firm or office of this name; one not met before is remembered. */
export function partyFor({ records }: Server, tenantId: string, name: string): Party {
  const wanted = normalizeSearchText(name)
  const known = records.find(
    'parties',
    (party) => party.tenantId === tenantId && normalizeSearchText(party.name) === wanted,
  )
  const kind = /amt\b|behörde|stadt\b/i.test(name) ? 'authority' : 'company'
  return known ?? records.put('parties', { id: randomUUID(), tenantId, name, kind })
}
