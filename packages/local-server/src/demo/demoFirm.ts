import { randomUUID } from 'node:crypto'
import { membershipId, type Account, type Tenant } from '../accounts/accounts'
import { hashPassword } from '../accounts/passwords'
import { normalizeStartCode } from '../accounts/signInRoutes'
import type { Server } from '../server'
import { demoPassword, demoPersonList } from './demoPeople'

const SLUG = 'tischlerei-kessler'
const YEAR_MS = 365 * 24 * 3_600_000

/** Gives an empty data folder the demo firm; a folder that has it stays as it is. */
export async function seedDemoFirm({ records }: Server): Promise<void> {
  if (records.find('tenants', ({ slug }) => slug === SLUG)) return
  const now = new Date().toISOString()
  const firm: Tenant = {
    id: randomUUID(),
    kind: 'company',
    name: 'Tischlerei Kessler',
    slug: SLUG,
    sandbox: false,
    secondFactorRequired: false,
    phoneRequired: false,
    createdAt: now,
  }
  const passwordHash = await hashPassword(demoPassword)
  const accounts = await Promise.all(
    demoPersonList.map(async ({ name, login, totpSecret, startCode }): Promise<Account> => {
      const isEmail = login.includes('@')
      return {
        id: randomUUID(),
        name,
        email: isEmail ? login : null,
        loginName: isEmail ? null : login,
        developer: false,
        passwordHash: startCode ? null : passwordHash,
        startCode: startCode
          ? {
              hash: await hashPassword(normalizeStartCode(startCode)),
              expiresAt: new Date(Date.now() + YEAR_MS).toISOString(),
            }
          : null,
        totpSecret: totpSecret ?? null,
        pendingTotpSecret: null,
        recoveryHashes: [],
        homeTenantId: firm.id,
        sessionEpoch: 1,
        lastSeenAt: null,
        createdAt: now,
      }
    }),
  )
  records.together(() => {
    records.put('tenants', firm)
    accounts.forEach((account, at) => {
      records.put('accounts', account)
      records.put('memberships', {
        id: membershipId(firm.id, account.id),
        tenantId: firm.id,
        userId: account.id,
        role: demoPersonList[at]!.role,
        accessUntil: null,
      })
    })
  })
}
