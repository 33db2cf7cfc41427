/*
 * Calls the routes that the subjects declare, on a server filled with demo firms, and looks for
 * answers that give away or change what the caller has no right to. Helpers list the routes, fill
 * ids into their paths and report calls that succeed, crash or contain a secret. The tests take
 * the part of somebody without a token, a guest, another firm's owner, and people kept out of a
 * folder or project. They share one server and some change its data, so later tests find what
 * earlier ones left.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { demoPeople } from './accounts/demoPeople'
import { newAccount } from './accounts/newAccount'
import { findByLogin, issueToken } from './accounts/tokens'
import { collectRoutes, createApp, pathsAtOrBelow } from './app'
import { events } from './calendar/events'
import { caseNamed, cases } from './cases/cases'
import { openServer, type Server } from './core/server'
import { sessionOf, type Session } from './core/session'
import { loadSubjects, type Subject } from './core/subject'
import { accounts, joinTenant } from './core/tenants'
import { seedDemoFirms } from './demo/seedDemoFirms'
import { documents, type StoredDocument } from './documents/documents'
import { folderNamed } from './folders/demoFolders'
import { folderOfCase, folders } from './folders/folders'
import { notify } from './notifications/notifications'
import { newTenant, openTenant } from './spaces/newTenant'
import { addTask } from './tasks/tasks'

/* The routes come from the subjects themselves, so a new one is tried here without anybody adding it. */

vi.setConfig({ testTimeout: 120_000, hookTimeout: 60_000 })

const data = mkdtempSync(join(tmpdir(), 'vandrel-routes-'))
const stopping = new AbortController()
let server: Server
let subjects: Subject[]
let app: ReturnType<typeof createApp>

beforeAll(async () => {
  server = openServer(
    { data, client: data, tokenLifetimeS: 3600, readingDelayMs: 60_000, wordDelayMs: 0 },
    stopping.signal,
  )
  // The people, papers and projects that the tests look up by name come from here, so this has to
  // be finished before the first test.
  await seedDemoFirms(server, await loadSubjects())
  subjects = [...(await loadSubjects()).values()]
  app = createApp(server, subjects)
})
afterAll(() => {
  stopping.abort()
  rmSync(data, { recursive: true, force: true })
})

/**
 * Throws at once if the demo has nobody with that login, so a changed name can't leave a test
 * running without a person.
 */
function demoSession(person: keyof typeof demoPeople): Session {
  const { id, homeTenantId } = findByLogin(server, demoPeople[person].login)!
  return sessionOf(server, homeTenantId, id)!
}

function routesOf(kind: 'open' | 'signedIn') {
  const routes = collectRoutes(server, subjects)[kind]
  // Keyed by method and path, so a pair that was collected several times is called once.
  return [...new Map(routes.map((route) => [`${route.method} ${route.path}`, route])).values()]
}

/** Passes the usual checks of a body, so that a route gets as far as looking for its record. */
const BODY = {
  name: 'x',
  title: 'x',
  label: 'x',
  reason: 'x',
  valueText: '1',
  status: 'done',
  actionId: 'done',
  enabled: true,
  approve: true,
  confirm: true,
  version: 1,
  documentIds: [],
  orderedIds: [],
  userIds: [],
}

/**
 * Without a token the header is left out altogether. Every method but GET sends the same body,
 * whatever the route expects.
 */
async function call(method: string, path: string, token?: string) {
  const response = await app.request(`/api${path}`, {
    method,
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    body: method === 'GET' ? undefined : JSON.stringify(BODY),
  })
  const isJson = response.headers.get('Content-Type')?.includes('json')
  // Anything but JSON is cancelled unread, because waiting for the end of an open stream could
  // take for ever. Its text counts as empty, so secrets are looked for in JSON answers.
  if (!isJson) await response.body?.cancel()
  return { status: response.status, text: isJson ? await response.text() : '' }
}

/** Fills in the id; of a parameter that takes only some words, the first. */
const withId = (path: string, id: string) =>
  path.replace(/:\w+(?:\{(\w+)\|[^}]*\}|\{[^}]*\})?/g, (_, word?: string) => word ?? id)
/**
 * A loose test of length and characters, enough to tell generated ids from readable names.
 */
const isUuid = (id: string) => /^[\da-f-]{36}$/.test(id)

