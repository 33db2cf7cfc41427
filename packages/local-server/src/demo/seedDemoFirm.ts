/*
 * Fills a data folder with one demo company, its people and the sample records of the subjects.
 * The people come first, since each subject writes its records through their sessions. A subject
 * runs after those named in its `demoAfter`; extra documents and compacting the store close the
 * work.
 */
import { demoPassword, demoPeople, demoPersonList } from '../accounts/demoPeople'
import { makeStartCode, newAccount } from '../accounts/newAccount'
import { hashPassword } from '../accounts/passwords'
import { findByLogin } from '../accounts/tokens'
import type { Server } from '../core/server'
import { sessionOf } from '../core/session'
import type { Demo, Subject } from '../core/subject'
import { accounts, joinTenant, tenants } from '../core/tenants'
import { newTenant, openTenant } from '../spaces/newTenant'

/**
 * Also the sign by which a folder is known to have the firm.
 */
const SLUG = 'tischlerei-kessler'
const HOUR_MS = 3_600_000
const YEAR_MS = 365 * 24 * 3_600_000

/** Gives an empty data folder the demo firm; a folder that has it stays as it is. */
export async function seedDemoFirm(
  server: Server,
  subjects: ReadonlyMap<string, Subject>,
  extraDocuments = 0,
) {
  if (tenants(server).find(({ slug }) => slug === SLUG)) return
  const demo = await addDemoPeople(server, [...subjects.values()])

  const seeded = new Set<string>()
  async function seed(name: string) {
    if (seeded.has(name)) return
    // Noted before the earlier subjects run, so a circle of names ends instead of calling itself
    // forever.
    seeded.add(name)
    const subject = subjects.get(name)
    if (!subject) throw new Error(`demoAfter names "${name}", which is no subject.`)
    for (const earlier of subject.demoAfter ?? []) await seed(earlier)
    await subject.addDemo?.(demo)
  }
  for (const name of subjects.keys()) await seed(name)

  if (extraDocuments > 0) (await import('./extraDocuments')).addExtraDocuments(demo.owner, extraDocuments)
  server.store.compact()
}

async function addDemoPeople(server: Server, subjects: readonly Subject[]): Promise<Demo> {
  const tenant = newTenant('company', 'Tischlerei Kessler', SLUG)
  // Hashed once and shared by the people who have no start code.
  const passwordHash = await hashPassword(demoPassword)
  // Hashing and start codes are awaited here because the callback of `together` below is
  // synchronous. Last visits lie nine hours apart: the third person was seen 18 hours ago, and one
  // with a start code never.
  const people = await Promise.all(
    demoPersonList.map(
      async ({ name, role, login, totpSecret = null, startCode, developer = false }, place) => ({
        role,
        account: newAccount({
          name,
          homeTenantId: tenant.id,
          totpSecret,
          developer,
          lastSeenAt: startCode ? null : new Date(Date.now() - place * 9 * HOUR_MS).toISOString(),
          ...(login.includes('@') ? { email: login } : { loginName: login }),
          ...(startCode ? { startCode: (await makeStartCode(startCode, YEAR_MS)).stored } : { passwordHash }),
        }),
      }),
    ),
  )
  server.store.together(() => {
    openTenant(server, tenant, subjects)
    for (const { account, role } of people) {
      accounts(server).put(account)
      joinTenant(server, { tenantId: tenant.id, userId: account.id, role, accessUntil: null })
    }
  })
  // Looks people up by login, so it has to run after the accounts are stored.
  const as = (role: keyof Demo) =>
    sessionOf(server, tenant.id, findByLogin(server, demoPeople[role].login)!.id)!
  return { owner: as('owner'), admin: as('admin'), member: as('member'), guest: as('guest') }
}
