/*
 * Reads and changes the letterhead data of the signed-in firm, stored under the tenant's own id. A
 * firm that has saved nothing yet is answered from newCompany, and that blank record is first
 * stored by a PATCH. The name comes from the tenant record and cannot be changed here.
 */
import { Hono } from 'hono'
import { requireAdmin, type SignedIn } from '../accounts/session'
import { readInput } from '../http/input'
import type { Server } from '../server'

/** What stands in the firm's letterhead and decides its holidays and taxes. */
export interface Company {
  id: string
  street: string | null
  zip: string | null
  city: string | null
  phone: string | null
  managingDirector: string | null
  vatId: string | null
  taxNumber: string | null
  iban: string | null
  state: string | null
  smallBusiness: boolean
}

/**
 * Drives both the PATCH loop and the blank record. A new nullable text field of Company must be
 * added here too, or newCompany no longer type-checks.
 */
const TEXTS = [
  'street',
  'zip',
  'city',
  'phone',
  'managingDirector',
  'vatId',
  'taxNumber',
  'iban',
  'state',
] as const

export function companyRoutes({ records }: Server) {
  const routes = new Hono<SignedIn>()
  const companyOf = (id: string): Company => records.get('companies', id) ?? newCompany(id)
  const describe = ({ id, ...company }: Company) => ({
    name: records.get('tenants', id)?.name ?? '',
    ...company,
  })

  routes.get('/', (c) => c.json(describe(companyOf(c.var.session.tenant.id))))

  routes.patch('/', requireAdmin, async (c) => {
    const input = await readInput(c)
    // Works on a copy, so a field refused halfway through leaves the object from the store
    // unchanged.
    const company = { ...companyOf(c.var.session.tenant.id) }
    for (const key of TEXTS) if (input.has(key)) company[key] = input.optionalText(key, { max: 120 })
    if (input.has('smallBusiness')) company.smallBusiness = input.flag('smallBusiness')
    return c.json(describe(records.put('companies', company)))
  })

  return routes
}

export function newCompany(id: string): Company {
  const empty = Object.fromEntries(TEXTS.map((key) => [key, null])) as Record<(typeof TEXTS)[number], null>
  return { id, ...empty, smallBusiness: false }
}