/** The records on every shelf whose name passes the test. */
function shelves(isWanted: (name: string) => boolean) {
  // Empty shelves are dropped, so each list that comes back holds at least one record.
  const filled = server.store
    .shelfNames()
    .filter((name) => isWanted(name) && server.store.read(name).size > 0)
  return filled.map((name) => [...server.store.read(name).values()])
}

/** Calls every route with every id; gives the calls that succeeded on such an id, crashed or told a secret. */
async function breaches(kind: 'open' | 'signedIn', ids: string[], secrets: string[], session?: Session) {
  const token = session && (await issueToken(session))
  const found: string[] = []
  for (const { method, path } of routesOf(kind)) {
    // A route without an id is called once and may well succeed; there only a crash, a secret or a
    // lockout counts.
    const takesId = path.includes(':')
    for (const id of takesId ? ids : ['']) {
      const { status, text } = await call(method, withId(path, id), token)
      const tells = secrets.some((secret) => text.includes(secret))
      // Had one route ended the session or demanded a setup, all later ones would be refused without being tried.
      const isLockedOut = !!session && (status === 401 || text.includes('setup_required'))
      // Success on an id is a breach in itself, even if the answer says little, because the
      // callers pass in ids that should be out of reach. A refusal such as 403 or 404 is what is
      // wanted; a 500 is not.
      if ((takesId && status < 400) || status === 500 || tells || isLockedOut)
        found.push(`${method} ${path} → ${status}`)
    }
  }
  // Many ids can fail on the same route, which is then reported once for each status.
  return [...new Set(found)]
}

/** One id of each of the demo firm's tables, of a fact and of a person; and all ids, which nobody else may learn. */
function demoRecords() {
  const owner = demoSession('owner')
  // A function and not a list, so that a test can take the state again after its calls and
  // compare.
  const ofFirm = () => shelves((name) => name.startsWith(owner.tenant.id))
  const ids = ofFirm().map((records) => records.map(({ id }) => id).filter(isUuid))
  // One id from each table keeps the calls to routes times tables instead of routes times records.
  // slice(-1) also copes with a table that has no such id, where an index would give undefined.
  const samples = [
    ...ids.flatMap((all) => all.slice(-1)),
    documents(owner).list()[0]!.facts[0]!.id,
    demoSession('member').account.id,
  ]
  // The secrets are all the ids and not just the samples, so a list that shows some other record
  // is noticed too.
  return { samples: [...new Set(samples)], secrets: ids.flat(), ofFirm }
}

it('answers nothing but the open routes without a token, and those give no record away', async () => {
  const { samples, secrets } = demoRecords()
  // Keeps the loop below from passing on an empty list if the collecting of routes should break.
  expect(routesOf('signedIn').length).toBeGreaterThan(100)
  for (const { method, path } of routesOf('signedIn')) {
    // No token and a malformed one must end alike, in a 401, before the id or the body can lead to
    // another status.
    for (const token of [undefined, 'abc.def.ghi']) {
      expect([method, path, (await call(method, withId(path, samples[0]!), token)).status]).toEqual([
        method,
        path,
        401,
      ])
    }
  }
  expect(await breaches('open', samples, secrets)).toEqual([])
})

it('lets a guest change nothing of the firm', async () => {
  const guest = demoSession('guest')
  const token = await issueToken(guest)
  // Paths that the subjects open to guests are spared the 403 below, but not the comparison at the
  // end.
  const allowed = pathsAtOrBelow(subjects.flatMap((subject) => subject.guestsMayWrite ?? []))
  // Compares papers and folders only, since the writes that are allowed may touch other tables.
  const archive = () =>
    shelves((name) => [`${guest.tenant.id}/documents`, `${guest.tenant.id}/folders`].includes(name))
  const before = archive()
  // A paper that the guest can see, so a 403 has to come from the missing right to change it and
  // not from a record out of sight.
  const { id } = documents(guest).list()[0]!
  for (const { method, path } of routesOf('signedIn').filter((route) => route.method !== 'GET')) {
    const { status } = await call(method, withId(path, id), token)
    if (!allowed.test(`/api${path}`)) expect([method, path, status]).toEqual([method, path, 403])
  }
  expect(archive()).toEqual(before)
})

