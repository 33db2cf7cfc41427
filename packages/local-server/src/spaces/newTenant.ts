import { randomUUID } from 'node:crypto'
import type { Server } from '../core/server'
import type { Subject } from '../core/subject'
import { tenants, type Tenant } from '../core/tenants'

export function newTenant(kind: Tenant['kind'], name: string, slug: string): Tenant {
  return {
    id: randomUUID(),
    kind,
    name,
    slug,
    sandbox: false,
    secondFactorRequired: false,
    phoneRequired: false,
    createdAt: new Date().toISOString(),
  }
}

/** Keeps a new firm or private space, with the records that every subject begins with. */
export function openTenant(server: Server, tenant: Tenant, subjects: Iterable<Subject>): Tenant {
  tenants(server).put(tenant)
  for (const subject of subjects) subject.setUpFirm?.({ server, tenant })
  return tenant
}
