/*
 * Fills a data folder with three demo firms, one after the other: a workshop, a law office and a
 * foundation. For each, `addFirm` creates the tenant and its people and returns one session per
 * role, through which the subjects then write their records. The order of the subjects is worked
 * out once and used for all three. Extra documents go to the workshop alone, and the store is
 * compacted at the end.
 */
import type { PackId } from '@vandrel/shared'
import type { UserRole } from '@vandrel/shared/wire/session'
import { demoFirms, demoPassword, demoPeopleOf, type DemoFirm } from '../accounts/demoPeople'
import { makeStartCode, newAccount } from '../accounts/newAccount'
import { hashPassword } from '../accounts/passwords'
import type { Server } from '../core/server'
import { sessionOf, type Session } from '../core/session'
import type { Demo, OtherDemos, Subject } from '../core/subject'
import { accounts, joinTenant, tenants } from '../core/tenants'
import { applyPack } from '../packs/applyPack'
import { loadPacks } from '../packs/packs'
import { changeProfile } from '../profile/profiles'
import { newTenant, openTenant } from '../spaces/newTenant'

const HOUR_MS = 3_600_000
const YEAR_MS = 365 * 24 * 3_600_000

/**
 * Industry packs by firm, applied in the order given. The workshop gets none.
 */
const PACKS_OF: Record<keyof OtherDemos, PackId[]> = {
  lawOffice: ['kanzlei'],
  foundation: [
    'schule',
    'praxis',
    'pflege',
    'apotheke',
    'spedition',
    'hausverwaltung',
    'vermieter',
    'verwaltung',
    'buero',
  ],
}

/** Gives an empty data folder the demo firms; a folder that has them stays as it is. */
export async function seedDemoFirms(
  server: Server,
  subjects: ReadonlyMap<string, Subject>,
  extraDocuments = 0,
) {
  // The workshop stands for all three firms here; the other slugs are not looked at.
  if (tenants(server).find(({ slug }) => slug === demoFirms.workshop.slug)) return
  // Done before anything is written, so an unknown name in `demoAfter` throws while the folder is
  // still untouched.
  const inOrder = inDemoOrder(subjects)

  // The cast holds only as long as the list of people has each role that `Demo` names.
  const workshop = (await addFirm(server, 'workshop', inOrder)) as Demo
  for (const subject of inOrder) await subject.addDemo?.(workshop)
  if (extraDocuments > 0) (await import('./extraDocuments')).addExtraDocuments(workshop.owner, extraDocuments)

  const lawOffice = (await addFirm(server, 'lawOffice', inOrder)) as OtherDemos['lawOffice']
  for (const subject of inOrder) await subject.addDemoTo?.lawOffice?.(lawOffice)

  const foundation = (await addFirm(server, 'foundation', inOrder)) as OtherDemos['foundation']
  for (const subject of inOrder) await subject.addDemoTo?.foundation?.(foundation)
  server.store.compact()
}

/** Each subject after those whose demo records it builds on. */
function inDemoOrder(subjects: ReadonlyMap<string, Subject>): Subject[] {
  // A set keeps the order of insertion, and a subject enters after its predecessors: if a names b,
  // the result is b, a. `begun` is filled on entry instead, so a circle of names comes to an end.
  const ordered = new Set<Subject>()
  const begun = new Set<string>()
  function add(name: string) {
    if (begun.has(name)) return
    begun.add(name)
    const subject = subjects.get(name)
    if (!subject) throw new Error(`demoAfter names "${name}", which is no subject.`)
    subject.demoAfter?.forEach(add)
    ordered.add(subject)
  }
  for (const name of subjects.keys()) add(name)
  return [...ordered]
}

/** Gives the first person of each role; which roles a firm has is written in its list of people. */
async function addFirm(
  server: Server,
  firm: DemoFirm,
  subjects: readonly Subject[],
): Promise<Partial<Record<UserRole, Session>>> {
  const tenant = newTenant('company', demoFirms[firm].name, demoFirms[firm].slug)
  const passwordHash = await hashPassword(demoPassword)
  // The slow work is awaited before the synchronous write below. A person with a start code gets
  // no password and no last visit; the others were seen nine hours apart in list order.
  const people = await Promise.all(
    demoPeopleOf(firm).map(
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

  const demo: Partial<Record<UserRole, Session>> = {}
  const now = new Date().toISOString()
  for (const { account, role } of people) {
    const session = sessionOf(server, tenant.id, account.id)!
    // Whoever has yet to sign in for the first time is new to Pendro, too.
    if (!account.startCode) changeProfile(session, { onboardedAt: now, tourDoneAt: now })
    // Keeps the first session when several people share a role, so the order of the list decides.
    demo[role] ??= session
  }
  if (firm !== 'workshop') {
    const packs = await loadPacks()
    // Packs are applied through the owner's session, so these firms need an owner in their list.
    // It happens before the subjects add their records.
    for (const id of PACKS_OF[firm]) applyPack(demo.owner!, packs[id])
  }
  return demo
}