it('neither shows nor changes a record for the owner of another firm', async () => {
  // The stranger gets the role of owner, but in a firm of their own, where it must count for
  // nothing in the demo firm.
  const tenant = openTenant(server, newTenant('company', 'Konkurrenz GmbH', 'konkurrenz'), subjects)
  const { id: userId } = accounts(server).put(newAccount({ name: 'Karl Fremd', homeTenantId: tenant.id }))
  joinTenant(server, { tenantId: tenant.id, userId, role: 'owner', accessUntil: null })
  const { samples, secrets, ofFirm } = demoRecords()
  const before = ofFirm()
  expect(await breaches('signedIn', samples, secrets, sessionOf(server, tenant.id, userId)!)).toEqual([])
  // The calls include those that change and delete, so this catches a change that was made
  // although the answer was a refusal.
  expect(ofFirm()).toEqual(before)
})

it('hides from a member what lies in a confidential folder, and what is a colleague’s own', async () => {
  const owner = demoSession('owner')
  const folder = folderNamed(owner, 'Personal')
  const payslips = documents(owner).where('folderId', folder.id)
  // Shelves with the account's id after the firm's hold what belongs to that person alone.
  const own = shelves((name) => name.startsWith(`${owner.tenant.id}/${owner.account.id}/`)).flat()
  // A fact has an id of its own, by which a route might reach the payslip without naming it.
  const ids = [folder, payslips[0]!, payslips[0]!.facts[0]!, ...own]
    .map(({ id }) => id)
    .filter((id) => isUuid(id) && id !== owner.account.id) // marks of built-in actions bear those actions' names
  // Titles count as well, as a search or a notice could name a payslip without giving its id.
  const secrets = [...ids, ...payslips.flatMap(({ id, title }) => [id, title])]
  expect(await breaches('signedIn', ids, secrets, demoSession('member'))).toEqual([])
})

it.each(['member', 'guest'] as const)(
  'names a paper nowhere to a %s once it is hidden, not even at the papers that it is linked to',
  async (person) => {
    const owner = demoSession('owner')
    const session = demoSession(person)
    // Looked up as the owner, who still sees these papers once they are moved, so the second run
    // finds them again.
    const hidden = documents(owner).list(({ title }) =>
      /^(Sägen-Lang 2093|Beschlagzentrum Vogt 4410)/.test(title),
    )
    const personal = folderNamed(owner, 'Personal')
    // The task and the notification are made while the paper still lies in its old folder. After
    // the move both point to something that the person may no longer see, and neither may name it.
    for (const { id, title } of hidden) {
      addTask(owner, { kind: 'custom', title, documentId: id })
      notify(owner, session.account.id, { kind: 'document', title, href: `/dokument/${id}` })
      documents(owner).patch(id, { folderId: personal.id })
    }
    const secrets = hidden.map(({ id }) => id)
    // A paper that shares its sender with a hidden one is a place where a link to it could turn
    // up.
    const isNear = ({ senderId }: StoredDocument) => hidden.some((one) => one.senderId === senderId)
    // Collected after the move, so these are records that the person may still open, and whose
    // answers could mention a hidden paper.
    const seen = [...documents(session).list(isNear), ...folders(session).list(), ...cases(session).list()]

    const token = await issueToken(session)
    const telling = new Set<string>()
    for (const { path } of routesOf('signedIn').filter(({ method }) => method === 'GET')) {
      // The ids still visible may succeed and are only searched for secrets, while a hidden id
      // must not succeed at all.
      for (const id of path.includes(':') ? [...seen.map((one) => one.id), ...secrets] : ['']) {
        const { status, text } = await call('GET', `${withId(path, id)}?q=Rechnung&limit=200`, token)
        // Repeating a hidden id counts even in a refusal, whatever its status.
        if (secrets.some((secret) => text.includes(secret) || (secret === id && status < 400)))
          telling.add(path)
      }
    }
    // Checks two things at once: that more than one paper was hidden, and that no route told of
    // them. A failure lists the paths that did.
    expect([hidden.length > 1, ...telling]).toEqual([true])
  },
)

