import type { ConnectAuditEntry, ConnectGrant } from '@vandrel/shared/wire/connect'
import { everybody, firmTable, ownerAndAdmins, together, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { log } from '../protection/auditChain'
import { scopesOf } from './catalogue'

interface StoredGrant extends Pick<ConnectGrant, 'id' | 'createdAt' | 'lastUsedAt' | 'revokedAt'> {
  /** Of a registered app; the others are told apart by their name. */
  clientId: string | null
  app: ConnectGrant['app']
  userId: string
  scopes: string[]
  /** Oldest first. */
  history: ConnectAuditEntry[]
}

/** Everybody sees their own; administrators see all. */
export const grants = firmTable<StoredGrant>('appGrants', {
  missing: 'Diese Verbindung gibt es nicht mehr.',
  visibleTo: ownerAndAdmins,
})

/** Whether the firm forbids outside apps. */
const policies = firmTable<{ id: 'apps'; blocked: boolean }>('appPolicy', { visibleTo: everybody })
export const isBlocked = (firm: Firm) => policies(firm).get('apps')?.blocked ?? false

export function describeGrant({ server }: Firm, grant: StoredGrant): ConnectGrant {
  const { id, app, userId, scopes, createdAt, lastUsedAt, revokedAt } = grant
  const user = { id: userId, name: accounts(server).get(userId)?.name ?? '' }
  return { id, app, user, scopes: scopesOf(scopes), createdAt, lastUsedAt, revokedAt }
}

const entry = (label: string, detail?: string): ConnectAuditEntry => ({
  at: new Date().toISOString(),
  label,
  detail,
})

const labelsOf = (scopes: readonly string[]) =>
  scopesOf(scopes)
    .map(({ label }) => label)
    .join(', ')

export const activeGrant = (session: Session, appName: string) =>
  grants(session).find(
    ({ app, userId, revokedAt }) =>
      app.name === appName && userId === session.account.id && revokedAt === null,
  )

/** What the app holds already, it keeps. */
export function grant(
  session: Session,
  { clientId, app }: Pick<StoredGrant, 'clientId' | 'app'>,
  scopes: string[],
) {
  const before = activeGrant(session, app.name)
  const history = [...(before?.history ?? []), entry('Erlaubt', labelsOf(scopes))]
  log(session, `App „${app.name}“ erlaubt: ${labelsOf(scopes)}`)
  if (before)
    return grants(session).patch(before.id, {
      scopes: [...new Set([...before.scopes, ...scopes])],
      history,
    })
  return grants(session).add({
    clientId,
    app,
    userId: session.account.id,
    scopes,
    createdAt: new Date().toISOString(),
    lastUsedAt: null,
    revokedAt: null,
    history,
  })
}

/** Takes back some permissions, or all. Without any, the app is disconnected. */
export function withdraw(firm: Firm, id: string, scope?: string): StoredGrant {
  const before = grants(firm).require(id)
  if (before.revokedAt || (scope && !before.scopes.includes(scope))) return before
  const scopes = before.scopes.filter((one) => scope && one !== scope)
  const what = scope ? `„${labelsOf([scope])}“ zurückgenommen` : 'Getrennt'
  return together(firm, () => {
    log(firm, `App „${before.app.name}“: ${what}`)
    return grants(firm).patch(id, {
      // The last one stays named: the list of what has ended would otherwise say nothing.
      ...(scopes.length > 0 ? { scopes } : { revokedAt: new Date().toISOString() }),
      history: [...before.history, entry(what)],
    })
  })
}

function withdrawAll(firm: Firm, matches: (grant: StoredGrant) => boolean) {
  for (const { id } of grants(firm).list(matches)) withdraw(firm, id)
}

export const endApp = (firm: Firm, clientId: string) => withdrawAll(firm, (one) => one.clientId === clientId)

/** Forbidding outside apps ends the access of all that there are. */
export function setBlocked(firm: Firm, blocked: boolean) {
  together(firm, () => {
    policies(firm).put({ id: 'apps', blocked })
    log(firm, blocked ? 'Fremde Apps verboten' : 'Fremde Apps erlaubt')
    if (blocked) withdrawAll(firm, () => true)
  })
}
