/*
 * Keeps one demo firm under a fixed slug and lets each visitor in as a new guest. The first visit
 * on a new date clears the old firm, opens another and has fill furnish it in the name of an
 * owner. Then the guest is added, joins the visitors' group and gets calendar entries. This order
 * is needed: the group and the cases that the later steps look up come from fill.
 */
import { rmSync } from 'node:fs'
import { addDays, todayIso } from '@vandrel/shared'
import { newAccount } from '../accounts/newAccount'
import { events } from '../calendar/events'
import { caseNamed, cases } from '../cases/cases'
import { changeCompany } from '../company/company'
import { newlyKept } from '../core/collection'
import type { Server } from '../core/server'
import { sessionOf, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { accounts, joinTenant, memberships, tenants, type Tenant } from '../core/tenants'
import { deadlines } from '../deadlines/deadlines'
import { addPapers } from '../demo/addDemoPapers'
import { FIRMS } from '../demo/letterheads'
import { documents } from '../documents/documents'
import { addFolder, folders } from '../folders/folders'
import { groups } from '../groups/groups'
import { markApplied } from '../packs/packs'
import { newTenant, openTenant } from '../spaces/newTenant'
import { addTask } from '../tasks/tasks'
import { painterPapers } from './painterPapers'

/**
 * Both the search for the firm and its creation go by this slug. With another one, a firm already
 * stored would no longer be found, and so not be cleared.
 */
const SLUG = 'oeffentliche-demo'
const VISITORS = 'Besuch'

/**
 * The firm that anybody may visit, in the eyes of a new visitor. Each has an account, because questions to the
 * assistant are nobody else's business. All is set up anew at the first visit of a day: the records are dated from today.
 */
export function visitPublicDemo(server: Server, subjects: ReadonlyMap<string, Subject>): Session {
  return server.store.together(() => {
    // The date is taken in UTC, so the new day begins at midnight UTC and not at the visitor's.
    const today = new Date().toISOString().slice(0, 10)
    let tenant = tenants(server).find(({ slug }) => slug === SLUG)
    // Without a tenant the left side is undefined, which differs from any date, so the very first
    // visit takes this branch as well and merely skips clear.
    if (tenant?.createdAt.slice(0, 10) !== today) {
      if (tenant) clear(server, tenant)
      // The firm is read-only from the start, and fill still writes to it afterwards: its direct
      // calls are not held back by the flag.
      tenant = openTenant(
        server,
        { ...newTenant('company', FIRMS.sommer.name, SLUG), readOnly: true },
        subjects.values(),
      )
      fill(addPerson(server, tenant, 'owner', 'Katrin Sommer'))
    }
    const visitor = addPerson(server, tenant, 'guest', 'Demo-Gast')
    const [visitors] = groups({ server, tenant }).where('name', VISITORS)
    // Membership in this group is what opens the shared folders to the guest. The list is replaced
    // as a whole, so the earlier visitors have to be carried over.
    groups({ server, tenant }).patch(visitors!.id, {
      userIds: [...visitors!.userIds, visitor.account.id],
    })
    addEvents(visitor)
    return visitor
  })
}

/** Nobody can sign in as these people: they have no password. */
function addPerson(server: Server, tenant: Tenant, role: 'owner' | 'guest', name: string): Session {
  const { id: userId } = accounts(server).put(newAccount({ name, homeTenantId: tenant.id }))
  joinTenant(server, { tenantId: tenant.id, userId, role, accessUntil: null })
  return sessionOf(server, tenant.id, userId)!
}

/**
 * Files go first, because their paths are found through the ids of the documents, which the next
 * loop deletes. A missing file, such as a thumbnail that was never made, is passed over thanks to
 * force.
 */
function clear(server: Server, tenant: Tenant) {
  for (const { id } of documents({ server, tenant }).list()) {
    for (const file of [server.files.original(id), server.files.thumb(id)]) rmSync(file, { force: true })
  }
  // The slash belongs to the prefix: without it, an id that begins with this one would lose its
  // records too.
  for (const shelf of server.store.shelfNames().filter((name) => name.startsWith(`${tenant.id}/`))) {
    for (const id of [...server.store.read(shelf).keys()]) server.store.write(shelf, id, null)
  }
  for (const { id, userId } of memberships(server).where('tenantId', tenant.id)) {
    memberships(server).remove(id)
    // An account that is at home in another tenant loses its membership here but stays.
    if (accounts(server).get(userId)?.homeTenantId === tenant.id) accounts(server).remove(userId)
  }
  tenants(server).remove(tenant.id)
}

function fill(owner: Session) {
  // Guests see only what is shared with them.
  const { id: visitors } = groups(owner).add({ name: VISITORS, userIds: [], ...newlyKept() })
  // Given to the top folders that aren't sensitive, and below to the project folders, which don't
  // exist yet when this loop runs.
  const access = { mode: 'people' as const, userIds: [], groupIds: [visitors] }
  for (const { id, sensitive } of folders(owner).where('parentId', null)) {
    if (!sensitive) folders(owner).patch(id, { access })
  }
  markApplied(owner, 'bau')
  const { street, city } = FIRMS.sommer
  // The first word is the postcode and the rest the place, so '12345 Bad Ort' keeps both words of
  // its name.
  const [zip = '', ...place] = city.split(' ')
  changeCompany(owner, {
    street,
    zip,
    city: place.join(' '),
    managingDirector: owner.account.name,
    state: 'BW',
  })

  const today = todayIso()
  for (const [at, name] of ['Fassade Aydin', 'Praxis Lindner'].entries()) {
    // The projects begin 40 and 70 days ago, before the oldest of their papers at 34 and 36 days.
    // The older one gets the lower number, 07 against 08.
    const createdAt = new Date(Date.now() - (40 + at * 30) * 86_400_000).toISOString()
    const number = `${createdAt.slice(0, 4)}-0${8 - at}`
    const { id: caseId } = cases(owner).add({ kind: 'project', name, number, status: 'active', createdAt })
    addFolder(owner, { name, icon: 'helmet-safety', color: 'teal', kind: 'project', caseId, access })
  }
  // Comes after the cases and their folders, because the papers refer to the projects by name.
  addPapers([owner, owner], painterPapers())

  const caseId = caseNamed(owner, 'Fassade Aydin')!.id
  addTask(owner, {
    kind: 'reply',
    title: 'Familie Aydin wegen des Farbtons zurückrufen',
    detail: 'Sandstein oder eine Stufe heller?',
    dueDate: today,
    caseId,
  })
  addTask(owner, {
    kind: 'custom',
    title: 'Farbmuster für Praxis Lindner anlegen',
    dueDate: addDays(today, 2),
    caseId: caseNamed(owner, 'Praxis Lindner')!.id,
  })
  deadlines(owner).add({
    documentId: null,
    caseId,
    ownerId: owner.account.id,
    title: 'Abnahme Fassade Aydin',
    kind: 'appointment',
    dueDate: addDays(today, 9),
    status: 'open',
    amount: null,
    note: null,
  })
}

/** People see only their own calendar. */
function addEvents(visitor: Session) {
  const caseId = caseNamed(visitor, 'Fassade Aydin')!.id
  for (const [title, inDays, start, end] of [
    ['Gerüst abnehmen', 0, '07:30', '08:30'],
    ['Erster Anstrich', 1, '08:00', '16:00'],
    ['Baustellentermin mit Familie Aydin', 3, '17:00', '17:45'],
  ] as const) {
    // Counted from the day of the visit: 0 is today, so the first entry runs from 07:30 to 08:30
    // today. The times carry no zone.
    const day = addDays(todayIso(), inDays)
    events(visitor).add({
      ...{ title, caseId, ownerId: visitor.account.id, start: `${day}T${start}`, end: `${day}T${end}` },
      ...{ allDay: false, location: 'Am Weinberg 27', attendees: [], reminderMinutes: null },
      ...{ recurrence: 'none', recurrenceUntil: null, status: 'confirmed' },
    })
  }
}