/** The project with its folder closed to all but the owner, and the ids of all that hangs on it alone. */
function closeProject(name: string) {
  const owner = demoSession('owner')
  const { id: caseId } = caseNamed(owner, name)!
  const folder = folderOfCase(owner, caseId)!
  // Private means the owner alone here, so an administrator is shut out as well.
  folders(owner).patch(folder.id, {
    access: { mode: 'private', userIds: [owner.account.id], groupIds: [] },
  })
  // Whoever is named as taking part is told of that appointment.
  for (const { id } of events(owner).where('caseId', caseId)) events(owner).patch(id, { attendees: [] })
  // A record that also names a paper is left out, as it may follow that paper's folder and not the
  // project.
  const hangsOnIt = (record: { id: string; caseId?: string; documentId?: string }) =>
    record.caseId === caseId && !record.documentId
  // Papers go by the folders in which they lie, and a form's by who handed it in.
  const records = shelves(
    (shelf) => shelf.startsWith(owner.tenant.id) && !/\/(documents|submittedPapers)$/.test(shelf),
  )
  return [caseId, folder.id, ...records.flatMap((all) => all.filter(hangsOnIt)).map(({ id }) => id)]
}

it.each(['member', 'guest'] as const)(
  'tells a %s nowhere of a project that is only its owner’s, nor of anything that hangs on it',
  async (person) => {
    const secrets = closeProject('Praxis Lindner')
    const token = await issueToken(demoSession(person))
    const telling = new Set<string>()
    for (const { path } of routesOf('signedIn').filter(({ method }) => method === 'GET')) {
      for (const id of path.includes(':') ? secrets : ['']) {
        const { status, text } = await call('GET', `${withId(path, id)}?q=Lindner&limit=200`, token)
        // On a path without an id the empty string makes the first test false, so success is fine
        // there and only the text is searched.
        if ((id && status < 400) || secrets.some((secret) => text.includes(secret))) telling.add(path)
      }
    }
    // More than eight shows that records beyond the project and its folder were found, so the loop
    // had something to try.
    expect([secrets.length > 8, ...telling]).toEqual([true])
  },
)

// Each row pairs a mode of access with those who get in. The guest is a member of the project in
// every row, but gets in only where the mode goes by members; "people" lets in the one person
// named and not even the admin.
it.each([
  ['company', 'owner admin member secondFactor'],
  ['members', 'owner member guest'],
  ['people', 'owner secondFactor'],
  ['admins', 'owner admin'],
  ['private', 'owner'],
] as const)('opens all below a project to those who may see it: %s', async (mode, seenBy) => {
  const owner = demoSession('owner')
  const { id: caseId } = caseNamed(owner, 'Küche Hofer')!
  // Only two modes need names; for the others the lookup finds nothing and the list stays empty.
  const userIds = { private: [owner], people: [demoSession('secondFactor')] }[mode as string] ?? []
  folders(owner).patch(folderOfCase(owner, caseId)!.id, {
    access: { mode, userIds: userIds.map(({ account }) => account.id), groupIds: [] },
    memberIds: [demoSession('member'), demoSession('guest')].map(({ account }) => account.id),
  })
  // Takes paths with a parameter right after cases or bau/projects, the place where the id of the
  // project belongs.
  const below = routesOf('signedIn').filter(({ path }) => /^\/(cases|bau\/projects)\/:/.test(path))
  expect(below.length).toBeGreaterThan(15)
  for (const person of ['owner', 'admin', 'member', 'secondFactor', 'guest'] as const) {
    const token = await issueToken(demoSession(person))
    const isOpen = seenBy.split(' ').includes(person)
    // Those who get in only read, so the project stays as it is for the next person. Those kept
    // out try every method, since each has to be refused.
    for (const { method, path } of below.filter((route) => !isOpen || route.method === 'GET')) {
      const { status } = await call(method, withId(path, caseId), token)
      // Whoever gets in may still be refused for some other reason, so only a 404, the sign of a
      // hidden project, counts against the route. For the rest any error will do.
      expect([person, method, path, isOpen ? status !== 404 : status >= 400]).toEqual([
        person,
        method,
        path,
        true,
      ])
    }
  }
})

it('says of a path that nobody has built that it is not built', async () => {
  const { status, text } = await call('GET', '/documents/x/nothing', await issueToken(demoSession('owner')))
  // The 501 with its own code sets a path without a route apart from a record that isn't there,
  // which the id x would be as well.
  expect([status, JSON.parse(text).error.code]).toEqual([501, 'no_route'])
})
