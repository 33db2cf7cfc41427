/*
 * Creates the demo firm, its accounts and its content in a data folder that lacks them. The slug
 * decides whether there is anything to do; hashes are made first, then firm and people are stored
 * together, and the content comes last because it needs both.
 */
import { hashPassword } from '../accounts/passwords'
import { addTenant, joinSpace, newTenant } from '../people/spaceRoutes'
import { makeStartCode, newAccount } from '../people/newAccount'
import type { Server } from '../server'
import { addDemoContent } from './demoContent'
import { demoPassword, demoPersonList } from './demoPeople'

const SLUG = 'tischlerei-kessler'
const YEAR_MS = 365 * 24 * 3_600_000

/** Gives an empty data folder the demo firm; a folder that has it stays as it is. */
export async function seedDemoFirm(server: Server): Promise<void> {
  const { records } = server
  if (records.find('tenants', ({ slug }) => slug === SLUG)) return
  const firm = { ...newTenant('company', 'Tischlerei Kessler', SLUG), packs: ['bau'] }
  const passwordHash = await hashPassword(demoPassword)
  // `Promise.all` keeps the list's order, so `people[0]` below is the first person listed. Someone
  // with a start code gets no password hash.
  const people = await Promise.all(
    demoPersonList.map(async ({ name, role, login, totpSecret = null, startCode }) => ({
      role,
      account: newAccount({
        name,
        homeTenantId: firm.id,
        totpSecret,
        ...(login.includes('@') ? { email: login } : { loginName: login }),
        ...(startCode ? { startCode: (await makeStartCode(startCode, YEAR_MS)).stored } : { passwordHash }),
      }),
    })),
  )
  // All hashing has been awaited by now, so these writes run without a pause between them.
  records.together(() => {
    addTenant(records, firm)
    for (const { account, role } of people) {
      records.put('accounts', account)
      joinSpace(records, firm, account, role)
    }
  })
  await addDemoContent(server, firm, people[0]!.account)
}
