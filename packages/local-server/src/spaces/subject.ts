/*
 * Lets one account work in several spaces, each a tenant of its own: it lists them, adds a private
 * one, sums up the work in each and switches between them. Nearly everything starts from
 * `spacesOf`, which turns the account's memberships into one session per space, so that each is
 * read with the rights held there.
 */
import { todayIso, type IndustryPack } from '@vandrel/shared'
import type { SpaceEntry, SpaceList, SpaceOverviewItem } from '@vandrel/shared/wire/spaces'
import { startSession } from '../accounts/tokens'
import { sessionOf, together, type Session } from '../core/session'
import { loadSubjects, type Subject } from '../core/subject'
import { joinTenant, membershipsOf, type Tenant } from '../core/tenants'
import { cameSinceYesterday, documentsOf } from '../documents/documents'
import { readInput } from '../http/input'
import { forbidden } from '../http/refusal'
import { applyPack } from '../packs/applyPack'
import { loadPacks } from '../packs/packs'
import { openWork } from '../tasks/dueTodos'
import { newTenant, openTenant } from './newTenant'

export default {
  guestsMayWrite: ['/spaces'],
  openDuringSetup: ['/spaces'],

  routes(api, server) {
    api.get('/spaces', (c) => {
      const { session } = c.var
      const items = spacesOf(session).map(({ tenant }) => describeSpace(tenant, session))
      const hasPersonal = items.some(({ kind }) => kind === 'personal')
      return c.json({ items, currentTenantId: session.tenant.id, hasPersonal } satisfies SpaceList)
    })

    api.post('/spaces/personal', async (c) => {
      const { session } = c.var
      // Loaded before the search for an existing space. From there to the creation nothing is
      // awaited, so two quick requests can't both find none and add two.
      const [subjects, { privat }] = await Promise.all([loadSubjects(), loadPacks()])
      const existing = spacesOf(session).find(({ tenant }) => tenant.kind === 'personal')?.tenant
      return c.json({
        space: describeSpace(existing ?? addPersonalSpace(session, subjects.values(), privat), session),
      })
    })

    api.get('/spaces/overview', (c) => c.json({ items: spacesOf(c.var.session).map(describeOverview) }))

    /** Changes the space of a session: everything after it is seen and done there. */
    api.post('/auth/switch', async (c) => {
      const { account } = c.var.session
      // The tenant id comes from the request, so it counts only if the account has a session
      // there.
      const space = sessionOf(server, (await readInput(c)).text('tenantId'), account.id)
      if (!space) throw forbidden('Zu diesem Bereich gehörst Du nicht.')
      const started = await startSession(server, account, space.tenant.id)
      // Described with the session of the new space, which makes `current` true for it.
      return c.json({ ...started, space: describeSpace(space.tenant, space) })
    })
  },
} satisfies Subject

/** The person's session in each of their spaces. */
function spacesOf({ server, account }: Session): Session[] {
  // A membership that yields no session becomes an empty list, and `flatMap` drops it.
  return membershipsOf(server, account.id).flatMap(
    ({ tenantId }) => sessionOf(server, tenantId, account.id) ?? [],
  )
}

function addPersonalSpace(session: Session, subjects: Iterable<Subject>, pack: IndustryPack): Tenant {
  const { server, account } = session
  return together(session, () => {
    const space = openTenant(
      server,
      newTenant('personal', 'Privat', `privat-${account.id.slice(0, 8)}`),
      subjects,
    )
    joinTenant(server, { tenantId: space.id, userId: account.id, role: 'owner', accessUntil: null })
    // The session is put together by hand, as the caller's own belongs to another tenant and the
    // pack would land there.
    applyPack({ server, tenant: space, account, role: 'owner' }, pack)
    return space
  })
}

/**
 * `current` depends on the session passed in: a private space just added is described with the
 * caller's and is not yet current.
 */
function describeSpace({ id, kind, name }: Tenant, { account, tenant }: Session): SpaceEntry {
  return { tenantId: id, kind, name, current: id === tenant.id, home: id === account.homeTenantId }
}

function describeOverview(space: Session): SpaceOverviewItem {
  // Days are compared as ISO text, which sorts by date: due on 2026-03-01 is overdue on
  // 2026-03-02, but not on the day itself. Tasks without a due date don't count as overdue.
  const tasks = openWork(space)
  return {
    tenantId: space.tenant.id,
    myTasks: tasks.length,
    myOverdue: tasks.filter(({ dueDate }) => dueDate !== null && dueDate < todayIso()).length,
    newDocuments: documentsOf(space).filter(cameSinceYesterday()).length,
  }
}
